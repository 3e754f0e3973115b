import { LogOut } from 'lucide-react';
import { mayLeave } from '../forms/leaving.ts';
import { commonTexts } from '../locales/enCommon.ts';
import { useAppSelector } from '../store/storeHooks.ts';
import { useLogout } from './useLogout.ts';

/** Who is signed in, and the way out for whoever meant another account. For screens outside the frame, in their header. */
export const SignedInPerson = () => {
  const email = useAppSelector(state => state.auth.user?.email);
  const logout = useLogout();
  const leave = async () => {
    if (await mayLeave()) await logout();
  };
  return (
    <div className="ms-auto flex min-w-0 items-center gap-3 text-[13px]">
      <span title={email} className="truncate text-neutral-500">
        {email}
      </span>
      <button
        type="button"
        onClick={() => void leave()}
        className="flex shrink-0 cursor-pointer items-center gap-1.5 rounded-md px-2 py-1 font-medium text-neutral-700 hover:text-primary-700 focus-visible:outline-2 focus-visible:outline-primary-600"
      >
        <LogOut size={14} aria-hidden />
        {commonTexts.t('actions.signOut')}
      </button>
    </div>
  );
};
