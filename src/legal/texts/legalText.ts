export interface LegalSection {
  readonly heading: string;
  /** Paragraphs are separated by an empty line. A paragraph may begin with "• ". */
  readonly body: string;
}

/** The text of one document at one revision. */
export interface LegalText {
  readonly title: string;
  readonly sections: readonly LegalSection[];
}
