import type { LegalSection, LegalText } from './legalText';

/** Builds an archived text from a newer one. An unchanged section is given by its heading, a changed one in full. */
export function olderRevision(newer: LegalText, sections: readonly (string | LegalSection)[]): LegalText {
  return {
    title: newer.title,
    sections: sections.map((section) => {
      if (typeof section !== 'string') return section;
      const unchanged = newer.sections.find(({ heading }) => heading === section);
      if (!unchanged) throw new Error(`No section "${section}" in the newer revision.`);
      return unchanged;
    }),
  };
}
