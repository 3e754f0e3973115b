import type { ComplianceRule } from '../complianceRules.ts';
import { termsIn } from './glossary.ts';
import { findRules, readTasks, type Said } from './said.ts';
import { OPEN } from './taskAnswers.ts';
import { bullets, inWords, paragraphs, rupees, taskList } from './wording.ts';

const ABOUT_A_RULE =
  /\b(when|due dates?|last dates?|penalt\w*|late fees?|interest|fine|consequences?|happens if|section|provision|law|rules?|file|how (often|long)|every (month|quarter|year)|costs?)\b/i;
const ABOUT_A_TERM = /\b(what (is|are|does)|mean(s|ing)?|explain|full form|stands? for)\b/i;
const ABOUT_A_RATE = /\b(rates?|slabs?|thresholds?|exempt\w*)\b/i;
const MOST_RULES = 3;

/** What the law says, with its source. */
export const answerAboutRules = (said: Said) => {
  const { question } = said;
  const isAboutTerm = ABOUT_A_TERM.test(question);
  const isAboutRate = ABOUT_A_RATE.test(question);
  if (!isAboutTerm && !isAboutRate && !ABOUT_A_RULE.test(question)) return undefined;
  const daysLate = Number(/(\d{1,4}) days?/i.exec(question)?.[1]) || undefined;
  const rules = findRules(said, question, { days_late: daysLate }).slice(0, MOST_RULES);
  const terms = isAboutTerm ? termsIn(question) : [];
  const [first] = rules;
  if (first)
    return paragraphs(...rules.map(rule => describeRule(rule, daysLate)), tasksWith(said, first.form));
  if (isAboutRate) return 'I know due dates, late fees and terms, but no tax rates or thresholds.';
  return terms.length > 0 ? bullets(terms) : undefined;
};

export const describeRule = (rule: ComplianceRule, daysLate?: number) =>
  paragraphs(
    `**${rule.form}** is ${rule.what}.`,
    bullets([
      `Due: ${rule.due}`,
      rule.next_due.length > 0 && `Next: ${rule.next_due.map(inOrder).join('; ')}`,
      `If late: ${rule.if_late}`,
      rule.late_fee !== undefined && `For ${daysLate} days: **${rupees(rule.late_fee)}**`,
      `Law: ${rule.provision} (${sourceOf(rule)})`,
    ]),
  );

const inOrder = ({ period, due_date }: ComplianceRule['next_due'][number]) =>
  `**${inWords(due_date)}** for ${period}`;

export const sourceOf = ({ short_ref, source_url }: ComplianceRule) => `[${short_ref}](${source_url})`;

const tasksWith = (said: Said, form: string) => {
  const words = form.replace(/ \(.*/, '').split(' ').slice(0, 2).join(' ');
  const { data, meta } = readTasks(said, `sortBy=dueDate&limit=3&search=${encodeURIComponent(words)}${OPEN}`);
  return meta.total > 0 && paragraphs('Open tasks with it:', taskList(data, meta.total, said.today));
};
