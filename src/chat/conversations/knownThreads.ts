import { registerAccountCacheClearer } from '@/core/api/memoryReadCache';
import type { ChatMessage, ChatThread } from './chatRecords';
import { type ContactBlockUpdate, isAboutSameParties, newerContactBlock } from './contactBlock';
import { withMessage } from './mergeChatMessages';

const MOST_THREADS = 32;

type Change = (thread: ChatThread) => ChatThread;

interface KnownThread {
  /** The last answer, with all changes since. */
  copy: ChatThread | null;
  /** Changes that came while the thread is being read. They are applied to the answer, which may be older. */
  changesDuringRead: Change[] | null;
}

const followers = new Set<(message: ChatMessage) => void>();
const threads = new Map<string, KnownThread>(); // The most recently used one is last.

registerAccountCacheClearer(() => threads.clear());

/** Copies of threads, to be shown while the threads are read again. */
export const knownThreads = {
  /** Reads the thread with `ask`, and applies the changes that came in the meantime. */
  async read(conversationId: string, ask: () => Promise<ChatThread>): Promise<ChatThread> {
    const thread = markAsUsed(conversationId);
    const changes: Change[] = [];
    thread.changesDuringRead = changes;
    const read = await ask();
    const answer = changes.reduce((known, change) => change(known), read);
    if (thread.changesDuringRead === changes) Object.assign(thread, { copy: answer, changesDuringRead: null });
    return answer;
  },

  copy: (conversationId: string): ChatThread | null => threads.get(conversationId)?.copy ?? null,

  copyOfRide: (rideId: string): ChatThread | null =>
    [...threads.values()].find(({ copy }) => copy?.rideId === rideId)?.copy ?? null,

  add(message: ChatMessage): void {
    applyToCopy(message.conversationId, (thread) => withMessage(thread, message));
    for (const tell of [...followers]) tell(message);
  },

  setContactBlock(conversationId: string, block: ContactBlockUpdate): void {
    applyToCopy(conversationId, (thread) => withContactBlock(thread, block));
  },

  /** From now on, nothing can be sent. */
  end(conversationId: string): void {
    applyToCopy(conversationId, (thread) => ({ ...thread, canSend: false }));
  },

  follow(tell: (message: ChatMessage) => void): () => void {
    followers.add(tell);
    return () => {
      followers.delete(tell);
    };
  },
};

function markAsUsed(conversationId: string): KnownThread {
  const thread = threads.get(conversationId) ?? { copy: null, changesDuringRead: null };
  threads.delete(conversationId);
  threads.set(conversationId, thread);
  const [oldest] = threads.keys();
  if (threads.size > MOST_THREADS) threads.delete(oldest);
  return thread;
}

function applyToCopy(conversationId: string, apply: Change): void {
  const thread = threads.get(conversationId);
  if (!thread) return;
  thread.changesDuringRead?.push(apply);
  thread.copy &&= apply(thread.copy);
}

function withContactBlock(thread: ChatThread, block: ContactBlockUpdate): ChatThread {
  const known = thread.contactBlock;
  if (known && !isAboutSameParties(known, block)) return thread;
  return { ...thread, contactBlock: known ? newerContactBlock(known, block) : block };
}
