import { useEffect, useState } from 'react';
import { lateScreen } from '../loading/screen.tsx';
import { useAppSelector } from '../store/storeHooks.ts';
import { whenIdle } from '../loading/whenIdle.ts';

const AssistantPanel = lateScreen(() =>
  import('./panel/AssistantPanel.tsx').then(file => file.AssistantPanel),
);

/**
 * The assistant. It is there as soon as nothing else is waited for: people speak to it with its panel closed, and answers
 * go on arriving in there.
 */
export const AiAssistant = () => {
  const isOpen = useAppSelector(state => state.assistant.open);
  const person = useAppSelector(({ auth: { user } }) => user && `${user.id} ${user.activeFirmId}`);
  const [isNeeded, setIsNeeded] = useState(isOpen);
  if (isOpen && !isNeeded) setIsNeeded(true);

  useEffect(() => whenIdle(() => setIsNeeded(true)), []);

  if (!isNeeded || !person) return null;
  // Nobody finds the chats of someone else, or of another firm.
  return <AssistantPanel key={person} />;
};
