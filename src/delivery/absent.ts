// Production builds have no parcels: `metro.config.cjs` gives them this file for every import from this folder. It needs
// each name that other folders import, apart from screens that are loaded behind `isDeliveryTestApp()`.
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

/** All is known: there is no parcel. */
export const useDeliveryStore = create(() => ({ active: null, run: null, loaded: true }));
