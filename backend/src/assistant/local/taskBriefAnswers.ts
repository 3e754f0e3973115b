import { TASK_GUIDE_MARKER } from '@morvela/contract/assistant';
import { checkDocuments, missingDocuments, nameOf } from './documentCheck.ts';
import { termsIn } from './glossary.ts';
import { readTaskBrief, type TaskBrief } from './readTaskBrief.ts';
import { sourceOf } from './ruleAnswers.ts';
import type { Said } from './said.ts';
import { explainTask, findRuleOf, UNCONFIRMED } from './taskGuide.ts';
import { bullets, count, paragraphs, plain, rupees } from './wording.ts';

/** Explains a whole task, and answers the questions that the screens propose afterwards. */
export const answerAboutTaskBrief = (said: Said) => {
  if (said.question.startsWith(TASK_GUIDE_MARKER)) return explainTask(said, readTaskBrief(said.question));
  const explained = said.earlier.findLast(
    ({ role, content }) => role === 'user' && content.startsWith(TASK_GUIDE_MARKER),
  );
  const answer = FOLLOW_UPS.find(([question]) => question.test(said.question))?.[1];
  return explained && answer?.(readTaskBrief(explained.content), said);
};

const draftMail = (brief: TaskBrief, { asker }: Said) => {
  const { client, title, deadline, daysOverdue } = brief;
  // Nobody asks the client for what the portal has.
  const asked = missingDocuments(brief).filter(needed => !needed.endsWith('from the portal'));
  const day = deadline.replace(/ \(.*/, '');
  const urgency = daysOverdue ? `The deadline was ${day}, so every day counts.` : `The deadline is ${day}.`;
  return paragraphs(
    `**To:** ${client.email ?? 'no address on file'}`,
    `**Subject:** ${plain(title)}: documents needed`,
    `Dear ${plain(client.person ?? 'Sir or Madam')},`,
    `we are preparing **${plain(title)}** for ${plain(client.name ?? 'you')}, and still need:`,
    bullets(asked.length > 0 ? asked.map(nameOf) : ['(name the documents that you need)']),
    !deadline.startsWith('No ') && urgency,
    'Please reply with the files attached, or call us if something is not clear.',
    `Regards,\\\n${plain(asker.name)}`,
  );
};

const USUAL_DELAY = 30;

const explainDelay = (brief: TaskBrief, said: Said) => {
  const { number, daysOverdue, reviewer } = brief;
  const days = daysOverdue ?? USUAL_DELAY;
  const rule = findRuleOf(said, brief, days);
  if (!rule) return `${UNCONFIRMED} Please ask ${reviewer ?? 'a partner'}.`;
  const delay = daysOverdue
    ? `It is ${count(days, 'day')} late by now`
    : `${count(days, 'day')} late, for example`;
  return paragraphs(
    `If **${number}** is filed late: ${rule.if_late}.`,
    rule.late_fee === undefined
      ? 'I know no fixed amount: what it comes to depends on the case.'
      : `${delay}: **${rupees(rule.late_fee)}**.`,
    `Such a filing is due: ${rule.due}. The duty itself: ${rule.provision} (${sourceOf(rule)}).`,
  );
};

const explainTerms = (brief: TaskBrief, said: Said) => {
  const { title, description, playbook } = brief;
  const rule = findRuleOf(said, brief);
  const terms = termsIn([title, description, playbook?.text].join('\n'));
  return paragraphs(
    playbook?.what ?? (rule && `${rule.form} is ${rule.what}.`),
    terms.length > 0 ? bullets(terms) : 'I know no special term in this task.',
  );
};

const FOLLOW_UPS: [question: RegExp, answer: (brief: TaskBrief, said: Said) => string][] = [
  [/^draft an email to the client/i, draftMail],
  [/\bfiled late\b/i, explainDelay],
  [/^explain the terms/i, explainTerms],
  [/^check the attachments/i, checkDocuments],
];
