/*
 * Watches the delivery store for the driver's first offer and announces it in a queued alert. The
 * effect decides whether an offer is due and notes its id, then the alert follows the store and
 * the clock until it is answered or the offer lapses. The noted ids last as long as the mounted
 * component.
 */
import { useEffect, useState } from 'react';
import { serverNow } from '@/core/api/serverClock';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { isRouteThere } from '@/core/screen/rootNavigation';
import { formatCurrency } from '@/core/text/format';
import type { DeliveryOffer } from '../model/deliveryRecords';
import type { DeliveryState } from './deliveryState';
import { useDeliveryStore } from './deliveryStore';
import { openWork } from './openWork';

const REMEMBERED_OFFERS = 100;

/** Shows an alert for each offer that comes first in the list, once. Draws nothing. */
export function DeliveryOfferHost() {
  const offerId = useDeliveryStore((state) => firstOffer(state)?.id);
  const isReady = useDeliveryStore(isReadyForOffers);
  // One set for the life of the component. It is changed in place, so adding an id causes no new
  // render.
  const [announced] = useState(() => new Set<string>());

  useEffect(() => {
    // Reads the store again, as the offer may have changed since the render. If the ids differ,
    // the render for the newer offer takes over. An offer that arrives before the driver is ready
    // is not noted, so it can still be announced later.
    const offer = firstOffer(useDeliveryStore.getState());
    if (!isReady || !offer || offer.id !== offerId || announced.has(offer.id) || msLeft(offer) <= 0) return;
    announced.add(offer.id);
    // A set keeps the order of insertion, so its first id is the oldest. The 101st offer pushes
    // out the first.
    const [oldest] = announced;
    if (announced.size > REMEMBERED_OFFERS) announced.delete(oldest);
    void announce(offer);
  }, [offerId, isReady, announced]);
  return null;
}

const firstOffer = ({ driverState }: DeliveryState) => driverState?.offers[0];
const msLeft = ({ expiresAt }: DeliveryOffer) => Date.parse(expiresAt) - serverNow();

const isReadyForOffers = ({ available, driverState }: DeliveryState): boolean =>
  available && driverState?.eligible === true && driverState.enabled;

/** Shows the alert, and closes it when the offer ends. */
async function announce(offer: DeliveryOffer): Promise<void> {
  // Looks through the whole list, so an offer that has lost the first place stays open.
  const isOpen = () => {
    const state = useDeliveryStore.getState();
    const isOffered = state.driverState?.offers.some(({ id }) => id === offer.id) ?? false;
    return isOffered && isReadyForOffers(state) && msLeft(offer) > 0;
  };
  const lapsed = new AbortController();
  const endIfLapsed = () => isOpen() || lapsed.abort();
  const stopWatching = useDeliveryStore.subscribe(endIfLapsed);
  // The passing of time does not change the store, so the subscription alone would miss the
  // expiry.
  const expiry = setTimeout(endIfLapsed, msLeft(offer));

  const { runId, order } = offer;
  const advance = order.cod ? ` · Cần ứng COD ${formatCurrency(order.cod.amountVnd)}` : '';
  const news = runId ? 'Có đơn ghép cùng tuyến' : 'Có lời mời giao hàng';
  await showQueuedAlert(
    '',
    `${news}\nThu nhập dự kiến ${formatCurrency(order.amounts.driverNetVnd)} · ${order.weightKg} kg${advance}`,
    {
      isCurrent: isOpen,
      dismissOn: lapsed.signal,
      buttons: [
        { text: 'Để sau', style: 'cancel' },
        { text: 'Xem đơn', onPress: openDeliveries },
      ],
    },
  );
  // The alert is over, whichever way it ended. Without these two lines the timer and the
  // subscription would outlive it.
  clearTimeout(expiry);
  stopWatching();
}

function openDeliveries(): void {
  if (isRouteThere({ name: 'DriverDeliveries' })) openWork('DriverDeliveries');
}
