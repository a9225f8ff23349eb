import { useEffect } from 'react';
import { letOffersCloseAlerts } from './offersCloseAlerts';
import { useDriverIncomingOfferNavigation } from './useDriverIncomingOfferNavigation';

/** Opens the page of each new offer, whatever screen is open. Draws nothing. */
export function DriverIncomingOfferHost({ hasParcel }: { hasParcel: boolean }) {
  useDriverIncomingOfferNavigation(hasParcel);
  useEffect(letOffersCloseAlerts, []);
  return null;
}
