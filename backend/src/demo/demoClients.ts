import { sql } from 'drizzle-orm';
import { clients } from '../clients/clientTable.ts';
import type { Tx } from '../database/database.ts';
import { nextNumber } from '../firms/nextNumber.ts';
import type { Demo, DemoFirm } from './demoData.ts';

type Plan = Partial<typeof clients.$inferInsert> & { name: string; assignedTo: string };

const SHARMA: Plan[] = [
  {
    name: 'Kaveri Spices Private Limited',
    assignedTo: 'imran',
    pan: 'AAKCK4821M',
    cinOrLlpNumber: 'U15490MH2011PTC214873',
    gstRegistrationDate: '2017-07-01',
    city: 'Mumbai',
  },
  {
    name: 'Shree Ganesh Textiles',
    assignedTo: 'imran',
    pan: 'AAFFS7734L',
    gstRegistrationDate: '2017-07-01',
    city: 'Bhiwandi',
  },
  {
    name: 'Deccan Precision Tools Private Limited',
    assignedTo: 'divya',
    pan: 'AAFCD2096R',
    cinOrLlpNumber: 'U29220PN2006PTC128640',
    gstRegistrationDate: '2017-07-01',
    city: 'Pune',
  },
  {
    name: 'Malabar Cashew Exports LLP',
    assignedTo: 'imran',
    pan: 'ABIFM5512K',
    cinOrLlpNumber: 'AAH-4827',
    gstRegistrationDate: '2018-04-12',
    city: 'Kochi',
  },
  { name: 'Rohan Bhatia', assignedTo: 'pooja', type: 'INDIVIDUAL', pan: 'BKHPB6143Q', city: 'Mumbai' },
  { name: 'Dr. Sunita Menon', assignedTo: 'pooja', type: 'INDIVIDUAL', pan: 'ADLPM9027E', city: 'Thane' },
  {
    name: 'Arihant Diagnostics Private Limited',
    assignedTo: 'divya',
    pan: 'AAJCA3318H',
    cinOrLlpNumber: 'U85110MH2014PTC256190',
    gstRegistrationDate: '2019-01-22',
    city: 'Navi Mumbai',
  },
  { name: 'Konkan Fisheries', assignedTo: 'karthik', pan: 'AAGFK1180D', city: 'Ratnagiri', isActive: false },
];

const BANERJEE: Plan[] = [
  {
    name: 'Hooghly Jute Works Private Limited',
    assignedTo: 'arjun',
    pan: 'AABCH7201N',
    cinOrLlpNumber: 'U17230WB1998PTC087655',
    gstRegistrationDate: '2017-07-01',
    city: 'Kolkata',
  },
  {
    name: 'Darjeeling Leaf Traders',
    assignedTo: 'arjun',
    pan: 'AAJFD4459B',
    gstRegistrationDate: '2017-07-01',
    city: 'Siliguri',
  },
  {
    name: 'Howrah Castings Private Limited',
    assignedTo: 'lakshmi',
    pan: 'AAECH8870F',
    cinOrLlpNumber: 'U27310WB2003PTC096412',
    gstRegistrationDate: '2017-07-01',
    city: 'Howrah',
  },
  {
    name: 'Sundarban Honey LLP',
    assignedTo: 'arjun',
    pan: 'ADKFS2236P',
    cinOrLlpNumber: 'AAR-1950',
    gstRegistrationDate: '2020-09-03',
    city: 'Kolkata',
  },
  { name: 'Ananya Chatterjee', assignedTo: 'fatima', type: 'INDIVIDUAL', pan: 'AXKPC5098J', city: 'Kolkata' },
  {
    name: 'Dr. Prosenjit Dutta',
    assignedTo: 'fatima',
    type: 'INDIVIDUAL',
    pan: 'AGQPD3704T',
    city: 'Durgapur',
  },
  {
    name: 'Tista Handlooms Private Limited',
    assignedTo: 'lakshmi',
    pan: 'AAHCT6615C',
    cinOrLlpNumber: 'U17120WB2012PTC178233',
    gstRegistrationDate: '2018-11-30',
    city: 'Jalpaiguri',
  },
];

export const addDemoClients = async (tx: Tx, demo: Demo) => {
  await addClients(tx, demo.sharma, SHARMA);
  await addClients(tx, demo.banerjee, BANERJEE);
};

const addClients = async (tx: Tx, { firmId, userIds }: DemoFirm, plans: Plan[]) => {
  const rows = plans.map(({ assignedTo, ...client }, index) =>
    Object.assign(client, {
      firmId,
      clientNumber: sql<string>`'C-' || ${nextNumber(firmId, 'client')}`,
      assignedToUserId: userIds[assignedTo],
      email: `accounts@${client.name.toLowerCase().split(/\W+/).slice(0, 2).join('')}.example`,
      phone: `98${String(20_100_000 + index * 7919)}`,
    }),
  );
  await tx.insert(clients).values(rows);
};
