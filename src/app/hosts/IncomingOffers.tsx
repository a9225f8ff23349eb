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

/** Opens the page of each offer. An offer lasts only seconds, so slow preparations are made before it comes. */
export function IncomingOffers({ loadPage }: { loadPage: () => Promise<void> }) {
  const isOnline = useDriverStore((state) => state.subscribed);
  useEffect(() => {
    if (!isOnline) return;
    return afterInteractions(() => {
      void loadPage();
      formatCurrency(0); // The first call of each takes up to 100 ms.
      formatDistance(0);
    });
  }, [isOnline, loadPage]);
  const hasParcel = useDeliveryStore(({ active, run }) => carriedDelivery(active, run) !== null);
  return useIsWorkKnown() && <DriverIncomingOfferHost hasParcel={hasParcel} />;
}

/** A driver who carries a parcel gets no rides. After a start, offers wait until the parcels have been read. */
function useIsWorkKnown(): boolean {
  const areParcelsRead = useDeliveryStore((state) => state.loaded) || !isDeliveryTestApp();
  return useTimePassed(LONGEST_WAIT_MS) || areParcelsRead;
}
