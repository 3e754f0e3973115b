import { useState } from 'react';
import type { FirmProfile } from '../../firm/firmProfile.ts';
import { useUpdateFirmProfileMutation } from '../../firm/firmsApi.ts';
import { useIsShown } from '../../forms/useIsShown.ts';
import { useTouched } from '../../forms/useTouched.ts';
import { settingsTexts } from '../../locales/enSettings.ts';
import { showToast } from '../../notices/toasts.ts';
import { apiErrorMessage } from '../../requests/apiErrors.ts';
import {
  CHECKED_FIELDS,
  type FirmField,
  type FirmValues,
  firmValues,
  toFirmBody,
  validateFirmField,
} from './firmForm.ts';

export type FirmForm = ReturnType<typeof useFirmForm>;

/** What somebody types stays through a save that fails, and through one that runs meanwhile. */
export const useFirmForm = (profile: FirmProfile | undefined) => {
  const { t } = settingsTexts;
  const [updateProfile, { isLoading: isSaving }] = useUpdateFirmProfileMutation();
  const [edits, setEdits] = useState<Partial<FirmValues>>({});
  const { isTouched, markTouched, reset: resetTouched } = useTouched();
  const [isSaved, setIsSaved] = useState(false);
  const { place, isShown } = useIsShown<HTMLFormElement>();
  // Numbered, so that the same message comes into sight again.
  const [failure, setFailure] = useState({ message: '', number: 0 });
  const fail = (message: string) => setFailure(({ number }) => ({ message, number: number + 1 }));
  const values = { ...firmValues(profile), ...edits };

  const setFirmField = (field: FirmField, value: string) => {
    setIsSaved(false);
    fail('');
    markTouched(field);
    setEdits(now => ({ ...now, [field]: value }));
  };

  const handleSaveFirm = async () => {
    // What is on record must be known, or else a field that only looks empty would erase it.
    if (!profile || isSaving) return;
    const wrong = CHECKED_FIELDS.filter(field => validateFirmField(field, values));
    for (const field of wrong) markTouched(field);
    const [first] = wrong;
    fail((first && validateFirmField(first, values)) ?? '');
    if (first) return;

    const { error } = await updateProfile(toFirmBody(values, profile));
    if (error) {
      setIsSaved(false);
      const message = apiErrorMessage(error, t('firm.saveError'));
      fail(message);
      if (!isShown()) void showToast('error', message);
      return;
    }
    resetTouched();
    setIsSaved(true);
    // What was typed meanwhile is for the next save.
    setEdits(now =>
      Object.fromEntries(Object.entries(now).filter(([field, value]) => value !== edits[field as FirmField])),
    );
  };

  return {
    place,
    values,
    errorOf: (field: FirmField) => (isTouched(field) ? validateFirmField(field, values) : undefined),
    setFirmField,
    handleFirmBlur: markTouched,
    handleSaveFirm,
    isSaving,
    isSaved: isSaved && Object.keys(edits).length === 0,
    failure,
    clearFailure: () => fail(''),
  };
};
