// The legal documents as the service knows them: their texts, and what an account agreed to.
import { CURRENT_LEGAL_REVISIONS, type LegalDocumentKey } from '../src/core/config/legalRevisions.ts';
import { LEGAL_TEXTS } from '../src/legal/texts/legalTexts.ts';
import type { Account } from './base/accounts.ts';

const CURRENT: Record<LegalDocumentKey, string> = {
  RIDER_PRIVACY: CURRENT_LEGAL_REVISIONS.riderPrivacy,
  RIDER_TERMS: CURRENT_LEGAL_REVISIONS.riderTerms,
  DRIVER_PRIVACY: CURRENT_LEGAL_REVISIONS.driverPrivacy,
  DRIVER_PARTNER_AGREEMENT: CURRENT_LEGAL_REVISIONS.driverAgreement,
};

/** `revision` must exist. */
export const legalDocument = (document: LegalDocumentKey, revision: string) => ({
  ...LEGAL_TEXTS[document][revision](),
  current: revision === CURRENT[document],
});

export const legalAcceptances = (account: Account) =>
  account.acceptances.map(({ document, revision, acceptedAt }) => ({
    ...legalDocument(document, revision),
    acceptedAt,
  }));
