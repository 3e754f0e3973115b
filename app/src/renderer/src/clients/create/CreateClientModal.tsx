import { zodResolver } from '@hookform/resolvers/zod';
import type { ClientPortalLogin, CreateClientBody } from '@morvela/contract/clients';
import { Button } from '@morvela/ui';
import { UserRoundPlus } from 'lucide-react';
import { useMemo, useState } from 'react';
import { useForm } from 'react-hook-form';
import { clientsTexts } from '../../locales/enClients.ts';
import { FormModal } from '../../forms/FormModal.tsx';
import { freshAtOpening } from '../../forms/freshAtOpening.tsx';
import { useFailure } from '../../forms/useFailure.ts';
import { apiErrorMessage } from '../../requests/apiErrors.ts';
import { apiFieldError } from '../apiFieldError.ts';
import { useCreateClientMutation } from '../clientsApi.ts';
import {
  manualIntakeSchema,
  NO_DETAILS,
  NO_LOGINS,
  portalIntakeSchema,
  toManualIntake,
  toPortalIntake,
} from './clientIntake.ts';
import { type IntakeMode, IntakeModePicker } from './IntakeModePicker.tsx';
import { ManualIntakeFields } from './ManualIntakeFields.tsx';
import { CopyLoginButton, NewClientLogin } from './NewClientLogin.tsx';
import { PortalIntakeFields } from './PortalIntakeFields.tsx';

type Props = {
  open: boolean;
  onClose: () => void;
  /** Gets the new client's id as soon as there is one. */
  onCreated?: (clientId: string) => void;
};

export const CreateClientModal = freshAtOpening<Props>(({ open, onClose, isShown, onCreated }) => {
  const { t } = clientsTexts;
  const [createClient] = useCreateClientMutation();
  const [mode, setMode] = useState<IntakeMode>('portal');
  const { error, fail, clearError } = useFailure(isShown);
  const [login, setLogin] = useState<ClientPortalLogin>();

  const [portalSchema, manualSchema] = useMemo(() => [portalIntakeSchema(t), manualIntakeSchema(t)], [t]);
  const portalForm = useForm({ resolver: zodResolver(portalSchema), defaultValues: NO_LOGINS });
  const manualForm = useForm({
    resolver: zodResolver(manualSchema),
    mode: 'onTouched',
    defaultValues: NO_DETAILS,
  });

  const create = async (body: CreateClientBody) => {
    clearError();
    const answer = await createClient(body);
    const taken = apiFieldError(answer.error);
    if (taken && isShown()) {
      manualForm.setError(taken.field, { message: taken.message }, { shouldFocus: true });
    } else if (answer.error) {
      fail(apiErrorMessage(answer.error, t('createModal.error')));
    } else if (answer.data) {
      onCreated?.(answer.data.client.id);
      if (answer.data.credentials && isShown()) setLogin(answer.data.credentials);
      else onClose();
    }
  };

  const isManual = mode === 'manual';
  const submit = isManual
    ? manualForm.handleSubmit(values => create(toManualIntake(values)))
    : portalForm.handleSubmit(values => create(toPortalIntake(values)));

  return (
    <FormModal
      open={open}
      onClose={onClose}
      icon={<UserRoundPlus />}
      title={t('createModal.title')}
      width={600}
      error={error}
      onErrorClose={clearError}
      onSubmit={submit}
      isSubmitting={portalForm.formState.isSubmitting || manualForm.formState.isSubmitting}
      submitLabel={t(isManual ? 'createModal.manualSubmit' : 'createModal.submit')}
      cancelLabel={t('createModal.cancel')}
      footer={
        login && (
          <>
            <CopyLoginButton {...login} />
            <Button variant="primary" onClick={onClose}>
              {t('createModal.done')}
            </Button>
          </>
        )
      }
    >
      {login ? (
        <NewClientLogin {...login} />
      ) : (
        <div className="grid gap-4">
          <IntakeModePicker
            value={mode}
            onChange={next => {
              setMode(next);
              clearError();
              manualForm.reset();
            }}
          />
          {isManual ? (
            <ManualIntakeFields control={manualForm.control} />
          ) : (
            <PortalIntakeFields control={portalForm.control} />
          )}
        </div>
      )}
    </FormModal>
  );
});
