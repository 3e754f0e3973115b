import { gstinChecksumChar } from '@morvela/contract/indianIdentifiers';
import { and, eq } from 'drizzle-orm';
import { clientNotices } from '../clients/clientNoticeTable.ts';
import { clientCredentials, clients } from '../clients/clientTable.ts';
import type { Tx } from '../database/database.ts';
import { addDays, todayInIndia } from '../firms/today.ts';
import { seal } from '../secrets/sealedText.ts';
import { makePassword } from '../secrets/hashing.ts';
import type { Demo, DemoFirm } from './demoData.ts';

/** Days from today. */
export type DemoNotice = Partial<typeof clientNotices.$inferInsert> & { issued: number; due?: number };

type Plan = {
  client: string;
  contactPerson: string;
  /** The State that the GSTIN begins with; none without a registration. */
  state?: string;
  logins?: ('GST' | 'INCOME_TAX')[];
  notices?: DemoNotice[];
};

const SCRUTINY = 'Scrutiny of the return of income';

const SHARMA: Plan[] = [
  {
    client: 'Kaveri Spices Private Limited',
    contactPerson: 'Venkat Raman',
    state: '27',
    logins: ['GST', 'INCOME_TAX'],
    notices: [
      {
        issued: -46,
        due: -16,
        portalType: 'INCOME_TAX',
        noticeRef: 'ITBA/AST/S/143(2)/2026-27/1071',
        noticeType: 'Notice under section 143(2)',
        subject: 'Questions on the purchases from related parties',
        proceedingName: SCRUTINY,
        assessmentYear: '2025-26',
        portalStatus: 'Reply submitted',
      },
      {
        issued: -5,
        due: 9,
        portalType: 'INCOME_TAX',
        noticeRef: 'ITBA/AST/F/142(1)/2026-27/2214',
        noticeType: 'Notice under section 142(1)',
        subject: 'Ledgers of three suppliers are asked for',
        proceedingName: SCRUTINY,
        assessmentYear: '2025-26',
        portalStatus: 'Open',
      },
    ],
  },
  {
    client: 'Shree Ganesh Textiles',
    contactPerson: 'Mahesh Patil',
    state: '27',
    logins: ['GST'],
    notices: [
      {
        issued: -12,
        due: 3,
        portalType: 'GST',
        noticeRef: 'ZD271226008812Q',
        noticeType: 'DRC-01C',
        subject: 'More input tax credit was taken than GSTR-2B shows',
        authority: 'Deputy Commissioner, State Tax',
        portalStatus: 'Pending for reply',
      },
    ],
  },
  {
    client: 'Deccan Precision Tools Private Limited',
    contactPerson: 'Anita Deshmukh',
    state: '27',
    logins: ['GST', 'INCOME_TAX'],
  },
  { client: 'Malabar Cashew Exports LLP', contactPerson: 'Thomas Kurian', state: '32', logins: ['GST'] },
  {
    client: 'Rohan Bhatia',
    contactPerson: 'Rohan Bhatia',
    logins: ['INCOME_TAX'],
    notices: [
      {
        issued: -20,
        due: 10,
        portalType: 'INCOME_TAX',
        noticeRef: 'CPC/2627/A4/5520',
        noticeType: 'Intimation under section 143(1)',
        subject: 'A deduction was not allowed, ₹18,400 are to be paid',
        authority: 'Centralised Processing Centre',
        assessmentYear: '2026-27',
        portalStatus: 'Open',
      },
    ],
  },
  {
    client: 'Arihant Diagnostics Private Limited',
    contactPerson: 'Dr. Neha Shah',
    state: '27',
    logins: ['GST'],
  },
];

const BANERJEE: Plan[] = [
  {
    client: 'Hooghly Jute Works Private Limited',
    contactPerson: 'Debashis Roy',
    state: '19',
    logins: ['GST', 'INCOME_TAX'],
    notices: [
      {
        issued: -9,
        due: 6,
        portalType: 'GST',
        noticeRef: 'ZD191226003345R',
        noticeType: 'REG-17',
        subject: 'Why should the additional place of business not be cancelled?',
        authority: 'State Tax Officer, Howrah',
        portalStatus: 'Pending for reply',
      },
    ],
  },
  { client: 'Darjeeling Leaf Traders', contactPerson: 'Pemba Lama', state: '19', logins: ['GST'] },
  { client: 'Ananya Chatterjee', contactPerson: 'Ananya Chatterjee', logins: ['INCOME_TAX'] },
];

/** What the firms keep for work on the government portals, and what the portals sent. */
export const addDemoPortals = async (tx: Tx, { sharma, banerjee }: Demo) => {
  for (const plan of SHARMA) await addPortals(tx, sharma, plan);
  for (const plan of BANERJEE) await addPortals(tx, banerjee, plan);
};

const addPortals = async (tx: Tx, { firmId }: DemoFirm, plan: Plan) => {
  const { state, contactPerson, logins = [], notices = [] } = plan;
  const isClient = and(eq(clients.firmId, firmId), eq(clients.name, plan.client));
  const [client] = await tx.select().from(clients).where(isClient);
  // Somebody may have renamed or removed it since.
  if (!client) return;
  const gstin = state && client.pan ? await seal(gstinOf(state, client.pan)) : client.gstin;
  await tx.update(clients).set({ contactPerson, gstin }).where(isClient);
  const of = { firmId, clientId: client.id };
  for (const portalType of logins) {
    const username = portalType === 'GST' ? (client.email?.split(/[@.]/)[1] ?? '') : (client.pan ?? '');
    const password = await seal(makePassword());
    await tx
      .insert(clientCredentials)
      .values({ ...of, portalType, username, password })
      .onConflictDoNothing();
  }
  if (notices.length > 0)
    await tx.insert(clientNotices).values(notices.map(notice => toNoticeRow(of, notice)));
};

export const toNoticeRow = (
  of: { firmId: string; clientId: string },
  { issued, due, ...notice }: DemoNotice,
) => ({
  portalType: 'GST' as const,
  ...notice,
  ...of,
  issuedOn: addDays(todayInIndia(), issued),
  responseDueOn: due === undefined ? null : addDays(todayInIndia(), due),
});

const gstinOf = (state: string, pan: string) => {
  const start = `${state}${pan}1Z`;
  return start + gstinChecksumChar(start);
};
