import { randomUUID } from 'node:crypto';
import { Readable } from 'node:stream';
import { and, asc, eq, isNull } from 'drizzle-orm';
import { fileStore } from '../files/fileStore.ts';
import { assets } from '../assets/assetTable.ts';
import { clients } from '../clients/clientTable.ts';
import type { Tx } from '../database/database.ts';
import { addDays, todayInIndia } from '../firms/today.ts';
import { rateCards } from '../rates/rateTables.ts';
import { DEFAULT_GST_RATE } from '../settings/firmSettingsTable.ts';
import { financialYearOf } from '../tasks/complianceCalendar.ts';
import { makeCalendarTasks } from '../tasks/syncComplianceCalendar.ts';
import { insertTasks, type NewTask, type TaskChanges, type TaskEvent } from '../tasks/taskChanges.ts';
import { taskAttachments, taskComments, taskHistory } from '../tasks/taskTable.ts';
import { members } from '../users/userTables.ts';
import type { Demo, DemoFirm } from './demoData.ts';
import { type Part, type Step, TASK_PLANS, type TaskPlan } from './demoTaskPlans.ts';
import { addTaskSource } from './demoTaskSources.ts';
import { daysAgo } from './timeAgo.ts';

/** A later sync finds something to do. */
const CALENDAR_DAYS = 14;

export const addDemoTasks = async (tx: Tx, { sharma, banerjee }: Demo) => {
  const atSharma = { boss: 'anjali', partner: 'meera', senior: 'imran', second: 'divya', junior: 'karthik' };
  const atBanerjee = {
    boss: 'sourav',
    partner: 'lakshmi',
    senior: 'arjun',
    second: 'arjun',
    junior: 'fatima',
  };
  await addTasks(tx, sharma, atSharma);
  await addTasks(tx, banerjee, atBanerjee);
};

const addTasks = async (tx: Tx, { firmId, userIds }: DemoFirm, cast: Record<Part, string>) => {
  const scene = {
    firmId,
    idOf: (part: Part) => userIds[cast[part]] ?? '',
    team: await tx.select().from(members).where(eq(members.firmId, firmId)),
    clients: await tx
      .select()
      .from(clients)
      .where(eq(clients.firmId, firmId))
      .orderBy(asc(clients.clientNumber)),
    prices: await tx
      .select()
      .from(rateCards)
      .where(and(eq(rateCards.firmId, firmId), isNull(rateCards.clientId))),
  };
  for (const plan of [...pastReturns(), ...TASK_PLANS]) await addTask(tx, scene, plan);
  await makeCalendarTasks(tx, firmId, CALENDAR_DAYS);
};

type Scene = {
  firmId: string;
  idOf: (part: Part) => string;
  team: (typeof members.$inferSelect)[];
  clients: (typeof clients.$inferSelect)[];
  prices: (typeof rateCards.$inferSelect)[];
};

/** Half a year of closed returns, so that the closed tasks fill more than a page. */
const pastReturns = (): TaskPlan[] =>
  [8, 7, 6, 5, 4, 3].flatMap(months =>
    [0, 1, 3, 6].map(client => ({
      title: `GSTR-3B — ${monthName(months)}`,
      client,
      category: 'GST' as const,
      due: -30 * months + 20,
      age: 30 * months - 2,
      author: 'partner' as const,
      assignee: 'senior' as const,
      price: 'GST return',
      steps: ['start', 'submit', 'approve', 'close'] as Step[],
    })),
  );

const addTask = async (tx: Tx, scene: Scene, plan: TaskPlan) => {
  const { firmId, idOf, team } = scene;
  const client = plan.client === undefined ? undefined : scene.clients[plan.client];
  const assigneeId = plan.assignee ? idOf(plan.assignee) : null;
  const managerId = team.find(({ userId }) => userId === assigneeId)?.reportsToUserId;
  const authorId = plan.author ? idOf(plan.author) : null;
  const reviewerId = managerId ?? authorId ?? idOf('boss');
  const story = tellStory(plan, { assignee: assigneeId, reviewer: reviewerId, boss: idOf('boss') });
  const [task] = await insertTasks(tx, firmId, [
    {
      title: inWords(plan.title),
      description: plan.description,
      category: plan.category,
      financialYear: financialYearOf(addDays(todayInIndia(), plan.title.includes('{year}') ? -365 : 0)),
      priority: plan.priority ?? 'MEDIUM',
      dueDay: plan.due === undefined ? null : addDays(todayInIndia(), plan.due),
      clientId: client?.id,
      clientName: client?.name,
      assignedToUserId: assigneeId,
      reportedToUserId: reviewerId,
      createdByUserId: authorId,
      createdAt: daysAgo(plan.age),
      isUdinApplicable: plan.udin !== undefined,
      udinNumber: plan.udin,
      isChargeable: plan.isChargeable,
      ...priceOf(scene, plan),
      ...(await addTaskSource(tx, scene, plan, client?.id)),
      ...story.changes,
    },
  ]);
  const ids = { firmId, taskId: task?.id ?? '' };
  const comments = [...story.comments, ...commentsOf(plan, idOf)];
  if (story.events.length > 0)
    await tx.insert(taskHistory).values(story.events.map(event => Object.assign(event, ids)));
  if (comments.length > 0)
    await tx.insert(taskComments).values(comments.map(comment => Object.assign(comment, ids)));
  if (plan.file) await attachFile(tx, ids, plan.file, assigneeId, daysAgo(plan.age / 2));
};

