import type { NewsArticle } from './newsService';

/** The text below the title of a card. Null if it would only repeat the title. */
export function newsSummary({ title, summary }: NewsArticle): string | null {
  const plain = (text: string) => text.trim().replace(/\s+/g, ' ').toLocaleLowerCase('vi');
  const text = summary?.trim();
  return text && plain(text) !== plain(title) ? text : null;
}
