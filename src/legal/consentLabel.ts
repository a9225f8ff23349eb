/** A document name and the page that it opens. */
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
  /** Set if this piece is a link. */
  url?: string;
}

// The longer name comes first, because the first alternative that matches is taken.
const LEGAL_WORDS = /(Điều khoản sử dụng|Điều khoản|Chính sách quyền riêng tư|Thỏa thuận đối tác tài xế)/iu;

/** Cuts a label at the names of legal documents. A name becomes a link if `links` has one of that name. */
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
