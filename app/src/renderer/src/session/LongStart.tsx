import { useEffect, useState } from 'react';
import { commonTexts } from '../locales/enCommon.ts';
import { useAppDispatch } from '../store/storeHooks.ts';
import { unauthenticated } from './authSlice.ts';
import { TextButton } from './signIn/TextButton.tsx';

const USUAL_START_MS = 4000;

/** Says why the start takes long, and leaves a way to the sign-in page: one account may be all that fails. */
export const LongStart = () => {
  const { t } = commonTexts;
  const dispatch = useAppDispatch();
  const [isLong, setIsLong] = useState(false);
  useEffect(() => {
    const timer = setTimeout(setIsLong, USUAL_START_MS, true);
    return () => clearTimeout(timer);
  }, []);
  return (
    <output className="fixed inset-x-6 top-[62%] grid justify-items-center gap-2 text-center">
      {isLong && (
        <>
          <p className="text-sm text-neutral-600">{t('connection.noAnswerYet')}</p>
          <TextButton onClick={() => dispatch(unauthenticated())}>{t('connection.signInAgain')}</TextButton>
        </>
      )}
    </output>
  );
};
