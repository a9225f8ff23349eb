/*
 * Turns the offers in the store into cards and hands the driver's answer to useOfferAnswer, which
 * runs it through the hub's shared action. While that action is busy, the cards are all disabled,
 * and the one being accepted is marked by its offer id.
 */
import type { DeliveryOrder } from '../model/deliveryRecords';
import { useDeliveryStore } from '../store/deliveryStore';
import { DeliveryOfferCard } from './DeliveryOfferCard';
import type { HubAction } from './useHubAction';
import { useOfferAnswer } from './useOfferAnswer';

interface Props {
  action: HubAction;
  /** Opens the parcel that the driver has accepted. */
  showWork: (order: DeliveryOrder) => void;
}

/** The offered parcels, if the driver has switched offers on. */
export function DeliveryOffers({ action, showWork }: Props) {
  const available = useDeliveryStore((state) => state.available);
  const driverState = useDeliveryStore((state) => state.driverState);
  const { accepting, accept, skip } = useOfferAnswer(action, showWork);

  // Besides the two switches of service and driver, this covers a driver state that has not been
  // read yet, which is null.
  if (!available || !driverState?.eligible || !driverState.enabled) return null;
  return driverState.offers.map((offer) => (
    <DeliveryOfferCard
      key={offer.id}
      offer={offer}
      accepting={accepting === offer.id}
      disabled={action.busy}
      onAccept={() => void accept(offer)}
      onSkip={() => void skip(offer)}
    />
  ));
}
