/*
 * Finds the text of a legal document by key and revision and joins it with the document's
 * audience. The result is kept in a map for the life of the module, so callers that ask again get
 * the identical object. An unknown revision gives undefined, whereas a missing current revision is
 * treated as a broken setup and throws.
 */
import type { UserRole } from '@/core/config/appVariant';
import { CURRENT_LEGAL_REVISIONS, type LegalDocumentKey } from '@/core/config/legalRevisions';
import type { LegalText } from './texts/legalText';
import { LEGAL_TEXTS } from './texts/legalTexts';

export interface LegalDocument extends LegalText {
  readonly key: LegalDocumentKey;
  /**
   * Derived from the app's roles, so the role "driver" appears here as "DRIVER".
   */
  readonly audience: Uppercase<UserRole>;
  readonly revision: string;
}

/** The day on which the current revisions were published. */
export const LEGAL_PUBLICATION_DATE = { iso: '2026-11-02', display: '02/11/2026' } as const;

/**
 * The `Record` type makes the compiler demand an entry for each document key. Raising a current
 * revision also needs a text under that revision in `LEGAL_TEXTS`, or `currentLegalDocument`
 * throws.
 */
const DOCUMENTS: Record<LegalDocumentKey, { audience: LegalDocument['audience']; current: string }> = {
  RIDER_PRIVACY: { audience: 'RIDER', current: CURRENT_LEGAL_REVISIONS.riderPrivacy },
  RIDER_TERMS: { audience: 'RIDER', current: CURRENT_LEGAL_REVISIONS.riderTerms },
  DRIVER_PRIVACY: { audience: 'DRIVER', current: CURRENT_LEGAL_REVISIONS.driverPrivacy },
  DRIVER_PARTNER_AGREEMENT: { audience: 'DRIVER', current: CURRENT_LEGAL_REVISIONS.driverAgreement },
};

/**
 * Filled on demand and never emptied. Its objects are handed out to all callers, so a change made
 * to one would show up everywhere.
 */
const built = new Map<string, LegalDocument>();

/** The document's text at a revision. Each call returns the same object. */
export function legalDocumentForRevision(key: LegalDocumentKey, revision: unknown): LegalDocument | undefined {
  const texts = LEGAL_TEXTS[key];
  // `revision` is unknown because it may come from outside. Only strings pass, so the number 8 is
  // refused even where "8" exists. `Object.hasOwn` leaves out inherited names such as
  // "constructor", which plain indexing would find and the code below would then call.
  if (typeof revision !== 'string' || !Object.hasOwn(texts, revision)) return undefined;

  // Revisions are numbered per document, so the key has to be part of the id: "RIDER_TERMS:8" and
  // "DRIVER_PRIVACY:8" are different entries.
  const id = `${key}:${revision}`;
  // The text function runs only when the map has no entry yet, so a revision nobody asks for is
  // not built. The spread copies the top level only; the sections remain the array that the
  // function returned.
  const document = built.get(id) ?? { key, audience: DOCUMENTS[key].audience, revision, ...texts[revision]() };
  // On a repeated call this stores the same object again, which changes nothing.
  built.set(id, document);
  return document;
}

export function currentLegalDocument(key: LegalDocumentKey): LegalDocument {
  // Goes through the same lookup as any other revision, so the current document and an explicit
  // request for its revision give one object.
  const document = legalDocumentForRevision(key, DOCUMENTS[key].current);
  // Callers can rely on a document being returned and need no check of their own. The message
  // names the key, which points to the entry to complete.
  if (!document) throw new Error(`The current text of ${key} is missing.`);
  return document;
}
