/*
 * Turns the gathered facts about one task into a single prompt text. Small functions, here and in
 * the neighbouring modules, each build one block, and the blocks are joined with a blank line
 * between them. A block that comes back falsy, such as a missing source or playbook, disappears
 * without leaving a gap. The task's data comes first and the fixed instructions for the assistant
 * last. Most other gaps in the data are spelled out by a fallback sentence, so that the reader can
 * tell "nothing there" from "not looked up".
 */
import { quoteOnOneLine, quoteText, TASK_GUIDE_MARKER } from '@morvela/contract/assistant';
import { PRIORITY_LABEL } from '../taskPriority.ts';
import { TASK_STATUS } from '../taskStatus.ts';
import { answerFormat, closingRules, groundingRules } from './briefInstructions.ts';
import { inBrackets, linesOf, listOf } from './briefText.ts';
import { clientBlock, credentialsBlock, noticesBlock, relatedTasksBlock } from './clientBlocks.ts';
import { playbookBlock } from './playbookBlock.ts';
import type { TaskBriefInput } from './taskBriefInput.ts';

/**
 * One question that holds all there is to know about a task. It depends on nothing but its input and the day,
 * "YYYY-MM-DD".
 */
export const buildTaskBrief = (input: TaskBriefInput, today: string): string =>
  [
    linesOf(TASK_GUIDE_MARKER, 'Here is the full context for a task I need help understanding.'),
    factsBlock(input, today),
    clientBlock(input),
    credentialsBlock(input),
    relatedTasksBlock(input),
    noticesBlock(input),
    linesOf(
      'Description / why this task exists:',
      quoteText(input.detail.description?.trim() ?? '') || '(none provided)',
    ),
    sourceBlock(input),
    input.playbook && playbookBlock(input.playbook),
    billingBlock(input),
    listOf(
      'Timeline / activity:',
      input.timeline.map(({ text, time }) => text + inBrackets(time)),
      'No activity recorded yet',
    ),
    listOf('Comments / internal notes:', input.comments.map(commentLine), 'No comments yet'),
    listOf(
      CLIENT_THREAD,
      input.clientComments?.map(commentLine),
      'Nothing sent to the client on this task yet.',
    ),
    attachmentsBlock(input),
    HOW_TO_UPDATE,
    'You are KIRU, an Indian CA-firm practice assistant.',
    groundingRules,
    answerFormat,
    closingRules,
  ]
    .filter(Boolean)
    .join('\n\n');

/**
 * Serves as the heading of a list. The constants and helpers below `buildTaskBrief` are read when
 * it is called, by which time the module has been evaluated, so their place after it does no harm.
 */
const CLIENT_THREAD = `\
Client-facing thread (what has already been said TO the client — check this
before telling anyone to chase a document):`;

/**
 * Fixed text that doesn't look at the task: the labels quoted here have to be kept in step with
 * the app's own by hand.
 */
const HOW_TO_UPDATE = `\
How to update this task in the app:
- Change status from the status dropdown in the task detail header.
- Use the "Submit for Review" quick action to complete it.
- "Close Task" is available only to the task creator, after it is completed.`;

/**
 * Shared by the internal notes and the client thread, so both read as "Asha (10:30): Sent the
 * draft".
 */
const commentLine = ({ author, time, text }: TaskBriefInput['comments'][number]) =>
  `${author} (${time}): ${text}`;

/**
 * Builds one line per fact. `||` is used for the fallbacks, so an empty string counts as missing
 * just like undefined.
 */
const factsBlock = ({ detail, reviewer, ...input }: TaskBriefInput, today: string) => {
  // An empty string means there is no cost to tell, and the line is then left out.
  const { costOfDelay } = detail.deadline;
  // The conditional entries become falsy when there is nothing to say. UDIN has three outcomes:
  // the number, "Required — not yet generated" when it applies but is missing, and "Not
  // applicable".
  const facts = [
    `Task: ${detail.taskNumber || detail.id} — ${detail.title}`,
    `Client: ${detail.client}`,
    `Category: ${detail.category}${inBrackets(detail.categoryCode)}`,
    `Priority: ${PRIORITY_LABEL[detail.priority]}`,
    `Current status: ${TASK_STATUS[detail.status].label}`,
    `Assigned to: ${input.assigneeName || 'Unassigned'}`,
    `Created by: ${input.creatorName || 'Unknown'}`,
    `Financial year: ${detail.financialYear || 'Not specified'}`,
    `Chargeable: ${detail.chargeable ? 'Yes' : 'No'}`,
    `UDIN: ${detail.isUdinApplicable ? detail.udinNumber || 'Required — not yet generated' : 'Not applicable'}`,
    `Deadline: ${detail.dueDate ? deadlineText(detail.deadline) : 'No deadline set'}`,
    costOfDelay !== '' && `Cost of delay: ${costOfDelay}`,
    reviewer && `Reviewer / reports to: ${reviewer.name}${inBrackets(reviewer.role)}`,
    `Today's date: ${today}`,
    detail.sourceRef?.kind && `Originated from: ${detail.sourceRef.kind}`,
  ];
  // Each fact is quoted by itself, so that a line break inside a title can't start a line that
  // looks like another fact. Falsy entries skip the quoting and go to `linesOf` as they are.
  return linesOf(...facts.map(fact => fact && quoteOnOneLine(fact)));
};

/**
 * Words the deadline by the sign of `daysLeft`: -3 gives "OVERDUE by 3 day(s)", 0 gives "due
 * today" and 5 gives "5 day(s) left".
 */
const deadlineText = ({ date, daysLeft }: TaskBriefInput['detail']['deadline']) => {
  if (daysLeft < 0) return `${date} (OVERDUE by ${-daysLeft} day(s))`;
  return daysLeft === 0 ? `${date} (due today)` : `${date} (${daysLeft} day(s) left)`;
};

/**
 * Without a source this returns undefined and the whole block is dropped. A source with no lines
 * keeps its heading and tells the reason if one is known, otherwise "(empty)".
 */
const sourceBlock = ({ source }: TaskBriefInput) =>
  source &&
  listOf(
    `Originating source record (${source.kind}):`,
    source.lines,
    source.unavailableReason === undefined ? '(empty)' : `Unavailable: ${source.unavailableReason}`,
  );

/**
 * The total stands outside the list and brings its own dash, so it reads as the last item and is
 * still there when no rows exist.
 */
const billingBlock = ({ detail: { billing } }: TaskBriefInput) =>
  linesOf(
    listOf(
      'Billing:',
      billing.rows.map(({ label, value }) => `${label}: ${value}`),
      '(no line items)',
    ),
    `- Total billable: ${billing.total}`,
  );

/**
 * Pairs each attachment with its excerpt, or with a note on why there is none.
 */
const attachmentsBlock = ({ detail, attachmentExcerpts, attachmentsRead }: TaskBriefInput) => {
  // Compares with false on purpose: `attachmentsRead` is undefined when there was no file to try,
  // and that must not be told as a failed reading.
  const unread =
    attachmentsRead === false
      ? '(text could not be read — judge this one by its name only)'
      : '(no text extracted — it may be an image or a scan)';
  return listOf(
    "Attachments / uploads (an excerpt is the file's own text — judge what a file\nIS from that, not from its name):",
    detail.attachments.map(({ id, name, size }) => {
      // Excerpts are keyed by id, so two files of the same name keep their own texts.
      const excerpt = attachmentExcerpts.get(id);
      return linesOf(quoteOnOneLine(name) + inBrackets(size), excerpt ? `excerpt: ${excerpt}` : unread);
    }),
    'No attachments yet',
  );
};
