import type { UserRole } from '@/core/config/appVariant';
import { CURRENT_LEGAL_REVISIONS, type LegalDocumentKey } from '@/core/config/legalRevisions';
import { driverAgreement6 } from './texts/driverAgreement6';
import { driverAgreement7 } from './texts/driverAgreement7';
import { driverPrivacy7 } from './texts/driverPrivacy7';
import { driverPrivacy8 } from './texts/driverPrivacy8';
import type { LegalText } from './texts/legalText';
import { riderPrivacy7 } from './texts/riderPrivacy7';
import { riderPrivacy8 } from './texts/riderPrivacy8';
import { riderTerms6 } from './texts/riderTerms6';
import { riderTerms7 } from './texts/riderTerms7';
import { riderTerms8 } from './texts/riderTerms8';

export interface LegalDocument extends LegalText {
  readonly key: LegalDocumentKey;
  readonly audience: Uppercase<UserRole>;
  readonly revision: string;
}

/** The day on which the current revisions were published. */
export const LEGAL_PUBLICATION_DATE = { iso: '2026-11-02', display: '02/11/2026' } as const;

// The texts are read inside functions only, so that a phone loads a file of them when it is first asked for.
const DOCUMENTS: Record<
  LegalDocumentKey,
  { audience: LegalDocument['audience']; current: string; texts: Record<string, () => LegalText> }
> = {
  RIDER_PRIVACY: {
    audience: 'RIDER',
    current: CURRENT_LEGAL_REVISIONS.riderPrivacy,
    texts: { 7: () => riderPrivacy7, 8: () => riderPrivacy8 },
  },
  RIDER_TERMS: {
    audience: 'RIDER',
    current: CURRENT_LEGAL_REVISIONS.riderTerms,
    texts: { 6: () => riderTerms6, 7: () => riderTerms7, 8: () => riderTerms8 },
  },
  DRIVER_PRIVACY: {
    audience: 'DRIVER',
    current: CURRENT_LEGAL_REVISIONS.driverPrivacy,
    texts: { 7: () => driverPrivacy7, 8: () => driverPrivacy8 },
  },
  DRIVER_PARTNER_AGREEMENT: {
    audience: 'DRIVER',
    current: CURRENT_LEGAL_REVISIONS.driverAgreement,
    texts: { 6: () => driverAgreement6, 7: () => driverAgreement7 },
  },
};

const built = new Map<string, LegalDocument>();

/** The document as it read at a revision; the same object at each call. */
export function legalDocumentForRevision(key: LegalDocumentKey, revision: unknown): LegalDocument | undefined {
  const { audience, texts } = DOCUMENTS[key];
  if (typeof revision !== 'string' || !Object.hasOwn(texts, revision)) return undefined;

  const id = `${key}:${revision}`;
  const document = built.get(id) ?? { key, audience, revision, ...texts[revision]() };
  built.set(id, document);
  return document;
}

export function currentLegalDocument(key: LegalDocumentKey): LegalDocument {
  const document = legalDocumentForRevision(key, DOCUMENTS[key].current);
  if (!document) throw new Error(`The current text of ${key} is missing.`);
  return document;
}
