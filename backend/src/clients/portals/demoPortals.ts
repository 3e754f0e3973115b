import { createHash } from 'node:crypto';
import { setTimeout as sleep } from 'node:timers/promises';
import { ENRICHMENT_ERROR_CODES, type TaxPortal } from '@morvela/contract/clients';
import { gstinChecksumChar, panHolderChar, panNameChar } from '@morvela/contract/indianIdentifiers';
import { addDays, todayInIndia } from '../../firms/today.ts';
import {
  PortalFailure,
  type PortalLogin,
  type PortalNotice,
  type PortalProfile,
  type Portals,
} from './portals.ts';

/**
 * Portals for firms that only look around. The same PAN always gets the same answer, and its four digits choose what
 * happens: from 9001 on the failures, in the order of ENRICHMENT_ERROR_CODES; with 9050 the GST portal alone refuses.
 */
export const demoPortals: Portals = {
  readProfile: async (login, signal) => {
    await wait(login, signal);
    return readDemoProfile(login);
  },
  readNotices: async (login, signal) => {
    await wait(login, signal);
    const { pan, pick } = enter(login);
    return pick('has notices', [true, true, false]) ? [noticeOf(login.portalType, pan, pick)] : [];
  },
};

const FIRST_FAILURE = 9001;
const GST_REFUSES = 9050;
const [SHORTEST_MS, LONGEST_MS] = [1500, 6000];

type Taxpayer = ReturnType<typeof taxpayerOf>;

type Login = Pick<PortalLogin, 'pan' | 'username' | 'portalType'>;

/** What `readProfile` answers, without the wait. */
export const readDemoProfile = (login: Login) =>
  login.portalType === 'GST' ? gstProfile(enter(login)) : incomeTaxProfile(enter(login));

const toTaxpayer = ({ pan, username }: Login) => taxpayerOf((pan ?? username).toUpperCase());

const wait = (login: Login, signal: AbortSignal) => {
  const pause = toTaxpayer(login).number('pause', LONGEST_MS - SHORTEST_MS);
  return sleep(SHORTEST_MS + pause, undefined, { signal });
};

const enter = (login: Login) => {
  const { portalType } = login;
  const taxpayer = toTaxpayer(login);
  const digits = Number(taxpayer.pan.slice(5, 9));
  const code = ENRICHMENT_ERROR_CODES[digits - FIRST_FAILURE];
  if (code) throw new PortalFailure(code, `The portal said: ${FAILURES[code]}`);
  if (digits === GST_REFUSES && portalType === 'GST')
    throw new PortalFailure('LOGIN_FAILED', `The portal said: ${FAILURES.LOGIN_FAILED}`);
  return taxpayer;
};

const FAILURES: Record<(typeof ENRICHMENT_ERROR_CODES)[number], string> = {
  PORTAL_UNREACHABLE: 'nothing, it could not be reached',
  PORTAL_TIMEOUT: 'nothing in time',
  PORTAL_BLOCKED: '403 Access denied',
  QUEUE_TIMEOUT: 'nothing, the queue was too long',
  LOGIN_FAILED: 'Invalid username or password',
  USER_ID_NOT_FOUND: 'This user id does not exist',
  ACCOUNT_LOCKED: 'Your account is locked after repeated attempts',
  MFA_REQUIRED: 'Enter the OTP sent to your registered mobile',
  LOGIN_UNCONFIRMED: 'Please wait',
  PORTAL_CHANGED: 'something new',
  INTERNAL_ERROR: 'Internal server error',
};

/** Everything about somebody follows from the PAN, also who they are: its fourth and fifth letters tell. */
const taxpayerOf = (pan: string) => {
  const number = (about: string, below: number) =>
    createHash('sha256').update(`${pan} ${about}`).digest().readUInt32BE() % below;
  const pick = <Choice>(about: string, choices: readonly Choice[]) =>
    choices[number(about, choices.length)] as Choice;
  const isPerson = panHolderChar(pan) === 'P';
  const word = WORDS[panNameChar(pan).charCodeAt(0) - A] ?? 'Anand';
  const [city, state, stateCode, pinStart] = pick('city', CITIES);
  const person = `${pick('first name', FIRST_NAMES)} ${pick('surname', SURNAMES)}`;
  const name = isPerson
    ? `${pick('first name', FIRST_NAMES)} ${word}`
    : `${word} ${pick('trade', TRADES)}${panHolderChar(pan) === 'C' ? ' Private Limited' : ''}`;
  return {
    pan,
    number,
    pick,
    isPerson,
    name,
    contact: isPerson ? name : person,
    foundedOn: `${1985 + number('year', 35)}-0${1 + number('month', 9)}-1${number('day', 10)}`,
    place: {
      plotFlatNo: String(1 + number('plot', 240)),
      building: `${pick('building', SURNAMES)} Chambers`,
      street: pick('street', STREETS),
      area: pick('area', AREAS),
      city,
      district: city,
      state,
      pinCode: `${pinStart}0${10 + number('pin', 80)}`,
    },
    stateCode,
  };
};

const A = 'A'.charCodeAt(0);
const WORDS =
  'Agarwal Bhandari Chauhan Desai Eknath Fernandes Ganesh Hegde Iyengar Joshi Kulkarni Lakhani Mehta Narayan Oberoi Patel Qureshi Rao Shetty Trivedi Upadhyay Verma Wadhwa Xavier Yadav Zaveri'.split(
    ' ',
  );
