import type { LegalDocumentKey } from '@/core/config/legalRevisions';
import { driverAgreement6 } from './driverAgreement6.ts';
import { driverAgreement7 } from './driverAgreement7.ts';
import { driverPrivacy7 } from './driverPrivacy7.ts';
import { driverPrivacy8 } from './driverPrivacy8.ts';
import type { LegalText } from './legalText';
import { riderPrivacy7 } from './riderPrivacy7.ts';
import { riderPrivacy8 } from './riderPrivacy8.ts';
import { riderTerms6 } from './riderTerms6.ts';
import { riderTerms7 } from './riderTerms7.ts';
import { riderTerms8 } from './riderTerms8.ts';

/**
 * Every text that was ever in force, by document and revision. The imports are used inside functions only, so that a
 * phone loads a text when it is first needed.
 */
export const LEGAL_TEXTS: Record<LegalDocumentKey, Record<string, () => LegalText>> = {
  RIDER_PRIVACY: { 7: () => riderPrivacy7, 8: () => riderPrivacy8 },
  RIDER_TERMS: { 6: () => riderTerms6, 7: () => riderTerms7, 8: () => riderTerms8 },
  DRIVER_PRIVACY: { 7: () => driverPrivacy7, 8: () => driverPrivacy8 },
  DRIVER_PARTNER_AGREEMENT: { 6: () => driverAgreement6, 7: () => driverAgreement7 },
};
