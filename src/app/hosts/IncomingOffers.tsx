import { useEffect } from 'react';
import { formatCurrency, formatDistance } from '@/core/text/format';
import { DriverIncomingOfferHost } from '@/driver/dispatch/DriverIncomingOfferHost';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import { afterInteractions } from '@/platform/interactions';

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
  return <DriverIncomingOfferHost />;
}
