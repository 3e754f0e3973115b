import { useLongWait } from '../loading/useLongWait.ts';
import { commonTexts } from '../locales/enCommon.ts';
import { useAppDispatch, useAppSelector } from '../store/storeHooks.ts';
import { unauthenticated } from './authSlice.ts';
import { TextButton } from './signIn/TextButton.tsx';

/** Says why the start takes long, and leaves a way to the sign-in page: one account may be all that fails. */
export const LongStart = () => {
  const { t } = commonTexts;
  const dispatch = useAppDispatch();
  const isAskingForPerson = useAppSelector(({ auth }) => auth.status === 'loading');
  const { wait, tryAgain } = useLongWait();
  return (
    <output className="fixed inset-x-6 top-[62%] grid justify-items-center gap-2 text-center">
      {wait !== 'usual' && (
        <p className="text-sm text-neutral-600">
          {t(wait === 'long' ? 'connection.noAnswerYet' : 'connection.newPageNeeded')}
        </p>
      )}
      {wait === 'endless' && <TextButton onClick={tryAgain}>{t('connection.reload')}</TextButton>}
      {wait === 'long' && isAskingForPerson && (
        <TextButton onClick={() => dispatch(unauthenticated())}>{t('connection.signInAgain')}</TextButton>
      )}
    </output>
  );
};
