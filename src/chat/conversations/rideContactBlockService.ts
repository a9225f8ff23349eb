import { fieldsOf, requireRows, textIn } from '@/core/api/answerFields';
import { apiClient } from '@/core/api/apiClient';
import { pathId } from '@/core/api/pathId';
import type { ListPage } from '@/core/screen/listPages';
import { readContactBlock } from './chatAnswers';
import { ChatRequestError } from './chatRequestError';
import { chatService } from './chatService';
import type { ContactBlockUpdate } from './contactBlock';

/** A person whom the user has blocked for the ride that they share. */
export interface BlockedContact {
  id: string;
  /** The partly hidden phone number. */
  peerPhoneMask: string | null;
}

export const rideContactBlockService = {
  /** Blocks the other party, or lifts the user's own block. The caller tells the user if the connection is lost. */
  async setBlocked(conversationId: string, blocked: boolean): Promise<ContactBlockUpdate> {
    const path = `/chat/conversations/${pathId(conversationId)}/contact-block`;
    const block = readContactBlock(
      (await apiClient.post<unknown>(path, { blocked }, { skipNetworkNotice: true })).data,
    );
    if (!block) throw new ChatRequestError('Không đọc được trạng thái chặn liên hệ.');
    chatService.cacheContactBlock(conversationId, block);
    return block;
  },

  async list(cursor: string | undefined, signal: AbortSignal): Promise<ListPage<BlockedContact>> {
    const options = { params: cursor ? { cursor } : {}, signal };
    const { items, nextCursor } = fieldsOf((await apiClient.get<unknown>('/chat/blocked-contacts', options)).data);
    return { items: requireRows(items, readBlockedContact), nextCursor: textIn(nextCursor) };
  },

  async unblock(peerId: string, signal: AbortSignal): Promise<void> {
    await apiClient.delete(`/chat/blocked-contacts/${pathId(peerId)}`, { signal });
  },
};

function readBlockedContact(value: unknown): BlockedContact | null {
  const { peerId, peerPhoneMask } = fieldsOf(value);
  const id = textIn(peerId);
  return id ? { id, peerPhoneMask: textIn(peerPhoneMask) } : null;
}
