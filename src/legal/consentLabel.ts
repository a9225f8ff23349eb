/** The legal words of a label and the page that they open. */
export interface ConsentLink {
  label: string;
  url: string;
}

/** One box to tick. */
export interface ConsentConfirmation {
  label: string;
  checked: boolean;
  onToggle: () => void;
}

interface ConsentLabelPiece {
  text: string;
  /** Only on the words that a link stands for. */
  url?: string;
}

// At one place in a label the first that fits counts: the longer name stands before the shorter one.
const LEGAL_WORDS = /(Điều khoản sử dụng|Điều khoản|Chính sách quyền riêng tư|Thỏa thuận đối tác tài xế)/iu;

/** Cuts a label at the names of legal documents; a name becomes a link when `links` has exactly that name. */
export function splitConsentLabel(label: string, links: readonly ConsentLink[]): ConsentLabelPiece[] {
  return label
    .split(LEGAL_WORDS)
    .filter((text) => text !== '')
    .map((text) => {
      const link = links.find((candidate) => lowerCase(candidate.label) === lowerCase(text));
      return link ? { text, url: link.url } : { text };
    });
}

const lowerCase = (text: string) => text.toLocaleLowerCase('vi');
