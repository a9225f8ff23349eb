import { createMemoryReadCache, type MemoryReadCache, registerAccountCacheClearer } from '@/core/api/memoryReadCache';
import type { ChatMessage, ChatThread } from './chatRecords';
import { mergeChatMessages } from './mergeChatMessages';

const FRESH_MS = 5_000;
const MOST_THREADS = 32;

interface CachedThread {
  cache: MemoryReadCache<ChatThread>;
  /** What came while the thread is being read: the answer may be older. */
  arrived: ChatMessage[] | null;
}

const threads = new Map<string, CachedThread>(); // the last used one stands last

registerAccountCacheClearer(() => {
  for (const { cache } of threads.values()) cache.dispose();
  threads.clear();
});

export const threadCaches = {
  /** The thread while it is fresh, else as `read` answers it. */
  get(conversationId: string, read: () => Promise<ChatThread>, options: { force?: boolean } = {}): Promise<ChatThread> {
    const thread = use(conversationId);
    return thread.cache.get(async () => {
      const arrived: ChatMessage[] = [];
      thread.arrived = arrived;
      try {
        return withMessages(await read(), arrived);
      } finally {
        if (thread.arrived === arrived) thread.arrived = null;
      }
    }, options);
  },

  /** The last known thread, however old. */
  peek: (conversationId: string): ChatThread | null => threads.get(conversationId)?.cache.peek() ?? null,

  peekRide(rideId: string): ChatThread | null {
    const known = [...threads.values()].map(({ cache }) => cache.peek());
    return known.find((thread) => thread?.rideId === rideId) ?? null;
  },

  add(message: ChatMessage): void {
    const thread = threads.get(message.conversationId);
    thread?.arrived?.push(message);
    thread?.cache.update((known) => withMessages(known, [message]));
  },

  clear(conversationId: string): void {
    threads.get(conversationId)?.cache.clear();
  },
};

function use(conversationId: string): CachedThread {
  const thread = threads.get(conversationId) ?? { cache: createMemoryReadCache<ChatThread>(FRESH_MS), arrived: null };
  threads.delete(conversationId);
  threads.set(conversationId, thread);
  for (const [oldest, { cache }] of threads) {
    if (threads.size <= MOST_THREADS) break;
    cache.dispose();
    threads.delete(oldest);
  }
  return thread;
}

function withMessages(thread: ChatThread, messages: ChatMessage[]): ChatThread {
  const missing = messages.filter(({ id }) => thread.messages.every((known) => known.id !== id));
  return missing.length === 0 ? thread : { ...thread, messages: mergeChatMessages(thread.messages, missing) };
}
