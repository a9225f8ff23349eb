import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useRef, useState } from 'react';
import { type ApiFailure, toApiFailure } from '@/core/api/apiFailure';
import { runNetworkAction } from '@/core/network/networkAction';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useVisit } from '@/core/screen/useVisit';
import type { Visit } from '@/core/screen/visit';
import { type BlockedContact, rideContactBlockService } from './rideContactBlockService';

type Busy = 'loading' | 'unblocking';

/** Whom the user has blocked, page by page, read anew on each visit. One request at a time. */
export function useBlockedContacts() {
  const begin = useVisit('blocked-contacts');
  const isRunning = useRef(false);
  const [items, setItems] = useState<BlockedContact[]>([]);
  const [cursor, setCursor] = useState<string | null>(null);
  const [busy, setBusy] = useState<Busy | null>('loading');
  const [error, setError] = useState<ApiFailure | null>(null);

  const run = useCallback(
    async (kind: Busy, task: (visit: Visit) => Promise<void>) => {
      const visit = isRunning.current ? null : begin();
      if (!visit) return;
      isRunning.current = true;
      setBusy(kind);
      setError(null);
      try {
        await runNetworkAction(visit.signal, () => task(visit));
      } catch (fault) {
        if (!visit.isCurrent()) return;
        const { title, fallback } = kind === 'loading' ? LOAD_FAILURE : UNBLOCK_FAILURE;
        const failure = toApiFailure(fault, fallback);
        setError(failure);
        if (failure.message) void showQueuedAlert(title, failure.message, { isCurrent: visit.isCurrent });
      }
      if (!visit.isCurrent()) return;
      isRunning.current = false;
      setBusy(null);
    },
    [begin],
  );

  /** Without a cursor the list starts anew. */
  const load = useCallback(
    (from: string | null = null) =>
      run('loading', async ({ signal, isCurrent }) => {
        const page = await rideContactBlockService.list(from, signal);
        if (!isCurrent()) return;
        setItems((known) => (from ? withNew(known, page.items) : page.items));
        setCursor(page.nextCursor);
      }),
    [run],
  );

  const unblock = (peerId: string) =>
    run('unblocking', async ({ signal, isCurrent }) => {
      await rideContactBlockService.unblock(peerId, signal);
      if (isCurrent()) setItems((known) => known.filter((contact) => contact.peerId !== peerId));
    });

  useFocusEffect(
    useCallback(() => {
      isRunning.current = false;
      setItems([]);
      setCursor(null);
      void load();
    }, [load]),
  );

  return { items, cursor, busy, error, load, unblock };
}

const LOAD_FAILURE = { title: 'Chưa tải được danh sách', fallback: 'Không tải được danh sách.' };
const UNBLOCK_FAILURE = { title: 'Chưa bỏ chặn được', fallback: 'Không bỏ chặn được.' };

const withNew = (known: BlockedContact[], more: BlockedContact[]) => [
  ...known,
  ...more.filter(({ peerId }) => known.every((contact) => contact.peerId !== peerId)),
];
