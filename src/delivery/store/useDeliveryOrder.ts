import { useCallback, useEffect } from 'react';
import { fieldsOf } from '@/core/api/answerFields';
import { extractFormError, isOutcomeUnknown } from '@/core/api/apiErrors';
import { laterInFront } from '@/core/screen/laterInFront';
import { useServerRecord } from '@/core/screen/useServerRecord';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { deliveryService } from './deliveryService';
import { useDeliveryStore } from './deliveryStore';
import { isOlderCopy } from './orderVersions';
import { AFTER_TROUBLE_MS } from './refreshDelivery';

/** One order for its screen, as the server has it. The store tells of it, too, while it is the one in front. */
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

  const isInTrouble = !loading && error !== null && isOutcomeUnknown(error);
  useEffect(() => {
    if (isInTrouble) return laterInFront(AFTER_TROUBLE_MS, () => void readAgain());
  }, [isInTrouble, readAgain]);

  return {
    order: order.value,
    setOrder: useCallback((copy: DeliveryOrder) => copy.id === deliveryId && take(copy), [deliveryId, take]),
    error: error === null ? '' : (extractFormError(error, 'Chưa tải được đơn.') ?? ''),
    refresh: readAgain,
    loading,
  };
}
