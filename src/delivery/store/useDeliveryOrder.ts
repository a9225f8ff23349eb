import { useCallback, useEffect } from 'react';
import { fieldsOf } from '@/core/api/answerFields';
import { extractFormError, isOutcomeUnknown } from '@/core/api/apiErrors';
import { setForegroundTimeout } from '@/core/screen/setForegroundTimeout';
import { useServerRecord } from '@/core/screen/useServerRecord';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { deliveryService } from './deliveryService';
import { useDeliveryStore } from './deliveryStore';
import { isOlderCopy } from './orderVersions';
import { RETRY_AFTER_FAILURE_MS } from './refreshDelivery';

/**
 * Reads an order for its screen. While the order is the active one of the store, the screen also takes its newer copies
 * from there.
 */
export function useDeliveryOrder(deliveryId: string) {
  const active = useDeliveryStore((state) => (state.active?.id === deliveryId ? state.active : null));
  const order = useServerRecord<DeliveryOrder>({
    subject: deliveryId,
    async read({ signal, isCurrent }) {
      const answer = await deliveryService.read(deliveryId, signal);
      if (isCurrent()) useDeliveryStore.getState().acceptOrder(answer);
      return answer;
    },
    known: () => active,
    isOlder: isOlderCopy,
    events: { 'delivery:updated': (event) => fieldsOf(event).deliveryId === deliveryId },
  });
  const { loading, error, readAgain, take } = order;

  useEffect(() => {
    if (active) take(active);
  }, [active, take]);

  const isUnavailable = !loading && error !== null && isOutcomeUnknown(error);
  useEffect(() => {
    if (isUnavailable) return setForegroundTimeout(RETRY_AFTER_FAILURE_MS, () => void readAgain());
  }, [isUnavailable, readAgain]);

  return {
    order: order.value,
    setOrder: useCallback((copy: DeliveryOrder) => copy.id === deliveryId && take(copy), [deliveryId, take]),
    error: error === null ? '' : (extractFormError(error, 'Chưa tải được đơn.') ?? ''),
    refresh: readAgain,
    loading,
  };
}
