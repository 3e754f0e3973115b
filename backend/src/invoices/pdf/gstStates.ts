/** The codes that GSTINs begin with. */
const NAMES = new Map([
  ['01', 'Jammu and Kashmir'],
  ['02', 'Himachal Pradesh'],
  ['03', 'Punjab'],
  ['04', 'Chandigarh'],
  ['05', 'Uttarakhand'],
  ['06', 'Haryana'],
  ['07', 'Delhi'],
  ['08', 'Rajasthan'],
  ['09', 'Uttar Pradesh'],
  ['10', 'Bihar'],
  ['11', 'Sikkim'],
  ['12', 'Arunachal Pradesh'],
  ['13', 'Nagaland'],
  ['14', 'Manipur'],
  ['15', 'Mizoram'],
  ['16', 'Tripura'],
  ['17', 'Meghalaya'],
  ['18', 'Assam'],
  ['19', 'West Bengal'],
  ['20', 'Jharkhand'],
  ['21', 'Odisha'],
  ['22', 'Chhattisgarh'],
  ['23', 'Madhya Pradesh'],
  ['24', 'Gujarat'],
  ['26', 'Dadra and Nagar Haveli and Daman and Diu'],
  ['27', 'Maharashtra'],
  ['29', 'Karnataka'],
  ['30', 'Goa'],
  ['31', 'Lakshadweep'],
  ['32', 'Kerala'],
  ['33', 'Tamil Nadu'],
  ['34', 'Puducherry'],
  ['35', 'Andaman and Nicobar Islands'],
  ['36', 'Telangana'],
  ['37', 'Andhra Pradesh'],
  ['38', 'Ladakh'],
  ['97', 'Other Territory'],
]);

/** Union territories without a legislature have a tax of their own in place of the state's. */
const WITH_UTGST = new Set(['04', '26', '31', '35', '38', '97']);

export type GstState = { code: string; name: string };

const OTHER_SPELLINGS = new Map([
  ['orissa', '21'],
  ['pondicherry', '34'],
  ['uttaranchal', '05'],
  ['newdelhi', '07'],
  ['nctofdelhi', '07'],
  ['chattisgarh', '22'],
  ['damananddiu', '26'],
  ['dadraandnagarhaveli', '26'],
]);

const bare = (name: string) =>
  name
    .toLowerCase()
    .replaceAll('&', 'and')
    .replaceAll(/[^a-z]/g, '');

const CODES = new Map([...[...NAMES].map(([code, name]) => [bare(name), code] as const), ...OTHER_SPELLINGS]);

/** Where somebody is: a GSTIN tells it for certain. */
export const gstStateOf = (gstin: string | null, stateName: string | null): GstState | null => {
  const code = NAMES.has(gstin?.slice(0, 2) ?? '') ? gstin?.slice(0, 2) : CODES.get(bare(stateName ?? ''));
  return code ? { code, name: NAMES.get(code) ?? '' } : null;
};

/** The last thing that an address names, but for the country. */
export const stateIn = (address: string) =>
  address.split(/[\n,]/).findLast(part => !['', 'india'].includes(bare(part))) ?? null;

export const stateTaxName = ({ code }: GstState) => (WITH_UTGST.has(code) ? 'UTGST' : 'SGST');
