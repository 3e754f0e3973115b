/** Terms of the trade for somebody who meets them for the first time. */
const TERMS: [term: RegExp, name: string, meaning: string][] = [
  [/\bGSTIN\b/i, 'GSTIN', 'the 15-character number of a business registered for GST'],
  [/\bGSTR[\s-]*1\b/i, 'GSTR-1', 'the GST return that lists the sales of a period'],
  [
    /\bGSTR[\s-]*2B\b/i,
    'GSTR-2B',
    'the portal’s list of purchases for which input tax credit may be claimed',
  ],
  [/\bGSTR[\s-]*3B\b/i, 'GSTR-3B', 'the summary GST return with which the tax is paid'],
  [/\bGSTR[\s-]*9C?\b/i, 'GSTR-9', 'the annual GST return; 9C compares it with the audited accounts'],
  [
    /\bIFF\b/,
    'IFF',
    'the invoice furnishing facility: quarterly filers report sales to businesses each month',
  ],
  [
    /\bITC\b|input (tax )?credit/i,
    'Input tax credit (ITC)',
    'GST paid on purchases, set off against GST on sales',
  ],
  [/\bRFD-?01\b/i, 'RFD-01', 'the application for a refund of GST'],
  [/\bASMT-?1[012]\b/i, 'ASMT-10', 'a notice about differences in GST returns; ASMT-11 is the reply to it'],
  [
    /\bSCN\b|show[\s-]cause/i,
    'Show-cause notice (SCN)',
    'a notice that asks why tax or a penalty should not be demanded',
  ],
  [
    /\bTDS\b/,
    'TDS',
    'tax deducted at source: whoever pays keeps back part of it and deposits it with the government',
  ],
  [
    /\b2[467]E?Q\b|\bform 1(38|40|44)\b/i,
    '24Q, 26Q, 27Q',
    'the quarterly TDS statements: for salaries, for other payments in India, for payments abroad. Since April 2026: Forms 138, 140 and 144',
  ],
  [
    /\bform\s*(16A?|13[01])\b/i,
    'Form 16, 16A',
    'the certificates that show employees and suppliers what was deducted. Since April 2026: Forms 130 and 131',
  ],
  [/\bTAN\b/, 'TAN', 'the number of somebody who deducts tax'],
  [/\bTRACES\b/i, 'TRACES', 'the portal that processes TDS statements and issues the certificates'],
  [/\bPAN\b/, 'PAN', 'the ten-character number of every income tax payer'],
  [/\bITR\b/, 'ITR', 'the yearly income tax return'],
  [
    /\b26AS\b|\bform 168\b/i,
    'Form 26AS',
    'the statement of tax already credited to a taxpayer. From the year 2026-27 on: Form 168',
  ],
  [/\bAIS\b/, 'AIS', 'the annual information statement: what banks and others reported about a taxpayer'],
  [
    /\b3C[ABD]\b/i,
    'Form 3CA, 3CB, 3CD',
    'the tax audit report and its statement of particulars. From the year 2026-27 on: Form 26',
  ],
  [
    /\b15C[AB]\b/i,
    'Form 15CA, 15CB',
    'the declaration and the accountant’s certificate for a payment abroad',
  ],
  [
    /\bUDIN\b/i,
    'UDIN',
    'the number that a chartered accountant generates for each document signed, so that anybody can verify it',
  ],
  [/\bDSC\b/, 'DSC', 'a digital signature certificate, usually on a USB token'],
  [/\bEVC\b/, 'EVC', 'an electronic verification code, sent to the client’s phone or e-mail'],
  [/\bARN\b/, 'ARN', 'the reference number that proves a filing'],
  [/\bCIN\b/, 'CIN', 'on a challan the number that proves a payment; elsewhere the number of a company'],
  [/\bchallan/i, 'Challan', 'the form and the receipt of a tax payment'],
  [/\bROC\b|\bRegistrar\b/i, 'Registrar of Companies (ROC)', 'the office that companies and LLPs file with'],
  [/\bMCA\b/, 'MCA', 'the Ministry of Corporate Affairs, with the portal of the Registrar'],
  [/\bAOC-?4\b/i, 'AOC-4', 'the form that files a company’s financial statements'],
  [/\bMGT-?7A?\b/i, 'MGT-7', 'a company’s annual return'],
  [/\bADT-?1\b/i, 'ADT-1', 'the form that reports the appointment of an auditor'],
  [/\bDIR-?3\b/i, 'DIR-3 KYC', 'a director’s confirmation of contact details'],
  [/\bDIN\b/, 'DIN', 'the number of a company director'],
  [/\bSRN\b/, 'SRN', 'the number of a request on the MCA portal'],
  [/\bLLP\b/, 'LLP', 'a limited liability partnership'],
  [
    /\bE?PF\b|provident/i,
    'Provident fund (EPF)',
    'the retirement savings of employees, with a share of the employer',
  ],
  [/\bECR\b/, 'ECR', 'the monthly return of provident fund contributions'],
  [/\bESIC?\b/, 'ESI', 'the state insurance of employees with lower pay'],
  [/\bSOP\b/, 'SOP', 'the firm’s standard way of doing a job'],
];

export const termsIn = (text: string) =>
  TERMS.filter(([term]) => term.test(text)).map(([, name, meaning]) => `**${name}**: ${meaning}`);
