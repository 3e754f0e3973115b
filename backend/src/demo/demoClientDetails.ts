import { and, eq, inArray } from 'drizzle-orm';
import { clientNotices, clientNoticeSyncs } from '../clients/clientNoticeTable.ts';
import { clientCredentials, clients } from '../clients/clientTable.ts';
import { readDemoProfile } from '../clients/portals/demoPortals.ts';
import { PortalFailure } from '../clients/portals/portals.ts';
import type { Tx } from '../database/database.ts';
import { nextNumbers } from '../firms/nextNumber.ts';
import { makePassword } from '../secrets/hashing.ts';
import { seal } from '../secrets/sealedText.ts';
import type { Demo, DemoFirm } from './demoData.ts';
import { type DemoNotice, toNoticeRow } from './demoPortals.ts';
import { daysAgo, minutesAgo } from './timeAgo.ts';

type Details = Partial<typeof clients.$inferInsert>;

/** Typed in by people of the firm, portal details included. */
const TYPED: Record<string, Details> = {
  'Kaveri Spices Private Limited': {
    groupName: 'Raman family',
    natureOfBusiness: 'Wholesale of spices and dry fruits',
    authorizedSignatory: 'Venkat Raman',
    dateOfBirthOrIncorporation: '2011-03-09',
    address: 'Unit 14, Crawford Arcade, Lokmanya Tilak Marg, Fort, Mumbai, Maharashtra 400001',
    plotFlatNo: 'Unit 14',
    building: 'Crawford Arcade',
    street: 'Lokmanya Tilak Marg',
    area: 'Fort',
    district: 'Mumbai City',
    state: 'Maharashtra',
    pinCode: '400001',
    bankName: 'Bank of Baroda',
    bankBranch: 'Masjid Bunder',
    bankAccountNumber: '27840200001936',
    bankAccountType: 'Current',
    portalProfiles: {
      GST: {
        'Registered Name': 'Kaveri Spices Private Limited',
        'GSTIN/UIN/Temporary ID Status': 'Active',
        'Taxpayer Type': 'Regular',
        'Constitution of Business': 'Private Limited Company',
        'Nature of Core Business Activity': 'Trader: Wholesaler',
        'Compliance Rating': '8',
        'Field Visit Conducted?': 'Yes',
        'State Jurisdiction': 'Maharashtra, Nariman Point Division, Ward 505',
        'Centre Jurisdiction': 'Mumbai South Commissionerate, Division III, Range II',
        'Authorized Signatory': 'Venkat Raman, Managing Director',
        'Promoter / Partners': 'Venkat Raman, Lalitha Raman',
        'Date of Formation': '09/03/2011',
      },
      INCOME_TAX: {
        Category: 'Company',
        'PAN Status': 'Active',
        'Jurisdiction Details': 'Circle 2(1)(1), Mumbai',
        'Key Person Details': 'Venkat Raman, Managing Director',
        'IFSC Code': 'BARB0MASBOM',
        'Bank Account Status': 'Validated',
      },
    },
  },
  'Malabar Cashew Exports LLP': { groupName: 'Raman family' },
  'Rohan Bhatia': {
    groupName: 'Bhatia household',
    dateOfBirthOrIncorporation: '1986-11-23',
    linkedMobile: '9820100318',
    address: 'Flat 702, Sea Breeze, Carter Road, Bandra West, Mumbai, Maharashtra 400050',
    plotFlatNo: 'Flat 702',
    building: 'Sea Breeze',
    street: 'Carter Road',
    area: 'Bandra West',
    district: 'Mumbai Suburban',
    state: 'Maharashtra',
    pinCode: '400050',
    bankName: 'HDFC Bank',
    bankBranch: 'Bandra West',
    bankAccountNumber: '50100284417362',
    bankAccountType: 'Savings',
    portalProfiles: {
      INCOME_TAX: {
        Category: 'Individual',
        'PAN Status': 'Active',
        'Jurisdiction Details': 'Ward 23(2)(1), Mumbai',
        'IFSC Code': 'HDFC0000085',
        'Bank Account Status': 'Validated',
      },
    },
  },
  'Dr. Sunita Menon': { groupName: 'Arihant promoters' },
  'Arihant Diagnostics Private Limited': { groupName: 'Arihant promoters' },
  'Hooghly Jute Works Private Limited': { groupName: 'Roy family' },
  'Howrah Castings Private Limited': { groupName: 'Roy family' },
};

/** Told by the portals: all of it, all of it for a person, only by the one, and nothing at all. */
const FROM_PORTALS = [
  { pan: 'AAGCM3175K', assignedTo: 'divya', portals: ['GST', 'INCOME_TAX'] },
  { pan: 'BNZPT6203C', assignedTo: 'pooja', portals: ['INCOME_TAX'] },
  { pan: 'AAECJ9050D', assignedTo: 'imran', portals: ['GST', 'INCOME_TAX'] },
  { pan: 'AADFB9005L', assignedTo: 'imran', portals: ['GST'] },
] as const;

const MISMATCH: Partial<DemoNotice> = {
  portalType: 'GST',
  proceedingName: 'Input tax credit of 2025-26',
  authority: 'Deputy Commissioner, State Tax, Nariman Point',
  financialYear: '2025-26',
};
const REFUND: Partial<DemoNotice> = {
  portalType: 'INCOME_TAX',
  proceedingName: 'Adjustment of the refund for 2024-25',
  authority: 'Centralised Processing Centre',
  assessmentYear: '2024-25',
};

