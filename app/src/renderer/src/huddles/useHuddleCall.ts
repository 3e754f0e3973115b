import { PERMISSIONS } from '@morvela/contract/permissions';
import { skipToken } from '@reduxjs/toolkit/query';
import { useState } from 'react';
import { inboxTexts } from '../locales/enInbox.ts';
import { toasts } from '../notices/toasts.ts';
import { usePermissions } from '../permissions/usePermissions.ts';
import { type ApiError, apiErrorMessage } from '../requests/apiErrors.ts';
import { store } from '../store/store.ts';
import { showCalleeBusyNotice } from './callNotices.ts';
import { forgetActiveHuddle } from './currentCall.ts';
import { huddlesApi, useGetActiveHuddleQuery, useGetHuddleSettingsQuery } from './huddlesApi.ts';
import { readRecordChoice, saveRecordChoice } from './recordChoice.ts';
import { useHuddleSelector } from './useHuddleSelector.ts';

const { t } = inboxTexts;

const HTTP_CONFLICT = 409;

/** The other person of a thread can be called, or joined, if the firm and the person's rights allow it. */
export const useHuddleCall = (threadId: string) => {
  const mayCall = usePermissions().has(PERMISSIONS.INBOX_HUDDLE_USE);
  const { data: rules } = useGetHuddleSettingsQuery(mayCall ? undefined : skipToken);
  const isAvailable = mayCall && (rules?.huddlesEnabled ?? false);
  const { currentData: known } = useGetActiveHuddleQuery(isAvailable ? threadId : skipToken);
  const active = useHuddleSelector(state => state.activeByThread[threadId]) ?? known ?? null;
  const call = useHuddleSelector(state => state.call);
  const [wantsRecording, setWantsRecording] = useState(readRecordChoice);
  const [isLoading, setIsLoading] = useState(false);
  const recordingMode = rules?.huddleRecordingMode ?? 'OFF';
  const willBeRecorded = recordingMode === 'ALWAYS' || (recordingMode === 'OPTIONAL' && wantsRecording);
  const isRecorded = active ? active.isRecorded : willBeRecorded;
  const isOnCall = call.status !== 'idle';

  const enter = async () => {
    const { joinHuddle, startHuddle } = await import('./call/enterHuddle.ts');
    if (active) return joinHuddle(active);
    if (isRecorded) await sayIfRecordingWaits();
    const choice = recordingMode === 'OPTIONAL' && { record: wantsRecording };
    return startHuddle({ threadId, ...choice, acknowledgeRecording: isRecorded });
  };

  return {
    isAvailable,
    active,
    recordingMode,
    isRecorded,
    wantsRecording,
    toggleRecording: () => {
      saveRecordChoice(!wantsRecording);
      setWantsRecording(!wantsRecording);
    },
    isInThisCall: isOnCall && call.threadId === threadId,
    isBusyElsewhere: isOnCall && call.threadId !== threadId,
    isLoading,
    run: async () => {
      setIsLoading(true);
      try {
        const { error } = await enter();
        if (error) explainRefusal(threadId, error as ApiError, active !== null);
      } catch {
        // The code for calls could not be fetched.
        toasts.error(t('huddle.connectError'));
      } finally {
        setIsLoading(false);
      }
    },
  };
};

const sayIfRecordingWaits = async () => {
  const { data } = await store.dispatch(
    huddlesApi.endpoints.getRecordingAvailability.initiate(undefined, {
      forceRefetch: true,
      subscribe: false,
    }),
  );
  if (data?.isAvailable === false) toasts.info(t('huddle.recordingBusy'));
};

const explainRefusal = (threadId: string, error: ApiError, wasJoin: boolean) => {
  const message = apiErrorMessage(error, '');
  if (error.data?.code === 'CALLEE_BUSY') {
    showCalleeBusyNotice(threadId, t('huddle.calleeBusy', { message }));
    return;
  }
  if (error.data?.code === 'USER_INACTIVE') {
    toasts.warning(t('huddle.userInactive'));
    return;
  }
  if (wasJoin && error.status === HTTP_CONFLICT) forgetActiveHuddle(threadId);
  toasts.error(message || t('huddle.startError'));
};
