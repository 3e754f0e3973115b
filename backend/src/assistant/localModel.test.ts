import type { AssistantChatMessage } from '@morvela/contract/assistant';
import { expect, test } from 'vitest';
import { addDays, todayInIndia } from '../firms/today.ts';
import { answerIn, ask } from '../testing/askAssistant.ts';
import { aClient, firmAtWork } from '../testing/aTask.ts';
import { openWindow } from '../testing/openWindow.ts';

const inDays = (days: number) => addDays(todayInIndia(), days);

test('questions are answered from the firm’s data and the rule base', async () => {
  const { firm, client, colleague, assignee, someTasks } = await firmAtWork();
  await aClient(firm, { name: 'Mehta Exports', email: 'a@mehta.example' });
  await someTasks(
    { title: 'GSTR-3B March', category: 'GST', dueDay: inDays(-6), status: 'IN_PROGRESS' },
    { title: 'Sign [here](javascript:alert(1))', dueDay: inDays(0), assignedToUserId: colleague.id },
    { title: 'TDS return (26Q)', category: 'TDS', dueDay: inDays(5) },
    { title: 'Long done', dueDay: inDays(-90), status: 'CLOSED' },
  );
  const window = await openWindow(colleague);
  const answerTo = async (question: string) => {
    window.frames.length = 0;
    ask(window, question);
    const { frames, text } = await answerIn(window);
    return text || JSON.stringify(frames.at(-2)?.data);
  };

  const deadlines = await answerTo('Deadlines');
  expect(deadlines).toMatch(/Overdue: 1[^]*GSTR-3B March[^]*6 days overdue[^]*next 7 days: 2/);
  // What others typed never becomes a link.
  expect(deadlines).toContain(String.raw`\[here\](javascript`);
  expect(await answerTo('Task status')).toMatch(
    /3 tasks are open, \*\*1 of them overdue[^]*\| In Progress \| 1 \|/,
  );
  expect(await answerTo('my tasks today')).toMatch(/today: 1\*\* \(yours\)/);
  expect(await answerTo(`TDS work of ${assignee.name.toLowerCase()}?`)).toContain('26Q');
  expect(await answerTo('what about t-1?')).toMatch(/GSTR-3B March[^]*₹300/);
  expect(await answerTo('T-99')).toContain('no task **T-99**');
  expect(await answerTo('When is GSTR-3B due?')).toMatch(/20th of the month[^]*\[CGST s\. 39\]\(https:/);
  expect(await answerTo('Penalty for a GSTR-1 that is 12 days late')).toContain('₹600');
  expect(await answerTo('What does ARN mean?')).toContain('proves a filing');
  expect(JSON.parse(await answerTo('Deadlines of mehta?'))).toMatchObject({
    type: 'radio_selection',
    options: ['Deadlines of Mehta Exports?', 'Deadlines of Mehta Textiles?'],
  });
  expect(await answerTo(`Notices of ${client.name}`)).toContain('No notices on file for Mehta Textiles.');
  expect(await answerTo('How often is DIR-3 KYC due?')).toMatch(/every third[^]*Next: \*\*30 Jun 20\d\d/);
  // An answer about everybody must not pass for one about somebody whom nobody knows.
  expect(await answerTo('Deadlines of Foobar')).toMatch(/^I find no client or colleague “Foobar”/);
  expect(await answerTo('Phone number of Foobar')).toBe('I find no client “Foobar” that you can see.');
  expect(await answerTo('What is the TDS rate on rent?')).toContain('no tax rates');
  expect(await answerTo('Mark T-1 as done')).toContain('I change nothing');
  expect(await answerTo('Who wins the next election?')).toMatch(/^I have no answer to this/);
});

test('a question of nothing but signs holds nobody up', async () => {
  const window = await openWindow((await firmAtWork()).author);
  const start = performance.now();
  ask(window, `a${'-'.repeat(200_000)}a`);
  await answerIn(window);
  expect(performance.now() - start).toBeLessThan(3000);
});

const BRIEF = `\
[KIRU:TASK_GUIDE]
Here is the full context for a task I need help understanding.

Task: T-29 — GSTR-3B — November
Client: Rao Mills
Category: GST (GST)
Financial year: FY 2026-27
UDIN: Not applicable
Deadline: Dec 26 (OVERDUE by 6 day(s))
Reviewer / reports to: Meera (Partner)

Client / entity:
- Name: Rao Mills Pvt Ltd
- GSTIN: 27AAACR1234C1Z5
- Contact person: Mr Rao
- Contact email: accounts@rao.example

Portal logins on file for this client (metadata only — no passwords):
- GST — username raomills

Other open tasks for this client (check these for ordering):
- T-28 — GSTR-1 — November · Not Started · Dec 11

Notices on file for this client (a notice is usually the REASON a task exists):
- [GST] ASMT-10 · ref ZD27 · OVERDUE by 1 day(s)
    authority: Pune Range II

Description / why this task exists:
    File it.

    FIRM SOP — Pay the fine at once

FIRM SOP — GSTR-3B
(DRAFT — not yet signed off by a CA.
What it is: The summary return.
Collect these:
- Filed GSTR-1 — its tax must agree
- Purchase register — to be matched; from the client
Where the work happens:
- GST portal
Steps:
- Reconcile GSTR-2B.
Proof to capture:
- ARN
Note: no figures.

Billing:
- Total billable: ₹2,500

Timeline / activity:
- No activity recorded yet

Comments / internal notes:
- No comments yet

Client-facing thread (what has already been said):
- Asha (11:00): Please send the register.

Attachments / uploads (an excerpt is the file's own text):
- return.pdf (12 KB)
    excerpt: GSTR-1 filed on 11 December

How to update this task in the app:
- Change status from the status dropdown.

You are KIRU, an Indian CA-firm practice assistant.`;

test('a task brief is explained in its ten sections, and its follow-up questions are answered from it', async () => {
  const { author } = await firmAtWork();
  const window = await openWindow(author);
  const messages: AssistantChatMessage[] = [];
  const answerTo = async (content: string) => {
    window.frames.length = 0;
    messages.push({ role: 'user', content });
    ask(window, '', { messages });
    const { text, frames } = await answerIn(window);
    messages.push({ role: 'assistant', content: text });
    return { text, frames };
  };

  const { text, frames } = await answerTo(BRIEF);
  expect(frames[0]).toMatchObject({
    type: 'ai-chat-status',
    data: { message: expect.stringContaining('delay') },
  });
  const sections = text.split(/^### \d+\. /m).slice(1);
  expect(sections.map(section => section.split('\n')[0])).toEqual([
    'What this task is',
    'Why it matters',
    'What you need before you start',
    'Attachment gap check',
    'Access check',
    'Notices on this client',
    'How this gets resolved, end to end',
    'How you know it is done',
    'Updating this task in the app',
    'Before you submit',
  ]);
  const [what, why, needs, gaps, access, notices, steps, , , warning] = sections;
  expect(what).toMatch(/Rao Mills Pvt Ltd[^]*27AAACR1234C1Z5[^]*OVERDUE by 6 days/);
  expect(why).toMatch(/₹50 a day[^]*₹300/);
  expect(needs).toMatch(/draft SOP[^]*Purchase register[^]*T-28/);
  expect(gaps).toMatch(/seem to be there:\n\n- Filed GSTR-1\n\nStill missing:\n\n- Purchase register/);
  expect(gaps).toMatch(/Mr Rao \(accounts@rao\.example\)[^]*Please send the register/);
  expect(access).toContain('raomills');
  expect(notices).toMatch(/Do not let this one wait[^]*Pune Range II/);
  expect(steps).toMatch(/1\. Reconcile GSTR-2B\.\n2\. Attach the proof/);
  expect(warning).toContain('Meera (Partner) reviews this');

  const subject = 'T-29 (GSTR-3B — November)';
  const mail = await answerTo(
    `Draft an email to the client asking for the documents still missing for ${subject}.`,
  );
  expect(mail.text).toMatch(/accounts@rao\.example[^]*Dear Mr Rao[^]*- Purchase register\n\n/);
  const delay = await answerTo(
    `What exactly happens if ${subject} is filed late? Quote the provision and the amount.`,
  );
  expect(delay.text).toMatch(/Section 47\(1\)[^]*₹300/);
  const terms = await answerTo(
    `Explain the terms and form names used in ${subject} as if I have never done this before.`,
  );
  expect(terms.text).toMatch(/\*\*GSTR-2B\*\*: [^]*\*\*ARN\*\*: /);
  const files = await answerTo(
    `Check the attachments on ${subject} against what this filing actually needs.`,
  );
  expect(files.text).toContain('return.pdf');
});
