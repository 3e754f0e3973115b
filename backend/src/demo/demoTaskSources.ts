import type { InboxChannel } from '@morvela/contract/inbox';
import { clientNotices } from '../clients/clientNoticeTable.ts';
import type { clients } from '../clients/clientTable.ts';
import type { Tx } from '../database/database.ts';
import { addDays, todayInIndia } from '../firms/today.ts';
import { inboxAttachments, inboxMessages } from '../inbox/inboxTables.ts';
import { financialYearOf } from '../tasks/complianceCalendar.ts';
import type { NewTask } from '../tasks/taskChanges.ts';
import { messageKey } from '../tasks/taskSources.ts';
import { demoMessage } from './demoInbox.ts';
import type { TaskPlan } from './demoTaskPlans.ts';
import { daysAgo } from './timeAgo.ts';

type Scene = { firmId: string; clients: (typeof clients.$inferSelect)[] };

/** What a task was made from, with the message or notice itself. */
export const addTaskSource = async (
  tx: Tx,
  scene: Scene,
  plan: TaskPlan,
  clientId: string | undefined,
): Promise<Partial<NewTask>> => {
  const { from: source, candidates } = plan;
  if (!source) return {};
  const isAiGenerated = !plan.author || source === 'CHAT';
  const assignmentReason = isAiGenerated
    ? 'Knows this kind of work and has the fewest open tasks.'
    : undefined;
  const clientCandidates = candidates?.flatMap(([index, reason]) => {
    const client = scene.clients[index];
    return client ? [{ clientId: client.id, name: client.name, reason }] : [];
  });
  const facts = { source, isAiGenerated };
  const ref = { kind: source, assignmentReason, clientCandidates };
  if (source === 'CHAT') return { ...facts, sourceRef: ref };
  if (source === 'NOTICE') {
    const noticeId = clientId && (await addNotice(tx, scene.firmId, clientId));
    return { ...facts, sourceKey: `notice:${noticeId}`, sourceRef: { ...ref, noticeId } };
  }
  const messageId = await addMessage(tx, scene, plan, source === 'WHATSAPP' ? 'whatsapp' : 'email');
  return { ...facts, sourceKey: messageKey(messageId), sourceRef: { ...ref, messageId } };
};

const addNotice = async (tx: Tx, firmId: string, clientId: string) => {
  const [notice] = await tx
    .insert(clientNotices)
    .values({
      firmId,
      clientId,
      portalType: 'GST',
      noticeRef: 'ZD270926004417K',
      noticeType: 'ASMT-10',
      subject: 'Discrepancies in the returns after scrutiny',
      authority: 'Assistant Commissioner, State Tax',
      financialYear: financialYearOf(addDays(todayInIndia(), -365)),
      issuedOn: addDays(todayInIndia(), -8),
      responseDueOn: addDays(todayInIndia(), 1),
      portalStatus: 'Pending for reply',
      documentUrl: 'https://services.gst.gov.in/',
    })
    .returning();
  return notice?.id;
};

const addMessage = async (tx: Tx, scene: Scene, plan: TaskPlan, channel: InboxChannel) => {
  const { subject, body = '', file } = plan.message ?? {};
  const client = scene.clients[plan.client ?? -1];
  const isEmail = channel === 'email';
  const message = demoMessage(scene.firmId, channel, body);
  await tx.insert(inboxMessages).values({
    ...message,
    sender: (isEmail ? client?.email : client?.phone) ?? 'office@unknown-sender.example',
    recipients: isEmail ? 'office@firm.example' : null,
    subject,
    sentAt: daysAgo(plan.age + 0.1),
    isUnread: false,
  });
  if (file) {
    const content = Buffer.from('Supplier,Invoice,Taxable,Tax\nNandi Transport,NT/80,52000,9360\n');
    const sent = {
      firmId: scene.firmId,
      messageId: message.id,
      id: 'part-2',
      filename: file,
      mimeType: 'text/csv',
      size: content.length,
      content,
    };
    await tx.insert(inboxAttachments).values(sent);
  }
  return message.id;
};
