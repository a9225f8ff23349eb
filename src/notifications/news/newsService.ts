import { fieldsOf, requireRecord, requireRows, textIn } from '@/core/api/answerFields';
import { apiClient } from '@/core/api/apiClient';
import { pathId } from '@/core/api/pathId';
import type { ListPage } from '@/core/screen/listPages';

/** News of the operator, for everybody who uses the app. */
export interface NewsArticle {
  id: string;
  title: string;
  summary: string | null;
  content: string;
  /** Path or address of a picture. */
  imageUrl: string | null;
  publishedAt: string;
  /** Null if it was unread when the server sent it. */
  readAt: string | null;
}

declare module '@/core/screen/routes' {
  interface RouteRecords {
    newsArticle: NewsArticle;
  }
}

const PAGE_SIZE = 20;

export async function getNewsPage(cursor?: string, signal?: AbortSignal): Promise<ListPage<NewsArticle>> {
  const params = { take: PAGE_SIZE, ...(cursor && { cursor }) };
  const { items, nextCursor } = fieldsOf((await apiClient.get<unknown>('/platform/news', { params, signal })).data);
  return { items: requireRows(items, readArticle), nextCursor: textIn(nextCursor) };
}

export async function getNewsArticle(id: string, signal: AbortSignal): Promise<NewsArticle> {
  return requireRecord((await apiClient.get<unknown>(`/platform/news/${pathId(id)}`, { signal })).data, readArticle);
}

export async function getNewsUnreadCount(): Promise<number> {
  const { count } = fieldsOf((await apiClient.get<unknown>('/platform/news/unread-count')).data);
  if (!Number.isInteger(count)) throw new Error('The answer holds no count.');
  return Math.max(0, count as number);
}

export async function markNewsRead(id: string): Promise<void> {
  await apiClient.post(`/platform/news/${pathId(id)}/read`);
}

export async function markAllNewsRead(signal?: AbortSignal): Promise<void> {
  await apiClient.post('/platform/news/read-all', undefined, { signal });
}

/** Null without an id, because the article could not be opened. Any other invalid field is left empty. */
function readArticle(value: unknown): NewsArticle | null {
  const { id, title, summary, content, imageUrl, startsAt, createdAt, readAt } = fieldsOf(value);
  if (!textIn(id)) return null;
  return {
    id: id as string,
    title: textIn(title) ?? '',
    summary: textIn(summary),
    content: textIn(content) ?? '',
    imageUrl: textIn(imageUrl),
    publishedAt: textIn(startsAt) ?? textIn(createdAt) ?? '',
    readAt: textIn(readAt),
  };
}
