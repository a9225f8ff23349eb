import { useDriverIncomingOfferNavigation } from './useDriverIncomingOfferNavigation';

/** Opens the page of each new offer, wherever the driver is. Draws nothing. */
export function DriverIncomingOfferHost() {
  useDriverIncomingOfferNavigation();
  return null;
}
