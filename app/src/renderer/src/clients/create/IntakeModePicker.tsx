import { cn } from '@morvela/ui';
import { KeyRound, PencilLine } from 'lucide-react';
import { useId } from 'react';
import { clientsTexts } from '../../locales/enClients.ts';

/** Whether the government portals tell the client's details, or somebody types them. */
export type IntakeMode = 'portal' | 'manual';

const MODES = [
  { mode: 'portal', texts: 'createModal.modePortal', Icon: KeyRound },
  { mode: 'manual', texts: 'createModal.modeManual', Icon: PencilLine },
] as const;

type Props = { value: IntakeMode; onChange: (mode: IntakeMode) => void };

export const IntakeModePicker = ({ value, onChange }: Props) => {
  const { t } = clientsTexts;
  const name = useId();
  return (
    <div role="radiogroup" aria-label={t('createModal.modeLabel')} className="grid grid-cols-2 gap-3">
      {MODES.map(({ mode, texts, Icon }) => (
        <label
          key={mode}
          className={cn(
            'flex cursor-pointer items-start gap-3 rounded-lg border p-3 transition-colors has-focus-visible:outline-2 has-focus-visible:outline-primary-600',
            value === mode ? 'border-primary-600 bg-primary-50' : 'hover:border-neutral-400',
          )}
        >
          <input
            type="radio"
            name={name}
            className="sr-only"
            checked={value === mode}
            onChange={() => onChange(mode)}
          />
          <Icon size={16} aria-hidden className="mt-0.5 shrink-0 text-primary-600" />
          <span>
            <span className="block text-[13px] font-semibold text-neutral-900">{t(`${texts}.title`)}</span>
            <span className="block text-xs text-neutral-500">{t(`${texts}.hint`)}</span>
          </span>
        </label>
      ))}
    </div>
  );
};
