import { useEffect } from 'react';
import { DriverIncomingOfferHost } from '@/driver/dispatch/DriverIncomingOfferHost';
import { useDriverStore } from '@/driver/dispatch/driverStore';

/** Opens the page of each offer. Its code is there before the first one comes: it lives for ten seconds. */
export function IncomingOffers({ loadPage }: { loadPage: () => Promise<void> }) {
  const isOnline = useDriverStore((state) => state.subscribed);
  useEffect(() => {
    if (isOnline) void loadPage();
  }, [isOnline, loadPage]);
  return <DriverIncomingOfferHost />;
}
