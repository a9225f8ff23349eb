import { callHooks, registerCallMicrophone } from '@/chat/calls/callHooks';
import { fillHooks } from '@/core/hooks';
import { dossierHooks, registerDossierClearer } from '@/dossier/dossierHooks';
import { endAvailability, setDriverOffline } from '@/driver/dispatch/absence';
import { dispatchHooks } from '@/driver/dispatch/dispatchHooks';
import { clearDriverOnlineRecovery } from '@/driver/dispatch/onlineRecovery';
import { markDriverSignedOut } from '@/driver/selfie/selfieMarks';
import { tripAudioHooks } from '@/driver-ride/safety/tripAudioHooks';
import { forgetLastKnownCoords, hydrateLastKnownCoords } from '@/maps/location/lastKnownLocation';
import { applySimulatorLocationOverride } from '@/maps/location/simulatorLocation';
import { notificationHooks } from '@/notifications/notificationHooks';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { useRideStore } from '@/rides/store/rideStore';
import { forgetTopupAmount } from '@/wallet/topup/keptTopupAmount';

/**
 * Connects the features with the app, before anything is drawn. A feature can appear in up to five places:
 *
 * - here, with the functions that other features need from it: `fillHooks({ clearRides: () =>
 *   useRideStore.getState().clear() })`. `core/hooks.ts` says what each one is for, and who calls it when;
 * - its screens: `navigation/RiderStack.tsx` and `DriverStack.tsx` (signed in), `navigation/stacks.ts` (all stacks);
 * - what runs beside all screens: `hosts/Companions.tsx`;
 * - links that open the app: `startup/useDeepLinks.ts`;
 * - background tasks: the entry, `index.ts`, imports their files, because the phone may run them without any screen.
 *
 * Imports of this file are loaded before the first screen. Import only small modules, and use `import()` for the rest.
 */
export function registerFeatures(): void {
  fillHooks({
    restoreLastPosition: hydrateLastKnownCoords,
    moveSimulator: applySimulatorLocationOverride,
    loadMapStyle: async () => (await mapStyles()).loadGoongMapStyle(),
    refreshMapStyle: async () => (await mapStyles()).retryGoongMapStyleIfFallback(),
    claimPlaces: async () => (await storedPlaces()).claimPlaces(),
    deletePlaces: async (accountId) => (await storedPlaces()).deletePlaces(accountId),
    async deletePositions(accountId) {
      await forgetLastKnownCoords();
      if (process.env.EXPO_PUBLIC_APP_VARIANT !== 'rider') {
        await (await import('@/driver/position/driverDailyLocation')).forgetDailyLocation(accountId);
      }
    },
    forgetContactChanges: async (account) =>
      (await import('@/account/contact/contactFieldJournal')).forgetContactChanges(account),
    forgetRegistration: async (account) =>
      (await import('@/auth/registration/forgetRegistration')).forgetRegistration(account),
    loadVehicleCatalog: async () => (await import('@/rides/vehicles/vehicleCatalog')).getActiveVehicleCatalog(),
    refreshRide: () => useRideStore.getState().refreshActive(),
    clearRides(byForce) {
      useRideStore.getState().clear();
      const { reset, setPendingVoucherCode } = useBookingStore.getState();
      reset();
      if (!byForce) setPendingVoucherCode(null);
    },
    clearOnlineRecovery: clearDriverOnlineRecovery,
    setDriverOffline,
    endAvailability,
    markVerificationDue: markDriverSignedOut,
    forgetTopup: forgetTopupAmount,
    ...dispatchHooks,
    ...dossierHooks,
    ...callHooks,
    ...notificationHooks,
    ...tripAudioHooks,
  });
  registerCallMicrophone();
  registerDossierClearer();
}

const mapStyles = () => import('@/maps/map/mapStyleService');
const storedPlaces = () => import('@/maps/places/storedPlaces');