const KAVERI_NOTICES: DemoNotice[] = [
  {
    ...MISMATCH,
    issued: -38,
    due: -8,
    noticeRef: 'ZD271126002190B',
    noticeType: 'ASMT-10',
    subject: 'Credit of ₹3,84,210 is not in GSTR-2B',
    portalStatus: 'Reply submitted',
  },
  {
    ...MISMATCH,
    issued: -14,
    due: 0,
    noticeRef: 'ZD271226007745F',
    noticeType: 'DRC-01A',
    subject: 'Tax of ₹1,12,600 is held to be payable before a show cause notice',
    portalStatus: 'Pending for reply',
  },
  {
    ...MISMATCH,
    issued: -1,
    due: 29,
    noticeRef: 'ZD271226009902H',
    noticeType: 'Personal hearing',
    subject: 'Hearing on the reply to DRC-01A',
    portalStatus: 'Pending for reply',
  },
  {
    ...REFUND,
    issued: -27,
    due: 3,
    noticeRef: 'CPC/2526/G22/24518',
    noticeType: 'Intimation under section 245',
    subject: 'The refund is to be set off against a demand of ₹46,730',
    portalStatus: 'Open',
  },
  {
    ...REFUND,
    issued: -2,
    due: 58,
    noticeRef: 'CPC/2526/G22/24991',
    noticeType: 'Reminder under section 245',
    subject: 'No answer has come to the intimation',
    portalStatus: 'Open',
  },
];

/** What fills each tab of a client's page. */
export const addDemoClientDetails = async (tx: Tx, { sharma, banerjee }: Demo) => {
  for (const { firmId } of [sharma, banerjee])
    for (const [name, details] of Object.entries(TYPED))
      await tx
        .update(clients)
        .set(details)
        .where(and(eq(clients.firmId, firmId), eq(clients.name, name)));
  await addClientsFromPortals(tx, sharma);
  await addNotices(tx, sharma);
};

const addClientsFromPortals = async (tx: Tx, { firmId, userIds }: DemoFirm) => {
  const lastNumber = await nextNumbers(tx, firmId, 'client', FROM_PORTALS.length);
  for (const [index, { pan, assignedTo, portals }] of FROM_PORTALS.entries()) {
    const [client] = await tx
      .insert(clients)
      .values({
        name: pan,
        pan,
        ...(await toldDetails(pan, portals)),
        firmId,
        clientNumber: `C-${lastNumber - FROM_PORTALS.length + 1 + index}`,
        source: 'PORTAL',
        assignedToUserId: userIds[assignedTo],
        enrichedAt: daysAgo(6 - index),
      })
      .returning({ id: clients.id });
    const logins = portals.map(async portalType => ({
      firmId,
      clientId: client?.id ?? '',
      portalType,
      username: usernameOf(pan, portalType),
      password: await seal(makePassword()),
    }));
    await tx.insert(clientCredentials).values(await Promise.all(logins));
  }
};

type Portal = (typeof FROM_PORTALS)[number]['portals'][number];

const usernameOf = (pan: string, portalType: Portal) =>
  portalType === 'GST' ? `${pan.slice(0, 5).toLowerCase()}_gst` : pan;

const toldDetails = async (pan: string, portals: readonly Portal[]): Promise<Details> => {
  const told: Details = { enrichmentStatus: 'COMPLETED', enrichmentSources: {}, portalProfiles: {} };
  for (const portalType of portals) {
    try {
      const { details, values } = readDemoProfile({ pan, username: pan, portalType });
      const sources = Object.fromEntries(Object.keys(details).map(field => [field, portalType]));
      Object.assign(told, details, details.gstin && { gstin: await seal(details.gstin) });
      told.enrichmentSources = { ...told.enrichmentSources, ...sources };
      told.portalProfiles = { ...told.portalProfiles, [portalType]: values };
    } catch (error) {
      if (!(error instanceof PortalFailure) || error.code === 'NOT_CONNECTED') throw error;
      told.enrichmentErrorCode = error.code;
      told.enrichmentError = error.message;
    }
  }
  if (told.enrichmentErrorCode) told.enrichmentStatus = told.name ? 'PARTIAL' : 'FAILED';
  return told;
};

const visited = (days: number) => {
  const minutes = days * 24 * 60 + 95;
  return { startedAt: minutesAgo(minutes), completedAt: minutesAgo(minutes - 0.3) };
};

const addNotices = async (tx: Tx, { firmId }: DemoFirm) => {
  const names = ['Kaveri Spices Private Limited', 'Shree Ganesh Textiles'];
  const found = await tx
    .select({ id: clients.id, name: clients.name })
    .from(clients)
    .where(and(eq(clients.firmId, firmId), inArray(clients.name, names)));
  const [kaveri, ganesh] = names.map(name => found.find(client => client.name === name));
  if (kaveri) {
    const of = { firmId, clientId: kaveri.id };
    await tx.insert(clientNotices).values(KAVERI_NOTICES.map(notice => toNoticeRow(of, notice)));
    await tx.insert(clientNoticeSyncs).values([
      { ...of, portalType: 'GST', status: 'success', noticesFound: 3, noticesNew: 1, ...visited(1) },
      { ...of, portalType: 'INCOME_TAX', status: 'success', noticesFound: 4, noticesNew: 1, ...visited(2) },
      {
        ...of,
        portalType: 'GST',
        status: 'captcha_required',
        message: 'The portal said: 403 Access denied',
        ...visited(3),
      },
      { ...of, portalType: 'GST', status: 'success', noticesFound: 2, noticesNew: 1, ...visited(14) },
    ]);
  }
  if (ganesh)
    await tx.insert(clientNoticeSyncs).values({
      firmId,
      clientId: ganesh.id,
      portalType: 'GST',
      status: 'auth_failed',
      message: 'The portal said: Invalid username or password',
      ...visited(1),
    });
};
