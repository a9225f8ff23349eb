// For tests: both apps' own calls, each app as a process of its own, against this service.
import { AIRPORT, BEN_THANH } from '../connectedPhones.ts';
import { forAllTests, startTestService } from '../testClient.ts';

export { AIRPORT, BEN_THANH };

/** Like `serviceForTests`, with phones that run the apps. */
export const serviceForPhones = () => forAllTests(startServiceForPhones);

async function startServiceForPhones() {
  const service = await startTestService();

  /** A signed-in phone. */
  async function phoneOf(role: 'rider' | 'driver', phone: string) {
    await service.startApp();
    const { useAuthStore } = await import('@/core/session/authStore');
    const { rideService } = await import('@/rides/service/rideService');
    const { driverService } = await import('@/rides/service/driverService');
    const { getActiveVehicleCatalog } = await import('@/rides/vehicles/vehicleCatalog');
    const { useRideStore } = await import('@/rides/store/rideStore');
    expect(await useAuthStore.getState().login(phone, '123456', role)).toBe(true);

    const trip = { pickup: BEN_THANH, dropoff: AIRPORT };
    let priceVnd: Promise<number> | undefined;
    const readPriceVnd = async () => {
      const { estimates } = await rideService.estimateMulti({ ...trip, vehicleTypes: ['BIKE'] });
      return estimates[0].priceSummary.customerPaysTotalVnd;
    };

    /** Presses the book button; the note tells one booking from another. */
    async function book(riderNote: string) {
      priceVnd ??= readPriceVnd();
      const expectedTotalVnd = await priceVnd;
      const choice = { vehicleType: 'BIKE', paymentMethod: 'CASH', shareLiveLocation: true } as const;
      return useRideStore.getState().bookRide({ ...trip, ...choice, riderNote, expectedTotalVnd });
    }
    return {
      rideService,
      driverService,
      getActiveVehicleCatalog,
      useRideStore,
      book,
      profile: () => useAuthStore.getState().profile,
      token: () => useAuthStore.getState().token ?? '',
    };
  }

  /** The next `times` calls are lost: before the service carries them out, or right after. */
  const loseCalls = (method: 'POST' | 'PUT', path: string, times: number, cut: 'before' | 'after') =>
    service.send('POST', '/__local/answers', { method, path, times, cut });

  return { ...service, phoneOf, loseCalls };
}
