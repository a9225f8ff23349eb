import { useEffect } from 'react';
import { letAlertsGiveWay } from './alertsGiveWay';
import { useDriverIncomingOfferNavigation } from './useDriverIncomingOfferNavigation';

/** Opens the page of each new offer, wherever the driver is and whatever is open there. Draws nothing. */
export function DriverIncomingOfferHost({ hasParcel }: { hasParcel: boolean }) {
  useDriverIncomingOfferNavigation(hasParcel);
  useEffect(letAlertsGiveWay, []);
  return null;
}
