import { cn, Input } from '@morvela/ui';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import { FormField } from '../../forms/FormField.tsx';

const UDIN_LENGTH = 18;

/** People copy the number from the institute's portal, with the blanks and dashes around it. */
const toUdin = (text: string) => text.replaceAll(/[^0-9A-Za-z]/g, '').slice(0, UDIN_LENGTH);

type Props = { value: string; onChange: (udin: string) => void };

export const UdinField = ({ value, onChange }: Props) => {
  const { t } = taskTriageTexts;
  return (
    <div>
      <FormField label={t('closeModal.udinLabel')} required>
        <Input
          className="font-mono [&:not(:placeholder-shown)]:uppercase"
          autoComplete="off"
          placeholder={t('closeModal.udinPlaceholder')}
          value={value}
          onChange={event => onChange(toUdin(event.target.value))}
        />
      </FormField>
      <p className="mt-1 flex justify-between gap-4 text-xs text-neutral-500">
        {t('closeModal.udinHint')}
        <span className={cn('tabular-nums', value.length === UDIN_LENGTH && 'text-success-600')}>
          {value.length}/{UDIN_LENGTH}
        </span>
      </p>
    </div>
  );
};
