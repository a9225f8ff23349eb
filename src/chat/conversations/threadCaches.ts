import { createMemoryReadCache, type MemoryReadCache, registerAccountCacheClearer } from '@/core/api/memoryReadCache';
import type { ChatMessage, ChatThread } from './chatRecords';
import { mergeChatMessages } from './mergeChatMessages';

const FRESH_MS = 5_000;
const MOST_THREADS = 32;

interface CachedThread {
  cache: MemoryReadCache<ChatThread>;
  /** The last copy, however old: to be shown while the thread is read anew. */
  copy: ChatThread | null;
  /** What came while the thread is being read: the answer may be older. */
  arrived: ChatMessage[] | null;
}

const followers = new Set<(message: ChatMessage) => void>();
const threads = new Map<string, CachedThread>(); // the last used one stands last

registerAccountCacheClearer(() => {
  for (const { cache } of threads.values()) cache.dispose();
  threads.clear();
});

export const threadCaches = {
  /** The thread while it is fresh, else as `read` answers it. With `force` it is read anew whoever else reads it. */
  get(conversationId: string, read: () => Promise<ChatThread>, force = false): Promise<ChatThread> {
    const thread = use(conversationId);
    if (force) thread.cache.clear();
    return thread.cache.get(async () => {
      const arrived: ChatMessage[] = [];
      thread.arrived = arrived;
      const answer = withMessages(await read(), arrived);
      if (thread.arrived === arrived) Object.assign(thread, { copy: answer, arrived: null });
      return answer;
    });
  },

  copy: (conversationId: string): ChatThread | null => threads.get(conversationId)?.copy ?? null,

  copyOfRide: (rideId: string): ChatThread | null =>
    [...threads.values()].find(({ copy }) => copy?.rideId === rideId)?.copy ?? null,

  add(message: ChatMessage): void {
    const thread = threads.get(message.conversationId);
    if (thread) {
      thread.arrived?.push(message);
      thread.copy &&= withMessages(thread.copy, [message]);
      thread.cache.update((known) => withMessages(known, [message]));
    }
    for (const tell of [...followers]) tell(message);
  },

  follow(tell: (message: ChatMessage) => void): () => void {
    followers.add(tell);
    return () => {
      followers.delete(tell);
    };
  },

  clear(conversationId: string): void {
    threads.get(conversationId)?.cache.clear();
  },
};

function use(conversationId: string): CachedThread {
  const thread = threads.get(conversationId) ?? newThread();
  threads.delete(conversationId);
  threads.set(conversationId, thread);
  for (const [oldest, { cache }] of threads) {
    if (threads.size <= MOST_THREADS) break;
    cache.dispose();
    threads.delete(oldest);
  }
  return thread;
}

const newThread = (): CachedThread => ({ cache: createMemoryReadCache(FRESH_MS), copy: null, arrived: null });

function withMessages(thread: ChatThread, messages: ChatMessage[]): ChatThread {
  const missing = messages.filter(({ id }) => thread.messages.every((known) => known.id !== id));
  return missing.length === 0 ? thread : { ...thread, messages: mergeChatMessages(thread.messages, missing) };
}
