/** An answer on its way. */
export type AssistantTurn = {
  answer: string;
  /** What was done before the first text, and after it. */
  steps: string[];
  laterSteps: string[];
  /** The answer's length when the first later step came. */
  splitAt?: number;
  /** The connection was lost meanwhile: only the saved chat has the whole answer. */
  isInterrupted?: boolean;
  /** Gives the answer up. */
  timeout?: ReturnType<typeof setTimeout>;
  /** Looks for the answer in the saved chat. */
  poll?: ReturnType<typeof setTimeout>;
};

export const newTurn = (firstStep: string): AssistantTurn => ({
  answer: '',
  steps: [firstStep],
  laterSteps: [],
});

export const stopTimers = ({ timeout, poll }: AssistantTurn) => {
  clearTimeout(timeout);
  clearTimeout(poll);
};

export const isText = (value: unknown): value is string => typeof value === 'string' && value !== '';

/** Answers whether the step is news. */
export const addStep = (turn: AssistantTurn, step: unknown) => {
  const list = turn.answer ? 'laterSteps' : 'steps';
  if (!isText(step) || step === turn[list].at(-1)) return false;
  if (turn.answer) turn.splitAt ??= turn.answer.length;
  turn[list] = [...turn[list], step];
  return true;
};
