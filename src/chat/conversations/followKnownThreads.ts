import { fieldsOf, textIn } from '@/core/api/answerFields';
import { followSocket } from '@/core/api/followSocket';
import { readContactBlock, readConversationUpdate } from './chatAnswers';
import { chatService } from './chatService';

/** A conversation opens with its known copy. So the copy must hold all blocks and ends, even while it is closed. */
export const followKnownThreads = (): (() => void) =>
  followSocket({
    'chat:contactUpdated'(payload) {
      const block = readContactBlock(payload);
      const conversationId = textIn(fieldsOf(payload).conversationId);
      if (block && conversationId) chatService.cacheContactBlock(conversationId, block);
    },
    'chat:conversationUpdated'(payload) {
      const update = readConversationUpdate(payload);
      if (update?.closedAt) chatService.cacheEnd(update.conversationId);
    },
  });
