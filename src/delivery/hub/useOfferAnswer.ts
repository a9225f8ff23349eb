import { useState } from 'react';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { serverNow } from '@/core/api/serverClock';
import { useAuthStore } from '@/core/session/authStore';
import type { DeliveryDriverState, DeliveryOffer, DeliveryOrder } from '../model/deliveryRecords';
import { deliveryService } from '../store/deliveryService';
import { useDeliveryStore } from '../store/deliveryStore';
import type { HubAction } from './useHubAction';

/** The driver's answer to an offered parcel. `showWork` opens the parcel once it is theirs. */
export function useOfferAnswer({ busy, run, setError }: HubAction, showWork: (order: DeliveryOrder) => void) {
  const [accepted, setAccepted] = useState<string | null>(null);

  return {
    /** The offer that is being accepted. */
    accepting: busy ? accepted : null,

    /** Accepts the offer, unless it has expired while the dialog was open. */
    async accept(offer: DeliveryOffer) {
      const refusal = whyTooLate(offer);
      const driverId = useAuthStore.getState().profile?.id;
      if (refusal) setError(refusal);
      if (refusal || !driverId) return;
      setAccepted(offer.id);
      await run(() => take(offer, driverId), {
        isDoneIn: ({ run }) => Boolean(run?.orders.some(({ id }) => id === offer.order.id)),
        openNext: showWork,
      });
      setAccepted(null);
    },

    skip: ({ id }: DeliveryOffer) =>
      run(() => deliveryService.skip(id), { isDoneIn: ({ driverState }) => !isOffered(id, driverState) }),
  };
}

/** Puts the accepted order into the store even if the driver has left the screen. */
async function take({ id, order }: DeliveryOffer, driverId: string): Promise<DeliveryOrder> {
  const isSameSession = captureApiAuthSession();
  const taken = await deliveryService.accept(id, order.id, driverId, isSameSession);
  if (isSameSession()) useDeliveryStore.getState().acceptOrder(taken);
  return taken;
}

const isOffered = (offerId: string, state: DeliveryDriverState | null): boolean =>
  state?.offers.some(({ id }) => id === offerId) ?? false;

function whyTooLate({ id, expiresAt }: DeliveryOffer): string | null {
  const { available, driverState } = useDeliveryStore.getState();
  if (!available || !driverState?.eligible || !driverState.enabled) {
    return 'Bạn không còn sẵn sàng nhận giao hàng. Tải lại để kiểm tra.';
  }
  return isOffered(id, driverState) && Date.parse(expiresAt) > serverNow()
    ? null
    : 'Lời mời đã hết hạn. Tải lại để kiểm tra.';
}
