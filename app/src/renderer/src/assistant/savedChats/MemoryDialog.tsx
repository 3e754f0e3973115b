import type { AssistantMemory } from '@morvela/contract/assistant';
import { Button, Modal, Spinner } from '@morvela/ui';
import { useState } from 'react';
import { useClearAssistantMemoryMutation, useGetAssistantMemoryQuery } from './assistantChatsApi.ts';

/** What the assistant has learnt, and the way to make it forget. */
export const MemoryDialog = ({ onClose }: { onClose: () => void }) => {
  const [isOpen, setIsOpen] = useState(true);
  const { data, isLoading, isError } = useGetAssistantMemoryQuery(undefined, {
    refetchOnMountOrArgChange: true,
  });
  const memory = data && data.profile.length + data.clients.length > 0 ? data : undefined;
  const close = () => setIsOpen(false);

  const content = () => {
    if (isLoading) return <Spinner className="block py-4 text-center" />;
    if (isError) return 'Memory could not be loaded right now.';
    return memory ? (
      <Remembered memory={memory} />
    ) : (
      'Nothing yet. KIRU learns about your clients as you chat.'
    );
  };

  return (
    <Modal
      open={isOpen}
      title="What KIRU remembers"
      onCancel={close}
      afterClose={onClose}
      centered
      width={480}
      footer={
        <div className="flex justify-end gap-2">
          {memory && !isError && <ClearMemoryButton />}
          <Button onClick={close}>Close</Button>
        </div>
      }
    >
      <p className="mb-3 text-neutral-600">
        Used in every chat so you don't have to repeat yourself. Clearing it keeps your chats.
      </p>
      {content()}
    </Modal>
  );
};

const Remembered = ({ memory: { profile, clients } }: { memory: AssistantMemory }) => (
  <div className="grid max-h-[50vh] gap-4 overflow-y-auto">
    <Facts title="About you" facts={profile} />
    <Facts title="Clients" facts={clients.map(({ name, summary }) => summary || name || '')} />
  </div>
);

const Facts = ({ title, facts }: { title: string; facts: string[] }) =>
  facts.length > 0 && (
    <section>
      <h3 className="mb-1 font-semibold text-neutral-900">{title}</h3>
      <ul className="list-disc space-y-1 pl-5 text-neutral-700">
        {facts.map(fact => (
          <li key={fact}>{fact}</li>
        ))}
      </ul>
    </section>
  );

const ClearMemoryButton = () => {
  const [isSure, setIsSure] = useState(false);
  const [clearMemory, { isLoading }] = useClearAssistantMemoryMutation();
  const clear = async () => {
    await clearMemory();
    setIsSure(false);
  };
  if (!isSure) return <Button onClick={() => setIsSure(true)}>Clear memory</Button>;
  return (
    <Button variant="danger" disabled={isLoading} onClick={() => void clear()}>
      {isLoading ? 'Clearing...' : 'Yes, clear everything'}
    </Button>
  );
};
