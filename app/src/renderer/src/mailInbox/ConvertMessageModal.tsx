import type { Client } from '@morvela/contract/clients';
import { PERMISSIONS } from '@morvela/contract/permissions';
import { useMemo } from 'react';
import { useGetClientsQuery } from '../clients/clientsApi.ts';
import type { InboxMessage } from '../inbox/inboxMessages.ts';
import { toISODate } from '../formatters/dates.ts';
import { inboxTexts } from '../locales/enInbox.ts';
import { usePermissions } from '../permissions/usePermissions.ts';
import { CreateTaskModal } from '../tasks/CreateTaskModal.ts';
import type { ConvertPrefill } from './convertPrefill.ts';

const TITLE_CHARS = 200;
const CLIENTS_LOOKED_AT = 10;
const MIN_PHONE_DIGITS = 8;

type Props = { open: boolean; onClose: () => void; message: InboxMessage; prefill: ConvertPrefill };

/** Makes a message into a task, for the client that it came from. */
export const ConvertMessageModal = ({ open, onClose, message, prefill }: Props) => {
  const { id, channel, subject, preview, sender } = message;
  const clientId = useClientOf(prefill.senderAddress);
  const kind = channel === 'whatsapp' ? 'WHATSAPP' : 'EMAIL';
  const task = useMemo(
    () => ({
      ...prefill,
      title: prefill.title ?? (subject || preview.slice(0, TITLE_CHARS)),
      description: prefill.description ?? inboxTexts.t('convertDescription', { sender, preview }),
      dueDate: prefill.dueDate && toISODate(prefill.dueDate),
      clientId,
    }),
    [prefill, subject, preview, sender, clientId],
  );
  return (
    <CreateTaskModal
      open={open}
      onClose={onClose}
      prefill={task}
      source={kind}
      sourceRef={{ kind, messageId: prefill.messageId ?? id }}
    />
  );
};

const digitsOf = (text: string | undefined) => text?.replaceAll(/\D/g, '') ?? '';

/** The client with this e-mail address or phone number, with or without its country code. */
const useClientOf = (address = '') => {
  const mayLook = usePermissions().has(PERMISSIONS.CLIENTS_VIEW);
  const { currentData } = useGetClientsQuery(
    { search: address, limit: CLIENTS_LOOKED_AT },
    { skip: !address || !mayLook },
  );
  return currentData?.data.find(client => isOf(client, address))?.id;
};

export const isOf = ({ email, phone }: Pick<Client, 'email' | 'phone'>, address: string) => {
  if (email?.trim().toLowerCase() === address.trim().toLowerCase()) return true;
  const [asked, known] = [digitsOf(address), digitsOf(phone)];
  return (
    Math.min(asked.length, known.length) >= MIN_PHONE_DIGITS &&
    (asked.endsWith(known) || known.endsWith(asked))
  );
};
