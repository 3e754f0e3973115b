import type { NewMember } from '../users/addMember.ts';
import type { firms } from '../firms/firmTable.ts';

type DemoFirmPlan = {
  key: string;
  name: string;
  status: (typeof firms.$inferInsert)['status'];
  /** The first person is the managing partner; `reportsTo` names a key further up. */
  people: ({ key: string; reportsTo?: string } & Omit<NewMember, 'reportsToUserId'>)[];
};

/** The demo firms and the people who can sign in to them. */
export const DEMO_FIRMS: DemoFirmPlan[] = [
  {
    key: 'sharma',
    name: 'Sharma Iyer & Associates',
    status: 'ACTIVE',
    people: [
      {
        key: 'anjali',
        name: 'Anjali Sharma',
        email: 'anjali@sharmaiyer.example',
        phone: '9820011201',
        roleCode: 'MANAGING_PARTNER',
        expertise: ['GST', 'INCOME_TAX'],
      },
      {
        key: 'raghav',
        name: 'Raghav Iyer',
        email: 'raghav@sharmaiyer.example',
        phone: '9820011202',
        roleCode: 'SR_PARTNER',
        reportsTo: 'anjali',
        expertise: ['AUDIT', 'ROC'],
      },
      {
        key: 'meera',
        name: 'Meera Kulkarni',
        email: 'meera@sharmaiyer.example',
        phone: '9820011203',
        roleCode: 'PARTNER',
        reportsTo: 'anjali',
        expertise: ['GST'],
      },
      {
        key: 'imran',
        name: 'Imran Qureshi',
        email: 'imran@sharmaiyer.example',
        phone: '9820011204',
        roleCode: 'CA_EMPLOYEE',
        reportsTo: 'meera',
        expertise: ['GST', 'RECONCILIATION'],
      },
      {
        key: 'divya',
        name: 'Divya Nair',
        email: 'divya@sharmaiyer.example',
        phone: '9820011205',
        roleCode: 'CS_CMA_EMPLOYEE',
        reportsTo: 'raghav',
        expertise: ['ROC', 'DRAFTING'],
      },
      {
        key: 'karthik',
        name: 'Karthik Subramanian',
        email: 'karthik@sharmaiyer.example',
        phone: '9820011206',
        roleCode: 'STAFF',
        reportsTo: 'imran',
      },
      {
        key: 'pooja',
        name: 'Pooja Deshmukh',
        email: 'pooja@sharmaiyer.example',
        phone: '9820011207',
        roleCode: 'JUNIOR_CA',
        reportsTo: 'meera',
        isPasswordChangeRequired: true,
        grantedPermissions: ['inbox:email:access'],
        revokedPermissions: ['knowledgebase:post'],
      },
      {
        key: 'suresh',
        name: 'Suresh Pillai',
        email: 'suresh@sharmaiyer.example',
        phone: '9820011208',
        roleCode: 'STAFF',
        reportsTo: 'imran',
        status: 'SUSPENDED',
      },
    ],
  },
  {
    key: 'banerjee',
    name: 'Banerjee & Rao LLP',
    status: 'ACTIVE',
    people: [
      {
        key: 'sourav',
        name: 'Sourav Banerjee',
        email: 'sourav@banerjeerao.example',
        phone: '9830022301',
        roleCode: 'MANAGING_PARTNER',
        expertise: ['INCOME_TAX'],
      },
      {
        key: 'lakshmi',
        name: 'Lakshmi Rao',
        email: 'lakshmi@banerjeerao.example',
        phone: '9830022302',
        roleCode: 'PARTNER',
        reportsTo: 'sourav',
        expertise: ['GST'],
      },
      {
        key: 'arjun',
        name: 'Arjun Mehta',
        email: 'arjun@banerjeerao.example',
        phone: '9830022303',
        roleCode: 'CA_EMPLOYEE',
        reportsTo: 'lakshmi',
        expertise: ['INCOME_TAX', 'TALLY'],
      },
      {
        key: 'fatima',
        name: 'Fatima Sheikh',
        email: 'fatima@banerjeerao.example',
        phone: '9830022304',
        roleCode: 'STAFF',
        reportsTo: 'arjun',
      },
    ],
  },
  {
    key: 'gill',
    name: 'Gill & Co.',
    status: 'OWNER_IDENTITY_PENDING',
    people: [
      {
        key: 'harpreet',
        name: 'Harpreet Gill',
        email: 'harpreet@gillandco.example',
        phone: '9814033401',
        roleCode: 'MANAGING_PARTNER',
      },
    ],
  },
];

/** Somebody who has an account, but no place in any firm. */
export const DEMO_PERSON_WITHOUT_FIRM = { name: 'Nikhil Joshi', email: 'nikhil@joshi.example' };
