import { useState } from 'react';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { serverNow } from '@/core/api/serverClock';
import { useAuthStore } from '@/core/session/authStore';
import type { DeliveryOffer, DeliveryOrder } from '../model/deliveryRecords';
import { deliveryService } from '../store/deliveryService';
import { useDeliveryStore } from '../store/deliveryStore';
import type { HubAction } from './useHubAction';

/** What a driver says to an offered parcel. `showWork`: the way to the parcel once it is theirs. */
export function useOfferAnswer({ busy, run, explain }: HubAction, showWork: (order: DeliveryOrder) => void) {
  const [accepted, setAccepted] = useState<string | null>(null);

  return {
    /** The offer that is being accepted. */
    accepting: busy ? accepted : null,

    /** The question before it may have been open for a while. */
    async accept(offer: DeliveryOffer) {
      const refusal = whyTooLate(offer);
      const driverId = useAuthStore.getState().profile?.id;
      if (refusal) explain(refusal);
      if (refusal || !driverId) return;
      setAccepted(offer.id);
      await run(() => take(offer, driverId), { wanted: offer.order.id, leadOn: showWork });
      setAccepted(null);
    },

    skip: ({ id }: DeliveryOffer) => run(() => deliveryService.skip(id)),
  };
}

/** The store learns of it on whatever screen the driver is by then: the parcel is theirs. */
async function take({ id, order }: DeliveryOffer, driverId: string): Promise<DeliveryOrder> {
  const isSameSession = captureApiAuthSession();
  const taken = await deliveryService.accept(id, order.id, driverId, isSameSession);
  if (isSameSession()) useDeliveryStore.getState().acceptOrder(taken);
  return taken;
}

function whyTooLate({ id, expiresAt }: DeliveryOffer): string | null {
  const { available, driverState } = useDeliveryStore.getState();
  if (!available || !driverState?.eligible || !driverState.enabled) {
    return 'Bạn không còn sẵn sàng nhận giao hàng. Tải lại để kiểm tra.';
  }
  const isThere = driverState.offers.some((offer) => offer.id === id);
  return isThere && Date.parse(expiresAt) > serverNow() ? null : 'Lời mời đã hết hạn. Tải lại để kiểm tra.';
}
