import type { EnrichmentErrorCode, TaxPortal } from '@morvela/contract/clients';
import { z } from 'zod';

export type PortalLogin = {
  portalType: TaxPortal;
  pan: string | null;
  username: string;
  password: string;
};

const text = (most: number) => z.string().trim().min(1).max(most).optional();
const day = z.iso.date().optional();

/** What a portal tells of a taxpayer: the details that our records know too, and all others under its own captions. */
export const portalProfile = z.object({
  details: z.object({
    name: text(200),
    type: z.enum(['INDIVIDUAL', 'COMPANY']).optional(),
    pan: text(10),
    gstin: text(15),
    gstRegistrationDate: day,
    dateOfBirthOrIncorporation: day,
    natureOfBusiness: text(300),
    authorizedSignatory: text(200),
    cinOrLlpNumber: text(30),
    linkedMobile: text(20),
    address: text(500),
    plotFlatNo: text(200),
    building: text(200),
    street: text(200),
    area: text(200),
    district: text(200),
    city: text(100),
    state: text(100),
    pinCode: text(6),
    bankName: text(150),
    bankBranch: text(150),
  }),
  values: z.record(z.string().max(100), z.string().max(2000)),
});
export type PortalProfile = z.infer<typeof portalProfile>;

const webAddress = z
  .url({ protocol: /^https?$/ })
  .max(2000)
  .optional();

export const portalNotice = z.object({
  /** The portal's own, by which the same notice is known again. */
  noticeRef: z.string().trim().min(1).max(200),
  noticeType: text(200),
  subject: text(1000),
  authority: text(300),
  assessmentYear: text(20),
  financialYear: text(20),
  proceedingName: text(300),
  issuedOn: day,
  responseDueOn: day,
  portalStatus: text(100),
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
