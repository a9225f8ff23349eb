import type { LegalSection, LegalText } from './legalText';

/** An archived text told by its differences: a section that reads like the newer one is named by its heading alone. */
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
