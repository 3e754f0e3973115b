import { zodResolver } from '@hookform/resolvers/zod';
import type { Visitor } from '@morvela/contract/visitors';
import { Input, InputTextArea } from '@morvela/ui';
import { DoorOpen } from 'lucide-react';
import { useForm, useWatch } from 'react-hook-form';
import { ControlledField } from '../../forms/ControlledField.tsx';
import { FormModal } from '../../forms/FormModal.tsx';
import { freshAtOpening } from '../../forms/freshAtOpening.tsx';
import { useFailure } from '../../forms/useFailure.ts';
import { apiErrorMessage, GENERIC_ERROR } from '../../requests/apiErrors.ts';
import { useRegisterVisitorMutation, useUpdateVisitorMutation } from '../hrmsApi.ts';
import { HostSelect } from './HostSelect.tsx';
import { CUSTOM_HOST, toVisit, toVisitValues, visitSchema } from './visitForm.ts';

type Props = {
  open: boolean;
  onClose: () => void;
  /** The visit to change; without one, somebody has just arrived. */
  visitor?: Visitor;
};

export const VisitorRegisterModal = freshAtOpening<Props>(({ open, onClose, isShown, visitor }) => {
  const [registerVisitor] = useRegisterVisitorMutation();
  const [updateVisitor] = useUpdateVisitorMutation();
  const { error, fail, clearError } = useFailure(isShown);
  const { control, handleSubmit, formState, setValue, clearErrors, setFocus } = useForm({
    resolver: zodResolver(visitSchema),
    defaultValues: toVisitValues(visitor),
  });
  const host = useWatch({ control, name: 'host' });

  const submit = handleSubmit(async values => {
    clearError();
    const body = toVisit(values);
    const answer = await (visitor ? updateVisitor({ id: visitor.id, body }) : registerVisitor(body));
    if (answer.error) fail(apiErrorMessage(answer.error, GENERIC_ERROR));
    else onClose();
  });

  return (
    <FormModal
      open={open}
      onClose={onClose}
      icon={<DoorOpen />}
      title={visitor ? 'Edit visit' : 'Register a visitor'}
      width={640}
      error={error}
      onErrorClose={clearError}
      onSubmit={submit}
      isSubmitting={formState.isSubmitting}
      submitLabel={visitor ? 'Save changes' : 'Register'}
      cancelLabel="Cancel"
    >
      <div className="grid gap-4 md:grid-cols-2">
        <ControlledField control={control} name="name" label="Visitor name" required>
          {field => <Input {...field} placeholder="e.g. Kavita Menon" />}
        </ControlledField>
        <ControlledField control={control} name="company" label="Company">
          {field => <Input {...field} placeholder="e.g. Menon Textiles" />}
        </ControlledField>
        <ControlledField control={control} name="phone" label="Phone" required>
          {field => <Input {...field} type="tel" placeholder="+91 98200 11201" />}
        </ControlledField>
        <ControlledField control={control} name="email" label="Email">
          {field => <Input {...field} type="email" placeholder="kavita@example.com" />}
        </ControlledField>
        <ControlledField control={control} name="host" label="Person being visited">
          {field => (
            <HostSelect
              {...field}
              current={
                visitor?.hostUserId
                  ? { userId: visitor.hostUserId, name: visitor.hostLabel ?? 'Former colleague' }
                  : undefined
              }
              onChange={chosen => {
                field.onChange(chosen);
                clearErrors('hostName');
                if (chosen !== CUSTOM_HOST) setValue('hostName', '');
                // Once the field is there.
                else requestAnimationFrame(() => setFocus('hostName'));
              }}
            />
          )}
        </ControlledField>
        {host === CUSTOM_HOST && (
          <ControlledField control={control} name="hostName" label="Name of the person visited" required>
            {field => <Input {...field} placeholder="e.g. Rohan Shah" />}
          </ControlledField>
        )}
        <ControlledField control={control} name="purpose" label="Purpose of visit">
          {field => <Input {...field} placeholder="e.g. GST notice discussion" />}
        </ControlledField>
        <ControlledField control={control} name="notes" label="Notes" className="md:col-span-2">
          {field => (
            <InputTextArea {...field} rows={2} placeholder="Anything worth recording about the visit" />
          )}
        </ControlledField>
        {!visitor && (
          <p className="m-0 text-xs text-neutral-500 md:col-span-2">
            The arrival time is recorded as now, and the visit is logged against your name.
          </p>
        )}
      </div>
    </FormModal>
  );
});
