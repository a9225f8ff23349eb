import { useCallback, useEffect, useRef, useState } from 'react';
import { fieldsOf } from '@/core/api/answerFields';
import { extractFormError, isOutcomeUnknown } from '@/core/api/apiErrors';
import { followSocket } from '@/core/api/followSocket';
import { laterInFront } from '@/core/screen/laterInFront';
import { onReturnToApp } from '@/core/screen/onReturnToApp';
import { useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import { useVisit } from '@/core/screen/useVisit';
import type { Visit } from '@/core/screen/visit';
import { appState } from '@/platform/appState';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { deliveryService } from './deliveryService';
import { useDeliveryStore } from './deliveryStore';
import { isOlderCopy } from './orderVersions';
import { AFTER_TROUBLE_MS } from './refreshDelivery';

interface Reading {
  visit: Visit;
  /** Something has happened since the request was sent. */
  isBehind: boolean;
  done: Promise<void>;
}

/** One order for its screen, kept current while the screen is in front. An older copy never takes the place of a newer one. */
export function useDeliveryOrder(deliveryId: string) {
  const beginOnScreen = useFocusedRequestScope(deliveryId);
  const beginReading = useVisit(deliveryId);
  const [held, setHeld] = useState<DeliveryOrder | null>(null);
  const [failure, setFailure] = useState<{ text: string; mayPass: boolean } | null>(null);
  const [loading, setLoading] = useState(true);
  const reading = useRef<Reading>(null);

  const setOrder = useCallback(
    (next: DeliveryOrder) => {
      if (next.id !== deliveryId || !beginOnScreen()) return;
      setHeld((known) => (known?.id === next.id && isOlderCopy(next, known) ? known : next));
    },
    [deliveryId, beginOnScreen],
  );

  const refresh = useCallback((): Promise<void> => {
    if (reading.current?.visit.isCurrent()) {
      reading.current.isBehind = true;
      return reading.current.done;
    }
    const visit = beginReading();
    if (!visit) return Promise.resolve();

    const own: Reading = { visit, isBehind: false, done: Promise.resolve() };
    const read = async () => {
      setLoading(true);
      do {
        own.isBehind = false;
        try {
          const order = await deliveryService.read(deliveryId, visit.signal);
          if (!visit.isCurrent()) return;
          setOrder(order);
          setFailure(null);
          useDeliveryStore.getState().acceptOrder(order);
        } catch (error) {
          const text = extractFormError(error, 'Chưa tải được đơn.') ?? '';
          if (visit.isCurrent()) setFailure({ text, mayPass: isOutcomeUnknown(error) });
        }
      } while (own.isBehind && visit.isCurrent());
      if (!visit.isCurrent()) return;
      reading.current = null;
      setLoading(false);
    };
    reading.current = own;
    own.done = read();
    return own.done;
  }, [deliveryId, beginReading, setOrder]);

  useEffect(() => {
    if (!beginOnScreen()) return;
    setFailure(null);
    void refresh();
    const readAgain = () => {
      if (appState() === 'active') void refresh();
    };
    const onUpdate = (event: unknown) => {
      if (fieldsOf(event).deliveryId === deliveryId) readAgain();
    };
    const stopFollowing = [
      followSocket({ 'delivery:updated': onUpdate }, readAgain),
      onReturnToApp(readAgain),
      followStore(setOrder),
    ];
    return () => {
      for (const stop of stopFollowing) stop();
    };
  }, [deliveryId, beginOnScreen, refresh, setOrder]);

  const isInTrouble = !loading && failure?.mayPass;
  useEffect(() => {
    if (isInTrouble) return laterInFront(AFTER_TROUBLE_MS, () => void refresh());
  }, [isInTrouble, refresh]);

  return { order: held?.id === deliveryId ? held : null, setOrder, error: failure?.text ?? '', refresh, loading };
}

/** Hands over the order that the store puts in front, whenever it is another copy. */
function followStore(take: (order: DeliveryOrder) => void): () => void {
  const { active } = useDeliveryStore.getState();
  if (active) take(active);
  return useDeliveryStore.subscribe((state, before) => {
    if (state.active && state.active !== before.active) take(state.active);
  });
}
