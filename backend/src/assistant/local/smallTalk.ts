import type { Said } from './said.ts';
import { rememberForLater } from './said.ts';
import { bullets, paragraphs, plain, withReplies } from './wording.ts';

const CAN = [
  'tasks: “critical tasks”, “my overdue GST tasks”, “T-12”',
  'clients by name: their work, notices, contacts and portal logins',
  'due dates, late fees and terms: “When is GSTR-3B due?”',
  'a whole task, with **Explain This Task** on its page',
  'a file that you attach: I find the lines that your question is about',
];

const suggestions: [string][] = [['Critical tasks'], ['Task status'], ['Deadlines']];

export const whatICan = (opening: string) => withReplies(paragraphs(opening, bullets(CAN)), ...suggestions);

export const answerSmallTalk = (said: Said) => {
  const question = said.question.trim();
  const told = /^(?:please )?remember (?:that |this: |: )?(.+)/is.exec(question)?.[1];
  if (told) return remember(said, told);
  if (/\b(you|kiru) (remember|know) about me\b|what do you remember/i.test(question)) return remembered(said);
  if (/^(hi|hello|hey|namaste|good (morning|afternoon|evening))\b[^?]{0,20}$/i.test(question))
    return withReplies(`Hello ${firstName(said)}! What shall I look up?`, ...suggestions);
  if (
    /^(please )?(mark|close|create|assign|reassign|delete|change|send|upload|approve|submit|remind)\b/i.test(
      question,
    )
  )
    return 'I only look things up: I change nothing and send nothing. On a task’s page you can do it yourself.';
  if (/^(thanks?|thank you|great|perfect|ok(ay)?|cool|got it)\b[^?]{0,30}$/i.test(question))
    return 'You’re welcome!';
  if (/^(bye|good ?night|see you)\b/i.test(question)) return 'Goodbye!';
  if (/^(help|what can you do|who are you|how can you help)/i.test(question))
    return whatICan(
      'I’m KIRU. I look things up in your firm’s data and in the compliance rules. Ask me about',
    );
  return undefined;
};

const firstName = ({ asker }: Said) => plain(asker.name.split(' ')[0]);

const remember = (said: Said, told: string) => {
  if (!said.canRemember)
    return 'I have read what others wrote in this chat, so I keep nothing of it for later. Please tell me in a new chat.';
  rememberForLater(said, told.slice(0, 300));
  return 'I’ll remember that. “What KIRU remembers”, below your chats, shows and clears it.';
};

const remembered = ({ memory }: Said) => {
  const known = [...memory.profile, ...memory.clients.map(({ summary = '' }) => summary)];
  return known.length > 0
    ? paragraphs('I remember:', bullets(known.map(plain)))
    : 'Nothing yet. Tell me “Remember that …”, or ask about your clients.';
};
