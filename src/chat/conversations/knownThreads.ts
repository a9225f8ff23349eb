import { registerAccountCacheClearer } from '@/core/api/memoryReadCache';
import type { ChatMessage, ChatThread } from './chatRecords';
import { type ContactBlockUpdate, isAboutSameParties, newerContactBlock } from './contactBlock';
import { withMessage } from './mergeChatMessages';

const MOST_THREADS = 32;

type Change = (thread: ChatThread) => ChatThread;

interface KnownThread {
  /** As it was last read, with what was heard of since. */
  copy: ChatThread | null;
  /** What was heard of while the thread is being read: the answer may be older. */
  heard: Change[] | null;
}

const followers = new Set<(message: ChatMessage) => void>();
const threads = new Map<string, KnownThread>(); // the last used one stands last

registerAccountCacheClearer(() => threads.clear());

/** The threads that were read, to be shown while they are read anew. */
export const knownThreads = {
  /** The thread as `ask` answers it, with what was heard of meanwhile. */
  async read(conversationId: string, ask: () => Promise<ChatThread>): Promise<ChatThread> {
    const thread = use(conversationId);
    const heard: Change[] = [];
    thread.heard = heard;
    const read = await ask();
    const answer = heard.reduce((known, change) => change(known), read);
    if (thread.heard === heard) Object.assign(thread, { copy: answer, heard: null });
    return answer;
  },

  copy: (conversationId: string): ChatThread | null => threads.get(conversationId)?.copy ?? null,

  copyOfRide: (rideId: string): ChatThread | null =>
    [...threads.values()].find(({ copy }) => copy?.rideId === rideId)?.copy ?? null,

  add(message: ChatMessage): void {
    hear(message.conversationId, (thread) => withMessage(thread, message));
    for (const tell of [...followers]) tell(message);
  },

  setContactBlock(conversationId: string, block: ContactBlockUpdate): void {
    hear(conversationId, (thread) => withContactBlock(thread, block));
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
};

function use(conversationId: string): KnownThread {
  const thread = threads.get(conversationId) ?? { copy: null, heard: null };
  threads.delete(conversationId);
  threads.set(conversationId, thread);
  const [oldest] = threads.keys();
  if (threads.size > MOST_THREADS) threads.delete(oldest);
  return thread;
}

function hear(conversationId: string, apply: Change): void {
  const thread = threads.get(conversationId);
  if (!thread) return;
  thread.heard?.push(apply);
  thread.copy &&= apply(thread.copy);
}

function withContactBlock(thread: ChatThread, block: ContactBlockUpdate): ChatThread {
  const known = thread.contactBlock;
  if (known && !isAboutSameParties(known, block)) return thread;
  return { ...thread, contactBlock: known ? newerContactBlock(known, block) : block };
}
