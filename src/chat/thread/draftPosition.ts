import type { PermissionActionScope } from '@/core/permissions/permissionAction';
import { useAuthStore } from '@/core/session/authStore';
import { ensureCoreLocationPermission, locatePrecisely } from '@/maps/location/ensureLocation';
import { randomUUID } from '@/platform/crypto';
import { ChatRequestError } from '../conversations/chatRequestError';
import type { ChatAttachmentDraft } from './outbox';
import { isRecentSample, isShareableFix } from './shareableFix';

/** Where the user is now, ready to be sent. */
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

/** A draft waits for as long as its writer likes; meanwhile they may have walked on. */
export const isOutdated = (draft: ChatAttachmentDraft): boolean =>
  draft.kind === 'LOCATION' && !isRecentSample(Date.parse(draft.location.sampledAt), Date.now());
