import { TASK_GUIDE_MARKER } from '@morvela/contract/assistant';
import { TASK_CATEGORIES, type TaskCategory } from '@morvela/contract/tasks';
import type { ComplianceRule } from '../complianceRules.ts';
import { termsIn } from './glossary.ts';
import { readTaskBrief, type TaskBrief } from './readTaskBrief.ts';
import { sourceOf } from './ruleAnswers.ts';
import { findRules, type Said } from './said.ts';
import { bullets, count, paragraphs, plain, rupees } from './wording.ts';

export const answerAboutTaskBrief = (said: Said) => {
  if (said.question.startsWith(TASK_GUIDE_MARKER)) return explainTask(said, readTaskBrief(said.question));
  const explained = said.earlier.findLast(
    ({ role, content }) => role === 'user' && content.startsWith(TASK_GUIDE_MARKER),
  );
  const followUp = FOLLOW_UPS.find(([question]) => question.test(said.question));
  return explained && followUp?.[1](said, readTaskBrief(explained.content));
};

const FOLLOW_UPS: [question: RegExp, answer: (said: Said, brief: TaskBrief) => string][] = [
  [/^draft an email to the client/i, (said, brief) => draftMail(said, brief)],
  [/\bfiled late\b/i, (said, brief) => explainDelay(said, brief)],
  [/^explain the terms/i, (said, brief) => explainTerms(said, brief)],
  [/^check the attachments/i, (_said, brief) => checkAttachments(brief)],
];

/** The sections that the brief asks for, filled from the brief itself and the rule base. */
const explainTask = (said: Said, brief: TaskBrief) => {
  const rule = findRule(said, brief);
  return [
    ['What this task is', describeTask(brief, rule)],
    ['Why it matters', explainConsequence(brief, rule)],
    ['What you need before you start', listNeeds(brief)],
    ['Attachment gap check', checkAttachments(brief)],
    ['Access check', checkAccess(brief)],
    ['Notices on this client', describeNotices(brief)],
    ['How this gets resolved, end to end', describeSteps(brief)],
    ['How you know it is done', describeProof(brief)],
    ['Updating this task in the app', bullets(brief.howToUpdate.map(plain))],
    ['Before you submit', warn(brief, rule)],
  ]
    .map(([title, text], index) => `### ${index + 1}. ${title}\n\n${text}`)
    .join('\n\n');
};

const titleOf = ({ facts }: TaskBrief) => facts.Task?.replace(/^\S+ — /, '') ?? '';
const numberOf = ({ facts }: TaskBrief) => facts.Task?.split(' — ', 1)[0] ?? 'this task';
const clientOf = ({ client, facts }: TaskBrief) => client.Name ?? facts.Client ?? 'the client';

const findRule = (said: Said, brief: TaskBrief, daysLate = daysOverdue(brief)) => {
  const code = /\((\w+)\)$/.exec(brief.facts.Category ?? '')?.[1];
  const taxType = TASK_CATEGORIES.find(category => category === code);
  const rules = findRules(said, titleOf(brief), { tax_type: ruleType(taxType), days_late: daysLate });
  return rules[0];
};

/** A notice may be about any tax. */
const ruleType = (category: TaskCategory | undefined) =>
  category === 'NOTICE' || category === 'OTHER' ? undefined : category;

const daysOverdue = ({ facts }: TaskBrief) =>
  Number(/OVERDUE by (\d+) day/.exec(facts.Deadline ?? '')?.[1]) || undefined;

const UNCONFIRMED =
  'The rule base has no entry for this kind of work, so the law behind it is **UNVERIFIED**.';

const describeTask = (brief: TaskBrief, rule: ComplianceRule | undefined) => {
  const { client, facts, playbook, description } = brief;
  const numbers = [client.GSTIN && `GSTIN ${client.GSTIN}`, client.PAN && `PAN ${client.PAN}`].filter(
    Boolean,
  );
  const inBrackets = numbers.length > 0 ? ` (${numbers.join(', ')})` : '';
  const reason = description.startsWith('(none')
    ? ''
    : `\n\nWhy it exists: ${plain(description.slice(0, 400))}`;
  return (
    paragraphs(
      `**${plain(titleOf(brief))}** for **${plain(clientOf(brief))}**${inBrackets}, ${facts['Financial year'] ?? ''}. Deadline: ${facts.Deadline ?? 'none'}.`,
      playbook?.what ?? (rule && `${rule.form} is ${rule.what}.`),
      rule ? `It rests on ${rule.provision} (${sourceOf(rule)}). Due: ${rule.due}.` : UNCONFIRMED,
    ) + reason
  );
};

