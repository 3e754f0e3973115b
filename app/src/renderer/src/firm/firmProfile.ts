import type { FirmRecord } from '@morvela/contract/firm';

/** The firm as the settings screen edits it. */
export type FirmProfile = {
  id: string;
  name: string;
  pan: string;
  gstin: string;
  icaiRegistration: string;
  /** Address lines, separated by line feeds. */
  officeAddress: string;
  city: string;
  state: string;
  pinCode: string;
  contactEmail: string;
  contactPhone: string;
  ownerName: string;
  onboardingStatus: string;
  isActive: boolean;
  createdAt: string;
  lastActive: string;
  icaiMembershipNo: string;
  ownerFullName: string;
  individualPan: string;
  aadhaarNumber: string;
  legalConstitution: string;
  yearEstablished: number | null;
  documents: {
    partnershipDeedUrl: string;
    certificateOfPracticeUrl: string;
    businessRegistrationUrl: string;
    addressProofUrl: string;
  };
};

/** Where a fact has several names, the first that is there counts, even with an empty text. */
export const firmProfile = (firm: FirmRecord): FirmProfile => ({
  id: firm.id,
  name: firm.name ?? firm.firmNameIcai ?? firm.firmName ?? '',
  pan: firm.firmPan ?? firm.pan ?? '',
  gstin: firm.gstin ?? '',
  icaiRegistration: firm.icaiFirmRegNo ?? firm.icaiRegistration ?? '',
  officeAddress: firm.officeAddress ?? '',
  city: firm.city ?? '',
  state: firm.state ?? '',
  pinCode: firm.pinCode ?? '',
  contactEmail: firm.emailId ?? firm.adminEmail ?? firm.contactEmail ?? firm.email ?? '',
  contactPhone: firm.mobileNumber ?? firm.adminPhone ?? '',
  ownerName: firm.ownerName ?? '',
  onboardingStatus: firm.onboardingStatus ?? '',
  isActive: firm.isActive ?? true,
  createdAt: firm.createdAt ?? '',
  lastActive: firm.lastActive ?? '',
  icaiMembershipNo: firm.icaiMembershipNo ?? '',
  ownerFullName: firm.ownerFullName ?? firm.ownerName ?? '',
  individualPan: firm.individualPan ?? '',
  aadhaarNumber: firm.aadhaarNumber ?? '',
  legalConstitution: firm.legalConstitution ?? '',
  yearEstablished: firm.yearEstablished ?? null,
  documents: {
    partnershipDeedUrl: firm.partnershipDeedUrl ?? '',
    certificateOfPracticeUrl: firm.certificateOfPracticeUrl ?? '',
    businessRegistrationUrl: firm.businessRegistrationUrl ?? '',
    addressProofUrl: firm.addressProofUrl ?? '',
  },
});
