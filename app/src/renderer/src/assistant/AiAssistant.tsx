import { useEffect, useState } from 'react';
import { lateScreen } from '../loading/screen.tsx';
import { useAppSelector } from '../store/storeHooks.ts';
import { whenIdle } from '../loading/whenIdle.ts';

const AssistantPanel = lateScreen(() =>
  import('./panel/AssistantPanel.tsx').then(file => file.AssistantPanel),
);

/** The assistant. Once opened it stays: answers go on arriving while its panel is closed. */
export const AiAssistant = () => {
  const isOpen = useAppSelector(state => state.assistant.open);
  const person = useAppSelector(({ auth: { user } }) => user && `${user.id} ${user.activeFirmId}`);
  const [wasOpened, setWasOpened] = useState(isOpen);
  if (isOpen && !wasOpened) setWasOpened(true);

  useEffect(() => whenIdle(() => void AssistantPanel.preload()), []);

  if (!wasOpened || !person) return null;
  // Nobody finds the chats of someone else, or of another firm.
  return <AssistantPanel key={person} />;
};
