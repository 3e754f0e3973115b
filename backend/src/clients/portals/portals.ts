import type { EnrichmentErrorCode, TaxPortal } from '@morvela/contract/clients';
import { day, exactText, text } from '@morvela/contract/texts';
import { z } from 'zod';

export type PortalLogin = {
  portalType: TaxPortal;
  pan: string | null;
  username: string;
  password: string;
};

const told = (most: number) => text(most).min(1).optional();
const toldDay = day().optional();

/** What a portal tells of a taxpayer: the details that our records know too, and all others under its own captions. */
export const portalProfile = z.object({
  details: z.object({
    /** Without what no name of a client may hold. */
    name: text(200)
      .overwrite(name => name.replaceAll(/[<>]/g, ''))
      .min(1)
      .optional(),
    type: z.enum(['INDIVIDUAL', 'COMPANY']).optional(),
    pan: told(10),
    gstin: told(15),
    gstRegistrationDate: toldDay,
    dateOfBirthOrIncorporation: toldDay,
    natureOfBusiness: told(300),
    authorizedSignatory: told(200),
    cinOrLlpNumber: told(30),
    linkedMobile: told(20),
    address: told(500),
    plotFlatNo: told(200),
    building: told(200),
    street: told(200),
    area: told(200),
    district: told(200),
    city: told(100),
    state: told(100),
    pinCode: told(6),
    bankName: told(150),
    bankBranch: told(150),
  }),
  values: z.record(exactText(100), exactText(2000)),
});
export type PortalProfile = z.infer<typeof portalProfile>;

const webAddress = text(2000)
  .check(z.url({ protocol: /^https?$/ }))
  .optional();

export const portalNotice = z.object({
  /** The portal's own, by which the same notice is known again. */
  noticeRef: text(200).min(1),
  noticeType: told(200),
  subject: told(1000),
  authority: told(300),
  assessmentYear: told(20),
  financialYear: told(20),
  proceedingName: told(300),
  issuedOn: toldDay,
  responseDueOn: toldDay,
  portalStatus: told(100),
  pdfUrl: webAddress,
  documentUrl: webAddress,
  originalSourceLink: webAddress,
});
export type PortalNotice = z.infer<typeof portalNotice>;

export type Portals = {
  readProfile: (login: PortalLogin, signal: AbortSignal) => Promise<PortalProfile>;
  readNotices: (login: PortalLogin, signal: AbortSignal) => Promise<PortalNotice[]>;
};

/** A portal that told nothing, with a reason that people can act on. */
export class PortalFailure extends Error {
  readonly code: EnrichmentErrorCode | 'NOT_CONNECTED';

  constructor(code: PortalFailure['code'], message: string) {
    super(message);
    this.code = code;
  }
}
