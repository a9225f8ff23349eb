/** The revisions to which users consent today. If one is raised, all users are asked again. */
export const CURRENT_LEGAL_REVISIONS = {
  riderPrivacy: '8',
  riderTerms: '8',
  driverPrivacy: '8',
  driverAgreement: '7',
} as const;

export const RIDER_REGISTRATION_CONSENT_VERSION = CURRENT_LEGAL_REVISIONS.riderPrivacy;
export const RIDER_TERMS_VERSION = CURRENT_LEGAL_REVISIONS.riderTerms;
export const DRIVER_PRIVACY_POLICY_VERSION = CURRENT_LEGAL_REVISIONS.driverPrivacy;
export const DRIVER_PARTNER_AGREEMENT_VERSION = CURRENT_LEGAL_REVISIONS.driverAgreement;

/** Every revision that was ever in force, oldest first. */
const KNOWN_REVISIONS = {
  RIDER_PRIVACY: ['7', CURRENT_LEGAL_REVISIONS.riderPrivacy],
  RIDER_TERMS: ['6', '7', CURRENT_LEGAL_REVISIONS.riderTerms],
  DRIVER_PRIVACY: ['7', CURRENT_LEGAL_REVISIONS.driverPrivacy],
  DRIVER_PARTNER_AGREEMENT: ['6', CURRENT_LEGAL_REVISIONS.driverAgreement],
} as const;

export type LegalDocumentKey = keyof typeof KNOWN_REVISIONS;

/** Revisions are texts and compared as such: "08" and the number 8 are unknown. */
export function isSupportedLegalRevision(key: LegalDocumentKey, revision: unknown): boolean {
  return (KNOWN_REVISIONS[key] as readonly unknown[]).includes(revision);
}
