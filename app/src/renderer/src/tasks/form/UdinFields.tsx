import { Alert } from '@morvela/ui';
import { Ban, Stamp } from 'lucide-react';
import { useId } from 'react';
import { type Control, useController } from 'react-hook-form';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import { SegmentedBoolean } from '../billing/SegmentedBoolean.tsx';
import { FormSection } from './FormSection.tsx';
import type { TaskFormValues } from './taskFormValues.ts';

type Props = {
  control: Control<TaskFormValues>;
  /** The task has its number already. */
  hasUdin: boolean;
};

export const UdinFields = ({ control, hasUdin }: Props) => {
  const { t } = taskTriageTexts;
  const headingId = useId();
  const { field } = useController({ control, name: 'isUdinApplicable' });
  return (
    <FormSection title={t('sections.udin')}>
      <fieldset aria-labelledby={headingId} className="grid gap-3 rounded-lg border p-4">
        <div>
          <div id={headingId} className="text-[13px] font-semibold text-neutral-900">
            {t('udinBox.heading')}
          </div>
          <p className="text-xs text-neutral-500">{t('udinBox.note')}</p>
        </div>
        <SegmentedBoolean
          value={field.value}
          onChange={field.onChange}
          tone="indigo"
          noLabel={t('udinBox.notApplicable')}
          noIcon={<Ban aria-hidden />}
          yesLabel={t('udinBox.applicable')}
          yesIcon={<Stamp aria-hidden />}
        />
        {field.value && !hasUdin && (
          <Alert
            description={
              <>
                <strong>{t('udinBox.requiredStrong')}</strong> {t('udinBox.requiredRest')}
              </>
            }
          />
        )}
      </fieldset>
    </FormSection>
  );
};
