// Production builds have no parcels: there `metro.config.cjs` replaces every import from this folder by this file. So
// it must export each name that other folders import, except screens that are loaded only if `isDeliveryTestApp()`.
import { create } from 'zustand';

const nothing = () => null;

export {
  nothing as buildDeliveryActivity,
  nothing as carriedDelivery,
  nothing as currentDeliveryRunOrder,
  nothing as DeliveryCoordinator,
  nothing as DeliveryEntry,
  nothing as DeliveryField,
  nothing as DeliveryOfferHost,
  nothing as deliveryProximityTarget,
};

export const deliveryStyles = {};

/** Everything is loaded, and there is no parcel. */
export const useDeliveryStore = create(() => ({ active: null, run: null, loaded: true }));
