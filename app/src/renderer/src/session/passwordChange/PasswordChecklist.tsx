import { PASSWORD_MAX_LENGTH, PASSWORD_MIN_LENGTH, PASSWORD_RULES } from '@morvela/contract/auth';
import type { TFunction } from 'i18next';
import { Check, Circle } from 'lucide-react';

type Props = { password: string; t: TFunction<'passwordChange'>; id?: string };

/** Shows which rules a password meets while it is typed. */
export const PasswordChecklist = ({ password, t, id }: Props) => (
  <ul id={id} aria-label={t('rules.title')} className="mt-3 grid gap-x-4 gap-y-1.5 text-sm sm:grid-cols-2">
    {PASSWORD_RULES.map(({ key, test }) => {
      const isMet = test(password);
      return (
        <li
          key={key}
          className={`flex items-center gap-2 ${isMet ? 'text-neutral-900' : 'text-neutral-500'}`}
        >
          {isMet ? (
            <Check size={14} aria-hidden className="shrink-0 text-primary-600" />
          ) : (
            <Circle size={14} aria-hidden className="shrink-0 text-neutral-300" />
          )}
          {t(`rules.${key}`, { min: PASSWORD_MIN_LENGTH, max: PASSWORD_MAX_LENGTH })}
        </li>
      );
    })}
  </ul>
);