const explainConsequence = (brief: TaskBrief, rule: ComplianceRule | undefined) => {
  const cost = brief.facts['Cost of delay'];
  const late = daysOverdue(brief);
  return paragraphs(
    rule ? `If it is late: ${rule.if_late}. The duty itself: ${sourceOf(rule)}.` : UNCONFIRMED,
    late !== undefined &&
      `It is **${count(late, 'day')} overdue**${rule?.late_fee ? `, which makes about **${rupees(rule.late_fee)}** so far` : ''}.`,
    cost && cost !== '—' && `The task gives its cost of delay as ${cost}.`,
  );
};

const SOP_NOTE = 'From the firm’s SOP';
const DRAFT_NOTE = 'From the firm’s draft SOP, which no CA has signed off yet';
const noteOf = ({ playbook }: TaskBrief) => (playbook?.isDraft ? DRAFT_NOTE : SOP_NOTE);

const GENERAL_NEEDS = [
  'the papers that the description names — from the client',
  'the client’s confirmation of the period and of what is expected — by e-mail, so that it can be filed',
  'last year’s file of the same work — from the firm',
];

const listNeeds = (brief: TaskBrief) => {
  const { playbook, otherTasks } = brief;
  const needs = playbook
    ? paragraphs(`${noteOf(brief)}:`, bullets([...playbook.before, ...playbook.documents]))
    : paragraphs('General practice, since the firm has no SOP for this:', bullets(GENERAL_NEEDS));
  const open = otherTasks.filter(task => !task.startsWith('None found'));
  return paragraphs(
    needs,
    open.length > 0 &&
      `Other open work of this client. Does one of them have to be done first?\n\n${bullets(open.map(plain))}`,
  );
};

const LEAST_WORD = /[\p{L}\d]{4,}/gu;

/** Whether enough words of a needed paper stand in a file or its name. */
const isAttached = (needed: string, attachments: TaskBrief['attachments']) => {
  const words = needed.split(' — ', 1)[0]?.toLowerCase().match(LEAST_WORD) ?? [];
  return attachments.some(({ name, excerpt = '' }) => {
    const text = `${name} ${excerpt}`.toLowerCase();
    return (
      words.length > 0 && words.filter(word => text.includes(word)).length >= Math.ceil(words.length / 2)
    );
  });
};

const missingDocuments = ({ playbook, attachments }: TaskBrief) =>
  (playbook?.documents ?? []).filter(needed => !isAttached(needed, attachments));

const checkAttachments = (brief: TaskBrief) => {
  const { attachments, playbook, clientThread } = brief;
  const files = attachments.filter(({ name }) => name !== 'No attachments yet');
  const missing = missingDocuments(brief);
  const found = (playbook?.documents ?? []).filter(needed => !missing.includes(needed));
  const asked = clientThread.filter(line => !line.startsWith('Nothing sent'));
  return paragraphs(
    files.length > 0 ? paragraphs('Attached:', bullets(files.map(describeFile))) : 'Nothing is attached yet.',
    found.length > 0 && paragraphs('By their words these seem to be there:', bullets(found.map(nameOf))),
    missing.length > 0 && paragraphs('Still missing:', bullets(missing)),
    !playbook && 'There is no firm checklist for this kind of work to compare with.',
    missing.length > 0 && `Ask ${contactOf(brief)}.`,
    asked.length > 0 && `The client was already written to, so check that first: “${plain(asked.at(-1))}”`,
  );
};

const describeFile = ({ name, excerpt }: TaskBrief['attachments'][number]) =>
  excerpt
    ? `${plain(name)}: “${plain(excerpt.slice(0, 120))}…”`
    : `${plain(name)}: no text could be read, so only its name says what it is`;

const nameOf = (needed: string) => needed.split(' — ', 1)[0] ?? '';

const contactOf = ({ client, facts }: TaskBrief) => {
  const ways = [client['Contact email'], client['Contact phone']].filter(Boolean).join(', ');
  const name = client['Contact person'] ?? client.Name ?? facts.Client ?? 'the client';
  return ways ? `${plain(name)} (${ways})` : `${plain(name)}; no e-mail address or phone number is on file`;
};

const checkAccess = ({ logins, playbook }: TaskBrief) =>
  paragraphs(
    bullets(logins.map(login => plain(login))),
    playbook?.portal[0] && `The work happens on: ${playbook.portal[0]}`,
  );

const describeNotices = (brief: TaskBrief) => {
  const [first = ''] = brief.notices;
  if (first.startsWith('None on file')) return 'The list of notices was read and is empty.';
  if (first.startsWith('Could not')) return 'The notices could not be read. There may be some.';
  return bullets(
    brief.notices.map(notice => {
      const [title = '', ...details] = notice.split('\n').map(line => plain(line.trim()));
      const urgency = /OVERDUE|TODAY/.test(title) ? ' **Do not let this one wait.**' : '';
      return [title + urgency, ...details, relationTo(brief, notice)].join('\n  - ');
    }),
  );
};

