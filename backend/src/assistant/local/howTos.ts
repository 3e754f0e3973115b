import type { Question } from './question.ts';
import type { Meaning } from './vocabulary.ts';

/** Where the application does what somebody asks for. The first whose words are all there counts. */
const WAYS: [words: RegExp, way: string][] = [
  [
    /\b(assign|reassign\w*|transfer|move|give)\b/,
    'Open the task: its author and the managing partner choose another assignee there. If it is yours, ask there for it to be reassigned.',
  ],
  [/\b(attach|upload)/, 'Open the task and add the file under its attachments.'],
  [
    /\b(mark|complete|close|finish|done|submit|status|khatam)\b/,
    'Open the task and press **Submit for Review**: your reviewer completes it, and its author closes it. Other changes of status are made in the status menu beside its title.',
  ],
  [/\b(create|add|new|make|banao|banana)\b.*\btask/, 'Press **New Task** under **Task Triage**.'],
  [
    /\b(create|add|new|import)\b.*\bclient/,
    'Clients are added under **Clients**, one by one or from a file.',
  ],
  [/\bcomment/, 'Open the task and write it under its comments.'],
  [/\b(check ?-?in|attendance|punch)\b/, 'Check in with the attendance button in the title bar.'],
  [
    /\bpassword\b/,
    'A forgotten password is set anew with **Forgot password?** on the sign-in page. Those of the tax portals stand in the client’s profile.',
  ],
  [/\b(leave|chutti|holiday)/, 'Leave has its place under **Employees & HR**.'],
  [/\b(invoice|bill)\b/, 'Invoices have their place under **Finances**.'],
  [/\b(user|colleague|staff|employee|team member)\b/, 'People are invited under **User Management**.'],
];

const wayTo = (text: string) => WAYS.find(([words]) => words.test(text))?.[1];

export const explainHow = (_said: unknown, { text, filings, meanings }: Question) => {
  if (
    filings ||
    (['GST', 'TDS', 'MCA', 'notice', 'returns'] as Meaning[]).some(meaning => meanings.has(meaning))
  )
    return 'Open the task for it and press **Explain This Task**: I then go through the steps, the documents and the proof, by the firm’s own procedure where there is one.';
  return (
    wayTo(text) ??
    'I don’t know the way to do that. For the work of a task, open it and press **Explain This Task**.'
  );
};

/** For whoever wants me to do it. */
export const refuseToAct = (_said: unknown, { text }: Question) =>
  ['I only look things up: I change nothing and send nothing.', wayTo(text)].filter(Boolean).join(' ');
