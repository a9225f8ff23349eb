import { createMemoryReadCache, type MemoryReadCache, registerAccountCacheClearer } from '@/core/api/memoryReadCache';
import type { ChatMessage, ChatThread } from './chatRecords';
import { type ContactBlockUpdate, isAboutSameParties, newerContactBlock } from './contactBlock';
import { withMessage } from './mergeChatMessages';

const FRESH_MS = 5_000;
const MOST_THREADS = 32;

type Change = (thread: ChatThread) => ChatThread;

interface CachedThread {
  cache: MemoryReadCache<ChatThread>;
  /** The last copy, however old: to be shown while the thread is read anew. */
  copy: ChatThread | null;
  /** What was heard of while the thread is being read: the answer may be older. */
  heard: Change[] | null;
}

const followers = new Set<(message: ChatMessage) => void>();
const threads = new Map<string, CachedThread>(); // the last used one stands last

registerAccountCacheClearer(() => {
  for (const { cache } of threads.values()) cache.dispose();
  threads.clear();
});

export const threadCaches = {
  /** The thread while it is fresh, else as `ask` answers it. With `force` it is read anew whoever else reads it. */
  get(conversationId: string, ask: () => Promise<ChatThread>, force = false): Promise<ChatThread> {
    const thread = use(conversationId);
    if (force) thread.cache.clear();
    return thread.cache.get(async () => {
      const heard: Change[] = [];
      thread.heard = heard;
      const read = await ask();
      const answer = heard.reduce((known, change) => change(known), read);
      if (thread.heard === heard) Object.assign(thread, { copy: answer, heard: null });
      return answer;
    });
  },

  copy: (conversationId: string): ChatThread | null => threads.get(conversationId)?.copy ?? null,

  copyOfRide: (rideId: string): ChatThread | null =>
    [...threads.values()].find(({ copy }) => copy?.rideId === rideId)?.copy ?? null,

  add(message: ChatMessage): void {
    hear(message.conversationId, (thread) => withMessage(thread, message));
    for (const tell of [...followers]) tell(message);
  },

  /** A block that was set or lifted. The rest of the thread may have changed with it. */
  setContactBlock(conversationId: string, block: ContactBlockUpdate): void {
    hear(conversationId, (thread) => withContactBlock(thread, block));
    threadCaches.clear(conversationId);
  },

  /** Nothing can be sent any more. */
  end(conversationId: string): void {
    hear(conversationId, (thread) => ({ ...thread, canSend: false }));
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

const newThread = (): CachedThread => ({ cache: createMemoryReadCache(FRESH_MS), copy: null, heard: null });

function hear(conversationId: string, apply: Change): void {
  const thread = threads.get(conversationId);
  if (!thread) return;
  thread.heard?.push(apply);
  thread.copy &&= apply(thread.copy);
  thread.cache.update(apply);
}

function withContactBlock(thread: ChatThread, block: ContactBlockUpdate): ChatThread {
  const known = thread.contactBlock;
  if (known && !isAboutSameParties(known, block)) return thread;
  return { ...thread, contactBlock: known ? newerContactBlock(known, block) : block };
}
