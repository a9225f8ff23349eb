import { plainWords } from '@/core/text/plainWords';

export interface SelectOption {
  /** What is reported when the option is chosen. Shown if there is no label. */
  value: string;
  label?: string;
  /** A second line under the option, searched too. */
  description?: string;
  /** Further names that the search knows; never shown. */
  aliases?: string[];
}

export const normalizeOptionSearch = plainWords;

/** Whether the texts contain every word of the query, or one of them contains the whole query without its spaces. */
export function matchesOptionSearch(query: string, texts: string[]): boolean {
  const wanted = plainWords(query);
  if (!wanted) return true;
  const normalized = texts.map(plainWords);
  const all = normalized.join(' ');
  if (wanted.split(' ').every((word) => all.includes(word))) return true;
  const unspaced = wanted.replaceAll(' ', '');
  return normalized.some((text) => text.replaceAll(' ', '').includes(unspaced));
}
