export interface SelectOption {
  /** What a choice reports; shown when there is no label. */
  value: string;
  label?: string;
  /** A second line under the option, searched too. */
  description?: string;
  /** Further names that the search knows; never shown. */
  aliases?: string[];
}

/** A text without diacritics, letter case and punctuation: "TP. Hồ Chí Minh" becomes "tp ho chi minh". */
export function normalizeOptionSearch(text: string): string {
  return text
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[đĐ]/g, 'd')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, ' ')
    .trim();
}

/** Whether each word of the query stands somewhere in the texts, or the query as a whole in one of them. */
export function matchesOptionSearch(query: string, texts: string[]): boolean {
  const wanted = normalizeOptionSearch(query);
  if (!wanted) return true;
  const normalized = texts.map(normalizeOptionSearch);
  const all = normalized.join(' ');
  if (wanted.split(' ').every((word) => all.includes(word))) return true;
  const unspaced = wanted.replaceAll(' ', '');
  return normalized.some((text) => text.replaceAll(' ', '').includes(unspaced));
}
