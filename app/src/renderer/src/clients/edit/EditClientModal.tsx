import { zodResolver } from '@hookform/resolvers/zod';
import type { Client } from '@morvela/contract/clients';
import { Pencil } from 'lucide-react';
import { useMemo } from 'react';
import { useForm } from 'react-hook-form';
import { FormModal } from '../../forms/FormModal.tsx';
import { freshAtOpening } from '../../forms/freshAtOpening.tsx';
import { useFailure } from '../../forms/useFailure.ts';
import { clientsTexts } from '../../locales/enClients.ts';
import { apiErrorMessage } from '../../requests/apiErrors.ts';
import { useUpdateClientMutation } from '../clientsApi.ts';
import { ClientDetailsFields } from '../form/ClientDetailsFields.tsx';
import {
  changedDetails,
  makeClientDetailsSchema,
  toClientDetailsPayload,
  toClientDetailsValues,
} from '../form/clientDetailsRules.ts';

type Props = { open: boolean; onClose: () => void; client: Client };

const schema = makeClientDetailsSchema(clientsTexts.t);

export const EditClientModal = freshAtOpening<Props>(({ open, onClose, isShown, client }) => {
  const { t } = clientsTexts;
  const [updateClient] = useUpdateClientMutation();
  const { error, fail, clearError } = useFailure(isShown);
  const hasEmail = Boolean(client.email?.trim());
  const loaded = useMemo(() => toClientDetailsValues(client), [client]);
  const form = useForm({
    resolver: zodResolver(schema),
    mode: 'onChange',
    // The portals and colleagues may change the client meanwhile: what was typed here stays, the rest follows them.
    values: loaded,
    resetOptions: { keepDirtyValues: true },
  });

  const submit = form.handleSubmit(async values => {
    clearError();
    const body = toClientDetailsPayload(changedDetails(values, loaded), 'edit', hasEmail);
    const answer = Object.keys(body).length > 0 ? await updateClient({ id: client.id, body }) : undefined;
    if (answer?.error) fail(apiErrorMessage(answer.error, t('editModal.error')));
    else onClose();
  });
  return (
    <FormModal
      open={open}
      onClose={onClose}
      icon={<Pencil />}
      title={t('editModal.title')}
      width={960}
      error={error}
      onErrorClose={clearError}
      onSubmit={submit}
      isSubmitting={form.formState.isSubmitting}
      submitLabel={t('editModal.submit')}
      cancelLabel={t('editModal.cancel')}
    >
      <ClientDetailsFields control={form.control} mode="edit" emailLocked={hasEmail} />
    </FormModal>
  );
});
