import { useEffect } from 'react';
import { isDeliveryTestApp } from '@/core/config/appVariant';
import { useTimePassed } from '@/core/screen/useTimePassed';
import { formatCurrency, formatDistance } from '@/core/text/format';
import { carriedDelivery } from '@/delivery/model/deliveryStops';
import { useDeliveryStore } from '@/delivery/store/deliveryStore';
import { DriverIncomingOfferHost } from '@/driver/dispatch/DriverIncomingOfferHost';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import { afterInteractions } from '@/platform/interactions';

const LONGEST_WAIT_MS = 4_000;

/** Opens the page of each offer. What takes its time the first time is done before an offer comes: that lives for seconds. */
export function IncomingOffers({ loadPage }: { loadPage: () => Promise<void> }) {
  const isOnline = useDriverStore((state) => state.subscribed);
  useEffect(() => {
    if (!isOnline) return;
    return afterInteractions(() => {
      void loadPage();
      formatCurrency(0); // the engine takes up to 100 ms for the first one
      formatDistance(0);
    });
  }, [isOnline, loadPage]);
  const hasParcel = useDeliveryStore(({ active, run }) => carriedDelivery(active, run) !== null);
  return useIsWorkKnown() && <DriverIncomingOfferHost hasParcel={hasParcel} />;
}

/** A driver who carries a parcel is offered no ride. After a start the app has to ask for it first: an offer can wait. */
function useIsWorkKnown(): boolean {
  const areParcelsRead = useDeliveryStore((state) => state.loaded) || !isDeliveryTestApp();
  return useTimePassed(LONGEST_WAIT_MS) || areParcelsRead;
}
