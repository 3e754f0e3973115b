import { gstinChecksumChar } from '@morvela/contract/indianIdentifiers';
import { eq } from 'drizzle-orm';
import { randomUUID } from 'node:crypto';
import { Readable } from 'node:stream';
import { fileStore } from '../files/fileStore.ts';
import { assets } from '../assets/assetTable.ts';
import type { Tx } from '../database/database.ts';
import { type Firm, firms } from '../firms/firmTable.ts';
import { appRatings, issueReports } from '../help/feedbackTables.ts';
import { hrmsSettings } from '../hrms/hrmsSettingsTable.ts';
import { firmSettings } from '../settings/firmSettingsTable.ts';
import type { Demo, DemoFirm } from './demoData.ts';
import { demoPdf } from './demoPdf.ts';
import { daysAgo } from './timeAgo.ts';

const gstinOf = (state: string, pan: string) => {
  const start = `${state}${pan}1Z`;
  return start + gstinChecksumChar(start);
};

const SHARMA: Partial<Firm> = {
  ownerFullName: 'Anjali Sharma',
  emailId: 'office@sharmaiyer.example',
  mobileNumber: '9820011200',
  categories: ['GST', 'INCOME_TAX', 'AUDIT'],
  firmPan: 'AAKFS4821M',
  gstin: gstinOf('27', 'AAKFS4821M'),
  icaiFirmRegNo: '104532W',
  legalConstitution: 'PARTNERSHIP',
  yearEstablished: 2004,
  officeAddress: '4th Floor, Meher Chambers\nBallard Estate',
  city: 'Mumbai',
  state: 'Maharashtra',
  pinCode: '400001',
};

const BANERJEE: Partial<Firm> = {
  ownerFullName: 'Sourav Banerjee',
  mobileNumber: '9830022301',
  categories: ['INCOME_TAX', 'GST'],
  firmPan: 'AAQFB7316C',
  gstin: gstinOf('19', 'AAQFB7316C'),
  legalConstitution: 'LLP',
  officeAddress: '27 Park Street',
  city: 'Kolkata',
  state: 'West Bengal',
  pinCode: '700016',
};

/** One firm has everything in place, one is half-way through its set-up, and one has the verification ahead. */
export const addDemoFirms = async (tx: Tx, { sharma, banerjee, gill }: Demo) => {
  await setProfile(tx, sharma, {
    ...SHARMA,
    partnershipDeedKey: await addDocument(
      tx,
      sharma,
      'Partnership deed',
      'Anjali Sharma and Raghav Iyer, partners',
    ),
    addressProofKey: await addDocument(
      tx,
      sharma,
      'Electricity bill',
      'Meher Chambers, Ballard Estate, Mumbai',
    ),
  });
  await setProfile(tx, banerjee, BANERJEE);
  await setProfile(tx, gill, { city: 'Ludhiana', state: 'Punjab', cityClass: 'B' });
  await tx.insert(firmSettings).values({ firmId: sharma.firmId, invoicePrefix: 'SIA', dueDays: 15 });
  await tx.insert(hrmsSettings).values({
    firmId: sharma.firmId,
    hrmsEnabled: true,
    employeePrefix: 'SIA',
    activityTrackingEnabled: true,
  });
  await addFeedback(tx, sharma);
};

/** They may be told things that are made up. */
export const markDemoFirms = async (tx: Tx, demo: Demo) => {
  for (const firm of Object.values(demo)) await setProfile(tx, firm, { isDemo: true });
};

const setProfile = (tx: Tx, { firmId }: DemoFirm, profile: Partial<Firm>) =>
  tx.update(firms).set(profile).where(eq(firms.id, firmId));

const addDocument = async (tx: Tx, { firmId, userIds }: DemoFirm, title: string, line: string) => {
  const id = randomUUID();
  const bytes = demoPdf([title, '', line, 'A sample without legal force.']);
  await fileStore().write(id, Readable.from([bytes]));
  await tx.insert(assets).values({
    id,
    firmId,
    fileName: `${title}.pdf`,
    mimeType: 'application/pdf',
    size: bytes.length,
    uploadedByUserId: userIds.anjali,
    confirmedAt: new Date(),
  });
  return id;
};

const addFeedback = async (tx: Tx, { firmId, userIds: { meera = '', imran = '' } }: DemoFirm) => {
  await tx.insert(appRatings).values({
    userId: meera,
    rating: 5,
    comment: 'The due dates of all clients on one page save me an hour a day.',
    createdAt: daysAgo(9),
  });
  await tx.insert(issueReports).values({
    firmId,
    userId: imran,
    title: 'Search does not find a client by GSTIN',
    description: 'Typing the whole GSTIN finds nothing; the first ten characters do.',
    createdAt: daysAgo(6),
    resolvedAt: daysAgo(4),
  });
};
