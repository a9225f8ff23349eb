/*
 * Checks that the lookup of legal texts agrees with the list of supported revisions, and that
 * repeated lookups share one object. Both the accepted and the refused revisions are tried, for
 * all four document keys named here.
 */
import { expect, test } from '@jest/globals';
import { isSupportedLegalRevision } from '@/core/config/legalRevisions';
import { currentLegalDocument, legalDocumentForRevision } from './legalDocuments';

// The expected result is taken from `isSupportedLegalRevision`, not written out per document.
// Adding a text without supporting its revision, or the reverse, fails here for the revisions
// tried.
test('a document has a text for each supported revision, and for no other', () => {
  for (const key of ['RIDER_PRIVACY', 'RIDER_TERMS', 'DRIVER_PRIVACY', 'DRIVER_PARTNER_AGREEMENT'] as const) {
    // Besides plain revisions, the list has near misses: an empty string, "08" with a leading
    // zero, " 8" with a space and the number 8. "constructor" is a name that ordinary objects
    // inherit, so a lookup that did not ask for own properties would find something under it.
    for (const revision of ['5', '6', '7', '8', '9', '', '08', ' 8', 8, null, 'constructor']) {
      const document = legalDocumentForRevision(key, revision);
      expect(Boolean(document)).toBe(isSupportedLegalRevision(key, revision));
      // Archived texts have to carry the same title as the current one. Sections are not compared,
      // since they may differ between revisions.
      if (document) expect(document).toMatchObject({ key, revision, title: currentLegalDocument(key).title });
    }
  }
});

test('each revision is one object of its own, and an archived one has the same audience', () => {
  const current = currentLegalDocument('DRIVER_PRIVACY');
  const archived = legalDocumentForRevision('DRIVER_PRIVACY', '7');
  // `toBe` compares identity, so an equal copy would fail. This line also ties the test to "8" as
  // the current revision of this document and has to move along when that changes.
  expect(legalDocumentForRevision('DRIVER_PRIVACY', '8')).toBe(current);
  expect(archived).not.toBe(current);
  expect(archived?.audience).toBe('DRIVER');
});