const monthName = (monthsAgo: number) => {
  const month = new Date(`${todayInIndia().slice(0, 7)}-01`);
  month.setUTCMonth(month.getUTCMonth() - monthsAgo);
  return month.toLocaleDateString('en-GB', { month: 'long', year: 'numeric', timeZone: 'UTC' });
};

const inWords = (title: string) =>
  title
    .replace('{month}', monthName(1))
    .replace('{monthBefore}', monthName(2))
    .replace('{year}', financialYearOf(addDays(todayInIndia(), -365)))
    .replace('{thisYear}', financialYearOf(todayInIndia()));

const priceOf = ({ prices }: Scene, { price, bargain }: TaskPlan): Partial<NewTask> => {
  const card = prices.find(({ name }) => name === price);
  if (!card) return {};
  return {
    rateCardId: card.id,
    rateName: card.name,
    rateSection: card.section,
    rateSource: 'FIRM',
    rateAmount: bargain?.[0] ?? card.amount,
    rateOriginalAmount: bargain && card.amount,
    rateOverrideReason: bargain?.[1],
    gstRate: DEFAULT_GST_RATE,
  };
};

type Actor = 'assignee' | 'reviewer' | 'boss';
type Deed = {
  by: Actor;
  action: TaskEvent['action'];
  changes: (at: Date, userId: string | null, plan: TaskPlan) => TaskChanges;
};

const DEEDS: Record<Step, Deed> = {
  start: { by: 'assignee', action: 'STATUS_CHANGED', changes: () => ({ status: 'IN_PROGRESS' }) },
  draft: { by: 'assignee', action: 'STATUS_CHANGED', changes: () => ({ status: 'REVIEW' }) },
  submit: {
    by: 'assignee',
    action: 'REVIEW_SUBMITTED',
    changes: at => ({ status: 'REVIEW', reviewSubmittedAt: at }),
  },
  return: {
    by: 'reviewer',
    action: 'REVIEW_RETURNED',
    changes: () => ({ status: 'IN_PROGRESS', reviewSubmittedAt: null }),
  },
  approve: {
    by: 'reviewer',
    action: 'REVIEW_APPROVED',
    changes: () => ({ status: 'COMPLETED', reviewSubmittedAt: null }),
  },
  close: {
    by: 'reviewer',
    action: 'STATUS_CHANGED',
    changes: at => ({ status: 'CLOSED', closedAt: at }),
  },
  setAside: {
    by: 'boss',
    action: 'STATUS_CHANGED',
    changes: at => ({ status: 'NOT_A_TASK', closedAt: at }),
  },
  askAway: {
    by: 'assignee',
    action: 'REASSIGNMENT_REQUESTED',
    changes: (_at, userId, { reason }) => ({
      reassignmentRequestedByUserId: userId,
      reassignmentReason: reason,
    }),
  },
};

/** When the nth of several things happened: finished tasks were done by their due day. */
const momentOf = ({ age, due = 0, steps = [] }: TaskPlan, index: number, count: number) => {
  const isFinished = steps.includes('approve') || steps.includes('setAside');
  const span = isFinished ? age + Math.min(due, 0) : age;
  return daysAgo(age - (span * (index + 1)) / (count + 1));
};

const tellStory = (plan: TaskPlan, people: Record<Actor, string | null>) => {
  const { steps = [], reason = '' } = plan;
  let changes: TaskChanges = { status: 'PENDING' };
  const comments: { userId: string | null; content: string; createdAt: Date }[] = [];
  const events = steps.map((step, index) => {
    const { by, action, changes: changesOf } = DEEDS[step];
    const [userId, createdAt] = [people[by], momentOf(plan, index, steps.length)];
    const previousState = { status: changes.status };
    changes = { ...changes, ...changesOf(createdAt, userId, plan) };
    if (step === 'return') comments.push({ userId, content: reason, createdAt });
    const newState = step === 'askAway' ? { reason } : { status: changes.status };
    return { action, userId, createdAt, previousState, newState };
  });
  return { changes, events, comments };
};

const commentsOf = (plan: TaskPlan, idOf: Scene['idOf']) =>
  (plan.comments ?? []).map(([by, content], index, all) => ({
    userId: idOf(by),
    content,
    createdAt: momentOf(plan, index, all.length),
  }));

const attachFile = async (
  tx: Tx,
  ids: { firmId: string; taskId: string },
  { name, text }: { name: string; text: string },
  userId: string | null,
  createdAt: Date,
) => {
  const [id, size] = [randomUUID(), Buffer.byteLength(text)];
  await fileStore().write(id, Readable.from([text]));
  const file = { ...ids, fileName: name, uploadedByUserId: userId, createdAt };
  await tx.insert(assets).values({ ...file, id, mimeType: 'text/csv', size, confirmedAt: createdAt });
  await tx.insert(taskAttachments).values({ ...file, assetKey: id, fileSize: size });
};