const relationTo = (brief: TaskBrief, notice: string) => {
  const [, portal = '', kind = ''] = /^\[(\w+)\] (.*?) · ref/.exec(notice) ?? [];
  const task = `${titleOf(brief)} ${brief.description}`;
  if (task.includes(kind)) return 'this task names it, so it is probably what the task is about';
  return brief.facts.Category?.includes(`(${portal})`)
    ? 'the same tax as this task: check whether something has to be answered before you file'
    : 'probably not connected with this task';
};

const reviewerOf = ({ facts }: TaskBrief) => facts['Reviewer / reports to'];

const describeSteps = (brief: TaskBrief) => {
  const { playbook, facts } = brief;
  const reviewer = reviewerOf(brief);
  const steps = [
    ...(playbook?.steps ?? [
      'Read the description and the message that the task came from.',
      'Collect what is missing, and do the work.',
    ]),
    ...(facts.UDIN?.startsWith('Required')
      ? ['Generate the UDIN and enter it when you complete the task.']
      : []),
    'Attach the proof to this task.',
    `Submit the task for review${reviewer ? ` to ${reviewer}` : ''}.`,
  ];
  return paragraphs(
    playbook && `${noteOf(brief)}:`,
    steps.map((step, index) => `${index + 1}. ${step}`).join('\n'),
  );
};

const describeProof = ({ playbook }: TaskBrief) =>
  paragraphs(
    bullets(playbook?.proof ?? ['the document or acknowledgement that the work ends with']),
    'Upload it under the attachments of this task.',
  );

const warn = (brief: TaskBrief, rule: ComplianceRule | undefined) => {
  const reviewer = reviewerOf(brief);
  const missing = missingDocuments(brief).length;
  return bullets(
    [
      reviewer
        ? `${reviewer} reviews this before it counts as done.`
        : 'No reviewer is set. Ask a partner who it should be.',
      missing > 0 && `${count(missing, 'document')} of the checklist seem to be missing.`,
      !rule && '**UNVERIFIED**: the provision, the due date and the consequence of a delay.',
    ].filter(line => typeof line === 'string'),
  );
};

const draftMail = ({ asker }: Said, brief: TaskBrief) => {
  const { client, facts } = brief;
  const missing = missingDocuments(brief)
    .filter(needed => !needed.endsWith('from the portal'))
    .map(nameOf);
  const day = facts.Deadline?.replace(/ \(.*/, '');
  const deadline = daysOverdue(brief)
    ? `The deadline was ${day}, so every day counts.`
    : `The deadline is ${day}.`;
  const asked = missing.length > 0 ? bullets(missing.map(plain)) : '- (name the documents that you need)';
  return paragraphs(
    `**To:** ${client['Contact email'] ?? 'no address on file'}`,
    `**Subject:** ${plain(titleOf(brief))}: documents needed`,
    `Dear ${plain(client['Contact person'] ?? 'Sir or Madam')},`,
    `we are preparing **${plain(titleOf(brief))}** for ${plain(clientOf(brief))}. To finish it in time, we still need:`,
    asked,
    `${day?.startsWith('No ') ? '' : `${deadline} `}Please reply with the files attached, or call us if something is not clear.`,
    `Regards,\\\n${plain(asker.name)}`,
  );
};

const explainDelay = (said: Said, brief: TaskBrief) => {
  const late = daysOverdue(brief);
  const days = late ?? 30;
  const rule = findRule(said, brief, days);
  if (!rule) return `${UNCONFIRMED} Please ask ${reviewerOf(brief) ?? 'a partner'}.`;
  return paragraphs(
    `If **${numberOf(brief)}** is filed late: ${rule.if_late}.`,
    rule.late_fee === undefined
      ? 'The amount follows from the tax involved, which I do not know.'
      : `${late ? 'It is' : 'For example,'} ${count(days, 'day')} late${late ? ' by now, which' : ''} makes **${rupees(rule.late_fee)}**.`,
    `Such a filing is due: ${rule.due}. The duty itself: ${rule.provision} (${sourceOf(rule)}).`,
  );
};

const explainTerms = (said: Said, brief: TaskBrief) => {
  const { playbook } = brief;
  const rule = findRule(said, brief);
  const text = [
    titleOf(brief),
    brief.description,
    playbook?.what,
    ...Object.values(playbook ?? {}).flat(),
  ].join(' ');
  const terms = termsIn(text);
  return paragraphs(
    playbook?.what ?? (rule && `${rule.form} is ${rule.what}.`),
    terms.length > 0 ? bullets(terms) : 'I know no special term in this task.',
  );
};
