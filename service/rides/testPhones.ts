// For tests: phones that run the code of the apps against this service, each with its own modules.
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

    /** Books a ride as the book button does. Another note makes it another booking. */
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

  /** Breaks the connection of the next `times` calls: before the service handles them, or right after. */
  const loseCalls = (method: 'POST' | 'PUT', path: string, times: number, cut: 'before' | 'after') =>
    service.send('POST', '/__local/answers', { method, path, times, cut });

  return { ...service, phoneOf, loseCalls };
}
