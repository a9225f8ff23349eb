import type { PermissionActionScope } from '@/core/permissions/permissionAction';
import { useAuthStore } from '@/core/session/authStore';
import { ensureCoreLocationPermission, locatePrecisely } from '@/maps/location/ensureLocation';
import { randomUUID } from '@/platform/crypto';
import { ChatRequestError } from '../conversations/chatRequestError';
import type { ChatAttachmentDraft } from './outbox';
import { isRecentSample, isShareableFix } from './shareableFix';

/** A draft with the user's present position. */
export async function draftPosition(
  conversationId: string,
  scope?: PermissionActionScope,
): Promise<ChatAttachmentDraft> {
  const { role } = useAuthStore.getState();
  const isCurrent = scope?.shouldContinue ?? (() => true);
  let fix = await ensureCoreLocationPermission({ ...scope, role, preferFresh: true });
  if (!isShareableFix(fix, Date.now())) fix = await locatePrecisely(isCurrent);
  if (!isShareableFix(fix, Date.now())) {
    throw new ChatRequestError('Chưa lấy được vị trí đủ chính xác. Vui lòng thử lại.');
  }
  const { lat: latitude, lng: longitude, accuracy, sampledAt } = fix;
  const location = { latitude, longitude, accuracy, sampledAt: new Date(sampledAt).toISOString() };
  return { conversationId, key: randomUUID(), kind: 'LOCATION', location };
}

/** Whether the draft's position is too old to send: the user may have walked on since. */
export const isOutdated = (draft: ChatAttachmentDraft): boolean =>
  draft.kind === 'LOCATION' && !isRecentSample(Date.parse(draft.location.sampledAt), Date.now());
