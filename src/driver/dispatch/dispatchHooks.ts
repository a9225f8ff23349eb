import { isDriverApp } from '@/core/config/appVariant';
import type { AppHooks } from '@/core/hooks';
import { logWarning } from '@/platform/log';

/** The store is loaded when it is first needed, and never in the rider app. */
const dispatch = async () =>
  process.env.EXPO_PUBLIC_APP_VARIANT !== 'rider' && isDriverApp()
    ? (await import('./driverStore')).useDriverStore.getState()
    : null;

type Dispatch = NonNullable<Awaited<ReturnType<typeof dispatch>>>;

/** What the app and the notifications ask of the driver's offers and rides. */
export const dispatchHooks = {
  syncOffers: async () => (await dispatch())?.syncOffers(),
  resetDispatch: () => withDispatch(({ reset }) => reset()),
  stopDispatch: () => withDispatch(({ unsubscribe }) => unsubscribe()),
  relayOffer: {
    skip: async (rideId, offerId) => (await dispatch())?.skipOffer(rideId, offerId),
    clear: (rideId) => withDispatch(({ clearPresentedOffer }) => clearPresentedOffer(rideId)),
    restoreRide: async () => void (await (await dispatch())?.restoreOpenRide()),
    sync: async () => (await dispatch())?.syncOffers(),
  },
} satisfies Partial<AppHooks>;

/** Calls run in the order in which they were made. */
function withDispatch(change: (store: Dispatch) => void): void {
  dispatch().then(
    (store) => store && change(store),
    (error) => logWarning('driverStore', 'Không tải được mã nhận chuyến', error),
  );
}
