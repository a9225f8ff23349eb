import { extractFormError } from '@/core/api/apiErrors';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { usePagedList } from '@/core/screen/usePagedList';
import { useScreenAction } from '@/core/screen/useScreenAction';
import { rideContactBlockService } from './rideContactBlockService';

/** The contacts that the user has blocked, and the operation that unblocks them. */
export function useBlockedContacts() {
  const list = usePagedList({
    subject: 'blocked-contacts',
    readPage: (cursor, { signal }) => rideContactBlockService.list(cursor, signal),
    failureText: 'Không tải được danh sách.',
    alertTitle: 'Chưa tải được danh sách',
  });
  const action = useScreenAction('blocked-contacts', { networkAware: true });

  const unblock = (contactId: string) =>
    action.run(async ({ signal, isCurrent }) => {
      try {
        await rideContactBlockService.unblock(contactId, signal);
        if (isCurrent()) list.remove(contactId);
      } catch (error) {
        const text = extractFormError(error, 'Không bỏ chặn được.');
        if (text) await showQueuedAlert('Chưa bỏ chặn được', text, { isCurrent });
      }
    });
  return { ...list, unblock, isUnblocking: action.busy };
}
