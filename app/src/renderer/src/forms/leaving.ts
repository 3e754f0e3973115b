import { useCallback } from 'react';
import { type NavigateOptions, type To, useNavigate } from 'react-router';
import { commonTexts } from '../locales/enCommon.ts';
import { confirmDialog } from '../notices/confirmDialog.ts';
import { hasUnsavedInput } from './unsavedInputTracking.ts';

/** Whoever has typed something is asked before it is gone with the screen, or with a dialog. */
export const mayLeave = async (part?: Node | null) => {
  if (!hasUnsavedInput(part ?? undefined, { isPageStaying: true })) return true;
  const { t } = commonTexts;
  return confirmDialog(t('leaving.question'), {
    title: t('leaving.title'),
    okText: t('leaving.leave'),
    cancelText: t('leaving.stay'),
    variant: 'danger',
  });
};

/** For ways to other screens that lie outside of the present one: sidebar, menus, notifications. */
export const useLeavingNavigate = () => {
  const navigate = useNavigate();
  return useCallback(
    async (to: To, options?: NavigateOptions) => {
      if (await mayLeave()) await navigate(to, options);
    },
    [navigate],
  );
};
