import type { Question } from './question.ts';
import { ifAllowed, readFirm, readTasks, type Said } from './said.ts';
import { OPEN } from './taskSearch.ts';
import { addDays } from '../../firms/today.ts';
import { bullets, paragraphs, plain } from './wording.ts';

const LONGEST_QUESTION = 600;

/** What leads to the matter of a message, and how the message then puts it. */
const LINKS: [words: RegExp, put: (matter: string) => string][] = [
  [
    /^(?:and )?(?:(?:to )?ask(?:ing)? (?:(?:him|her|them) )?for|requesting|to send(?: us)?|for|ke liye)\b:? | ke liye$/i,
    matter => `could you please send us **${matter}**, or tell us by when we will have it?`,
  ],
  [
    /^(?:ko (?:bolo|kaho|bol do|keh do|bata do)(?: ki)?|to (?!ask)) ?/i,
    matter => `could you please **${matter}**?`,
  ],
  [/^(?:that|saying)\b:? /i, matter => `this is to let you know: **${matter}**.`],
  [
    /^(?:and )?(?:about|regarding|reg|re|ki)?\b:? ?/i,
    matter => `this is about **${matter}**. Could you please look into it and tell us where it stands?`,
  ],
];

/** As in "Rao ko reminder bhejo bank statement ke liye". */
const ASKS_TO_SEND =
  /^ko (ek )?(reminder|e?mail|message|msg|whatsapp|letter) (do|dedo|bhejo|bhej do|likho|likh do|bana do|karo|kar do)( ki)? ?/i;

/** In the words of who asks for the message: mostly behind the name, else in front of it. */
const readMatter = ({ question }: Said, recipient: string) => {
  const words = question.slice(0, LONGEST_QUESTION).trim().split(/\s+/);
  const names = new Set(recipient.toLowerCase().split(/\W+/).filter(Boolean));
  const isName = (word: string) => names.has(word.toLowerCase().split(/\W/, 1)[0] ?? '');
  const [first, last] = [words.findIndex(isName), words.findLastIndex(isName)];
  const behind = first < 0 ? '' : words.slice(last + 1).join(' ');
  const inFront = words
    .slice(0, first < 0 ? undefined : first)
    .join(' ')
    .replace(/ (to|ko)$/i, '');
  return (
    behind ||
    (/ ((?:ask\w* for|for|about|regarding|saying|that|ki) .*|(?<=(?:karo|do|likho|bhejo) ).* ke liye)$/i.exec(
      inFront,
    )?.[1] ??
      '')
  )
    .replace(ASKS_TO_SEND, '')
    .replace(/(?<![?.! ])[?.! ]+$/, '');
};

const AHEAD_DAYS = 31;

/** A message that can be copied: nothing is sent. */
export const draftMessage = (said: Said, question: Question) => {
  const { clients, people, text } = question;
  if (/\breply to (the |this |an? )?(\S+ )?notice\b/.test(text))
    return 'A reply to a notice takes the figures and a chartered accountant’s judgement, so I draft none. **Explain This Task** on its page goes through what it needs.';
  const [client, colleague] = [clients[0], people[0]];
  if (!client && !colleague)
    return 'Whom is it to? Name a client or a colleague, for example “Draft a mail to … asking for the bank statements”.';
  const placeOf = (name = '') =>
    Math.min(
      ...name
        .toLowerCase()
        .split(/\W+/)
        .map(word => (text.includes(word) ? text.indexOf(word) : Infinity)),
    );
  const isToClient = client && (!colleague || placeOf(client.name) < placeOf(colleague.name));
  const names = isToClient ? [client.name, client.contactPerson] : [colleague?.name];
  const given = readMatter(said, names.join(' '));
  const [link, put] = LINKS.find(([words]) => words.test(given)) ?? [/^/, String];
  const matter = plain(given.replace(link, '').replace(/^(it|this|that|them|these|those)$/i, ''));
  const subject = matter
    ? matter.replace(/^./, first => first.toUpperCase())
    : isToClient
      ? 'Papers needed'
      : '(say what it is about)';
  return paragraphs(
    `**To:** ${isToClient ? (client.email ?? 'no address on file') : colleague?.email}`,
    `**Subject:** ${subject}`,
    `Dear ${plain(isToClient ? (client.contactPerson ?? client.name) : colleague?.name)},`,
    matter ? put(matter) : isToClient ? openWork(said, client.id) : '(say what it is about)',
    `Regards,\\\n${plain(said.asker.name)}${firmLine(said)}`,
    '---',
    'I send nothing myself: check it, and copy it into your mail.',
  );
};

/** What the client knows of: filings, and not what the firm does about them inside. */
const FILINGS = '&category=GST&category=TDS&category=INCOME_TAX&category=MCA&category=LABOUR';

const openWork = (said: Said, clientId: string) => {
  const until = addDays(said.today, AHEAD_DAYS);
  const query = `sortBy=dueDate&limit=5&clientId=${clientId}${FILINGS}${OPEN}&dueTo=${until}`;
  const work = readTasks(said, query).data.map(({ title }) => plain(title));
  return paragraphs(
    'we are working on these for you, and still need some papers:',
    bullets(work.length > 0 ? work : ['(name the work)']),
    'Could you please send us: (name the papers)?',
  );
};

/** Not everybody may read the firm's profile. */
export const firmLine = (said: Said) => {
  const name = ifAllowed(() => readFirm(said).name, undefined);
  return name ? `\\\n${plain(name)}` : '';
};

export const refuseToRework = () =>
  'I write in one way only. Please copy the text and change it there, or tell me anew what it should say.';
