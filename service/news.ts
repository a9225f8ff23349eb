// News that the operator publishes for everybody, and who has read what.
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import type { Account } from './base/accounts.ts';
import { now, timeText } from './base/clock.ts';
import { onePage, pageQuery } from './base/pages.ts';
import { refuse } from './base/refusal.ts';
import type { Resource } from './base/routes.ts';
import { keep } from './base/state.ts';
import { FIRST_NEWS } from './firstNews.ts';

interface Article {
  id: string;
  title: string;
  summary?: string;
  content: string;
  imageUrl?: string;
  startsAt?: string;
  createdAt: string;
}

const DAY_MS = 86_400_000;

/**
 * New articles must be added at the end, because the list is turned round for reading. An account
 * has no entry in `reads` until it reads its first article.
 */
const state = keep('news', () => ({
  articles: [] as Article[], // latest last
  reads: new Map<string, Map<string, string>>(), // by account, then by article: when it was read
}));

const published = z.strictObject({
  title: z.string(),
  summary: z.string().optional(),
  content: z.string(),
  imageUrl: z.string().optional(),
  times: z.number().int().positive().default(1),
});

export const news: Resource = {
  seed() {
    // Article 0 is dated one day ago, article 1 four days, article 2 seven days. Each one is older
    // than the one before, so `unshift` puts it in front and the latest stays last.
    for (const [index, article] of FIRST_NEWS.entries()) {
      const time = timeText(now() - (1 + index * 3) * DAY_MS);
      state.articles.unshift({ id: randomUUID(), ...article, startsAt: time, createdAt: time });
    }
  },

  routes({ signedIn, local }) {
    signedIn.get('/platform/news', { query: pageQuery }, ({ account, query }) =>
      onePage(
        state.articles.toReversed().map((article) => articleFor(account, article)),
        query,
      ),
    );
    signedIn.get('/platform/news/unread-count', {}, ({ account }) => ({
      count: state.articles.filter(({ id }) => !readsOf(account).has(id)).length,
    }));
    signedIn.get('/platform/news/:id', {}, ({ account, params }) => articleFor(account, articleAt(params.id)));

    signedIn.post('/platform/news/:id/read', {}, ({ account, params }) => ({
      readAt: read(account, articleAt(params.id)),
    }));
    signedIn.post('/platform/news/read-all', {}, ({ account }) => {
      // `read` keeps the time of articles that were read before, so only the unread ones get a new
      // mark.
      for (const article of state.articles) read(account, article);
      return { ok: true };
    });

    // `times` is taken out of the body so that it does not end up in the article. Each copy gets
    // an id of its own and is therefore read and counted separately.
    local.post('/__local/news', { body: published }, ({ body: { times, ...article } }) =>
      Array.from({ length: times }, () => {
        const made: Article = { id: randomUUID(), ...article, startsAt: timeText(), createdAt: timeText() };
        state.articles.push(made);
        return made;
      }),
    );
  },
};

const articleAt = (id: string) =>
  state.articles.find((article) => article.id === id) ?? refuse(404, 'Không tìm thấy tin này.');

/**
 * Adds the reader's own mark to a copy. The stored article is shared by all accounts and must not
 * carry a `readAt`.
 */
const articleFor = (account: Account, article: Article) => ({
  ...article,
  readAt: readsOf(account).get(article.id) ?? null,
});

/** Marks an article as read. Returns when that happened for the first time. */
function read(account: Account, { id }: Article): string {
  const reads = readsOf(account);
  const readAt = reads.get(id) ?? timeText();
  // For an account's first article `readsOf` returns a map that is not stored yet, so it has to be
  // put into the state here. For later ones this stores the same map again.
  state.reads.set(account.id, reads.set(id, readAt));
  return readAt;
}

/**
 * The empty map is only a stand-by for reading; whoever adds to it must store it, as `read` does.
 */
const readsOf = (account: Account) => state.reads.get(account.id) ?? new Map<string, string>();
