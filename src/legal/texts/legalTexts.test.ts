/*
 * Runs one set of checks on the legal texts in LEGAL_TEXTS, a test case per document and revision.
 * Each case loads its text through the map, counts the sections, then checks the form of every
 * heading and paragraph. It pins structure, not wording, so a text can be reworded without
 * touching the test while it stays inside the limits.
 */
import { expect, test } from '@jest/globals';
import { LEGAL_TEXTS } from './legalTexts';

// The rows are written by hand and not derived from LEGAL_TEXTS, so a new revision is checked only
// once it has a row here. The last number is the expected section count.
test.each([
  ['RIDER_PRIVACY', '7', 21],
  ['RIDER_PRIVACY', '8', 21],
  ['RIDER_TERMS', '6', 28],
  ['RIDER_TERMS', '7', 28],
  ['RIDER_TERMS', '8', 28],
  ['DRIVER_PRIVACY', '7', 20],
  ['DRIVER_PRIVACY', '8', 22],
  ['DRIVER_PARTNER_AGREEMENT', '6', 27],
  ['DRIVER_PARTNER_AGREEMENT', '7', 50],
] as const)('%s %s has %i sections of plain paragraphs, none of them twice', (key, revision, count) => {
  // For a revision built with olderRevision, a heading that the newer text lacks throws while the
  // text loads, so the case fails before any check below.
  const { sections } = LEGAL_TEXTS[key][revision]();
  expect(sections).toHaveLength(count);
  // Headings must be unique because olderRevision looks a section up by heading and takes the
  // first match; a second one with the same heading could not be reached.
  expect(new Set(sections.map(({ heading }) => heading)).size).toBe(count);
  // Catches a body pasted under two headings.
  expect(new Set(sections.map(({ body }) => body)).size).toBe(count);

  for (const { heading, body } of sections) {
    // One capital letter plus 3 to 69 more characters, so 4 to 70 in all, on one line and without
    // a full stop or colon.
    expect(heading).toMatch(/^\p{Lu}[^.:<>*#_\n]{3,69}$/u);
    // The limits apply to the whole body, with all its paragraphs and the line breaks between
    // them.
    expect(body.length).toBeGreaterThanOrEqual(163);
    expect(body.length).toBeLessThanOrEqual(1627);
    // Bodies are plain text: markup characters, square brackets and web addresses fail.
    expect(body).not.toMatch(/[<>*#_[\]]|https?:/);
    // Vietnamese letters can be stored as one character or as a base letter plus combining marks.
    // Only the composed form passes, which also keeps comparisons between strings dependable.
    expect(body.normalize('NFC')).toBe(body);
    // The dot does not match a line break, so a single break inside a paragraph fails. So do two
    // empty lines in a row or an empty line at the end, since the split then leaves a piece that
    // does not start with a capital letter or a bullet.
    for (const paragraph of body.split('\n\n')) expect(paragraph).toMatch(/^(• )?\p{Lu}.*[.:;]$/u);
  }

  // Counts sections that contain a bullet, not the bullets themselves.
  const lists = sections.filter(({ body }) => body.includes('• ')).length;
  expect(lists).toBe(key === 'DRIVER_PARTNER_AGREEMENT' && revision === '7' ? 2 : 0);
});