const FIRST_NAMES = ['Asha', 'Vikram', 'Meenakshi', 'Farhan', 'Gurpreet', 'Nandini', 'Suresh', 'Divya'];
const SURNAMES = ['Kapoor', 'Nair', 'Das', 'Gill', 'Pillai', 'Shah', 'Reddy', 'Bose'];
const TRADES = ['Traders', 'Textiles', 'Engineering Works', 'Exports', 'Foods', 'Logistics', 'Pharma'];
const STREETS = ['Mahatma Gandhi Road', 'Station Road', 'Link Road', 'Nehru Marg', 'Temple Street'];
const AREAS = ['Fort', 'Civil Lines', 'Industrial Estate', 'Market Yard', 'Gandhi Nagar'];
const CITIES = [
  ['Mumbai', 'Maharashtra', '27', '400'],
  ['Pune', 'Maharashtra', '27', '411'],
  ['Ahmedabad', 'Gujarat', '24', '380'],
  ['Bengaluru', 'Karnataka', '29', '560'],
  ['Chennai', 'Tamil Nadu', '33', '600'],
  ['Kolkata', 'West Bengal', '19', '700'],
  ['Jaipur', 'Rajasthan', '08', '302'],
  ['Ludhiana', 'Punjab', '03', '141'],
] as const;

const addressOf = ({ place }: Taxpayer) =>
  `${place.plotFlatNo}, ${place.building}, ${place.street}, ${place.area}, ${place.city}, ${place.state} ${place.pinCode}`;

const portalDay = (day: string) => day.split('-').toReversed().join('/');

const gstProfile = (taxpayer: Taxpayer): PortalProfile => {
  const { pan, name, contact, isPerson, pick, foundedOn, place, stateCode, number } = taxpayer;
  const start = `${stateCode}${pan}1Z`;
  return {
    details: {
      name,
      type: isPerson ? 'INDIVIDUAL' : 'COMPANY',
      gstin: start + gstinChecksumChar(start),
      gstRegistrationDate: foundedOn < '2017-07-01' ? '2017-07-01' : foundedOn,
      natureOfBusiness: pick('business', ['Wholesale trade', 'Retail trade', 'Manufacture', 'Services']),
      authorizedSignatory: contact,
      address: addressOf(taxpayer),
      ...place,
    },
    values: {
      'Registered Name': name,
      'GSTIN/UIN/Temporary ID Status': 'Active',
      'Taxpayer Type': pick('taxpayer type', ['Regular', 'Regular', 'Composition']),
      'Constitution of Business': isPerson ? 'Proprietorship' : constitutionOf(pan),
      'Date of Formation': portalDay(foundedOn),
      'Compliance Rating': String(6 + number('rating', 5)),
      'Field Visit Conducted?': pick('visit', ['Yes', 'No']),
      'State Jurisdiction': `${place.state}, ${place.city} Division, Ward ${1 + number('ward', 60)}`,
      'Centre Jurisdiction': `${place.city} Commissionerate, Range ${1 + number('range', 5)}`,
      'Authorized Signatory': contact,
      'Contact Person': contact,
      Address: addressOf(taxpayer),
      'Place of Business': addressOf(taxpayer),
    },
  };
};

const constitutionOf = (pan: string) =>
  panHolderChar(pan) === 'C' ? 'Private Limited Company' : 'Partnership';

const incomeTaxProfile = (taxpayer: Taxpayer): PortalProfile => {
  const { pan, name, contact, isPerson, pick, foundedOn, place, number } = taxpayer;
  const mobile = `98${10_000_000 + number('mobile', 89_999_999)}`;
  const bank = pick('bank', [
    ['State Bank of India', 'SBIN'],
    ['HDFC Bank', 'HDFC'],
    ['ICICI Bank', 'ICIC'],
  ] as const);
  return {
    details: {
      name,
      type: isPerson ? 'INDIVIDUAL' : 'COMPANY',
      pan,
      dateOfBirthOrIncorporation: foundedOn,
      linkedMobile: mobile,
      bankName: bank[0],
      bankBranch: place.area,
    },
    values: {
      Category: isPerson ? 'Individual' : panHolderChar(pan) === 'C' ? 'Company' : 'Firm',
      'PAN Status': 'Active',
      'Mobile Number': mobile,
      Address: addressOf(taxpayer),
      'Jurisdiction Details': `Ward ${1 + number('ward', 30)}(${1 + number('circle', 4)}), ${place.city}`,
      'Key Person Details': contact,
      'IFSC Code': `${bank[1]}000${1000 + number('branch', 8999)}`,
      'Bank Account Number': `XXXXXXXX${1000 + number('account', 8999)}`,
      'Bank Account Status': 'Validated',
    },
  };
};

const noticeOf = (portal: TaxPortal, pan: string, pick: Taxpayer['pick']): PortalNotice => {
  const issuedOn = addDays(todayInIndia(), -pick('issued', [2, 6, 15]));
  const common = { issuedOn, responseDueOn: addDays(issuedOn, 15), portalStatus: 'Pending for reply' };
  if (portal === 'GST')
    return {
      ...common,
      noticeRef: `ZD${pan.slice(5, 9)}26ASMT10`,
      noticeType: 'ASMT-10',
      subject: 'Differences between GSTR-1 and GSTR-3B are to be explained',
      authority: 'State Tax Officer',
      financialYear: '2025-26',
    };
  return {
    ...common,
    noticeRef: `ITBA/AST/${pan.slice(5, 9)}/2026-27`,
    noticeType: 'Notice under section 142(1)',
    subject: 'Ledgers and bank statements are asked for',
    proceedingName: 'Scrutiny of the return of income',
    assessmentYear: '2025-26',
  };
};
