import type { NewsArticle } from './newsService';

/** What a card says below the title; null when that would only repeat it. */
export function newsSummary({ title, summary }: NewsArticle): string | null {
  const plain = (text: string) => text.trim().replace(/\s+/g, ' ').toLocaleLowerCase('vi');
  const text = summary?.trim();
  return text && plain(text) !== plain(title) ? text : null;
}
