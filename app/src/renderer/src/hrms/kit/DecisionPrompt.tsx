import { ReasonPromptModal } from './ReasonPromptModal.tsx';

export type Decision = 'APPROVED' | 'REJECTED';

type Texts = { title: string; description: string; label: string; okText: string };

type Props = {
  decision: Decision;
  texts: Record<Decision, Texts>;
  onClose: () => void;
  /** Gets no note when none was written. */
  onDecide: (note: string | undefined) => Promise<{ error?: unknown }>;
};

/** Before a request is decided: why it is rejected, or a note with the approval. */
export const DecisionPrompt = ({ decision, texts, onClose, onDecide }: Props) => (
  <ReasonPromptModal
    open
    {...texts[decision]}
    required={decision === 'REJECTED'}
    danger={decision === 'REJECTED'}
    onClose={onClose}
    onConfirm={note => onDecide(note || undefined)}
  />
);
