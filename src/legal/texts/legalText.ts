export interface LegalSection {
  readonly heading: string;
  /** Paragraphs stand apart by an empty line; a paragraph may begin with "• ". */
  readonly body: string;
}

/** One document as it reads at one revision. */
export interface LegalText {
  readonly title: string;
  readonly sections: readonly LegalSection[];
}
