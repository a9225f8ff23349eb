import { fieldsOf } from '@/core/api/answerFields';
import { apiClient } from '@/core/api/apiClient';
import { wasRefused } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { isRecord, isTrue, type Readers, readFields, requiredText } from '@/core/api/readFields';
import { isSamePoint, type LatLng } from '@/core/geo/geoMath';
import type { LocationFix } from '@/core/geo/locationFix';
import type { RideCreateRequest } from '../record/bookingTypes';
import { requireRide } from '../record/readRide';
import type { DropoffChange, PlacePoint, Ride } from '../record/ride';
import type { RideBankTransferDetails } from '../record/rideAnswers';
import { type DriverRating, hasRating } from '../record/rideRating';
import type { RideEstimate, RideEstimateRequest } from '../store/rideEstimate';
import { isAvailableVehicleKey, type VehicleType } from '../vehicles/vehicleKeys';
import { type LocationChangeQuote, readLocationChangeQuote } from './locationChangeQuote';
import { ridePath } from './ridePath';
import { confirmRideTransition, readRideBack } from './rideTransition';

/** Refuses a request that names a retired vehicle, before anything is sent. */
export function assertBookingAvailable(request: {
  vehicleType?: VehicleType;
  vehicleTypes?: VehicleType[];
  withPet?: boolean;
}): void {
  const keys = [request.vehicleType, ...(request.vehicleTypes ?? [])].filter((key) => key !== undefined);
  if (request.withPet || !keys.every(isAvailableVehicleKey)) {
    throw new Error('Dịch vụ đã ngưng hỗ trợ. Vui lòng chọn xe khác.');
  }
}

// --- before the ride ---

export async function estimateMulti(
  request: RideEstimateRequest,
  signal?: AbortSignal,
): Promise<{ estimates: RideEstimate[] }> {
  assertBookingAvailable(request);
  const options = { signal, retryTransientRead: true };
  const { data } = await apiClient.post<{ estimates: RideEstimate[] }>('/rides/estimate-multi', request, options);
  // Empty rows are left out, so that the other vehicles keep their prices.
  return { ...data, estimates: data.estimates.filter(isRecord) };
}

/** Books. The server makes one ride for one key, however often it is sent. */
export async function createRide(
  request: RideCreateRequest,
  idempotencyKey: string,
  signal?: AbortSignal,
): Promise<Ride> {
  assertBookingAvailable(request);
  const options = { headers: { 'Idempotency-Key': idempotencyKey }, signal, skipReconnectionWait: true };
  return rideIn((await apiClient.post<unknown>('/rides/', request, options)).data);
}

/**
 * The ride that was booked with this key; null if there is none. Fails if the ride cannot be read: it exists, and
 * another booking would make a second one.
 */
export async function createResult(idempotencyKey: string, signal?: AbortSignal): Promise<Ride | null> {
  const { data } = await apiClient.get<unknown>('/rides/create-result', {
    headers: { 'Idempotency-Key': idempotencyKey },
    signal,
    skipReconnectionWait: true,
    skipTransientReadRetry: true, // the callers ask again
    skipNetworkNotice: true, // the booking itself has told the rider
  });
  const isNone = !data || (isRecord(data) && data.ride == null);
  return isNone ? null : rideIn(data);
}

const rideIn = (answer: unknown) => requireRide(fieldsOf(answer).ride);

export interface NearbyAvailabilityRequest {
  pickup: LatLng;
  vehicleTypes: VehicleType[];
  preferredFuelType: string | null;
}

export interface NearbyAvailability {
  availability: { vehicleType: VehicleType; onlineDriverCount: number }[];
}

export async function nearbyAvailability(
  request: NearbyAvailabilityRequest,
  signal?: AbortSignal,
): Promise<NearbyAvailability> {
  assertBookingAvailable(request);
  const { pickup, vehicleTypes, preferredFuelType } = request;
  const body = {
    pickup: { lat: pickup.lat, lng: pickup.lng },
    vehicleTypes: [...new Set(vehicleTypes)],
    preferredFuelType,
  };
  const options = { signal, timeout: 5_000 };
  const { data } = await apiClient.post<NearbyAvailability>('/rides/nearby-availability', body, options);
  return data;
}

// --- while it runs ---

export interface NearbyDriverMap {
  markers: LatLng[];
  scannedAt: string;
}

/** The positions of drivers nearby, for the map during the search. */
export async function nearbyDriverMap(rideId: string, signal?: AbortSignal): Promise<NearbyDriverMap> {
  const options = { signal, timeout: 8_000, skipTransientReadRetry: true, skipNetworkNotice: true };
  const { data } = await apiClient.get<Partial<NearbyDriverMap>>(ridePath(rideId, '/nearby-map'), options);
  const markers = Array.isArray(data.markers) ? data.markers.filter(hasPosition) : [];
  return { markers, scannedAt: typeof data.scannedAt === 'string' ? data.scannedAt : '' };
}

const hasPosition = (marker: LatLng | null) => Number.isFinite(marker?.lat) && Number.isFinite(marker?.lng);

/** Sends the rider's position. `shared` says whether the driver gets it. */
export async function patchRiderLocation(rideId: string, location: LocationFix): Promise<{ shared: boolean }> {
  const { data } = await apiClient.patch<{ shared: boolean }>(ridePath(rideId, '/rider-location'), location);
  return data;
}

export async function dropoffChangePolicy(rideId: string, signal?: AbortSignal): Promise<{ allowed: boolean }> {
  const options = { signal, skipNetworkNotice: true };
  const { data } = await apiClient.get<{ allowed: boolean }>(ridePath(rideId, '/change-dropoff-policy'), options);
  return data;
}

/** The price of moving the pickup or the drop-off. Changes nothing. */
export async function previewLocationChange(
  rideId: string,
  kind: 'pickup' | 'dropoff',
  place: PlacePoint,
  signal?: AbortSignal,
): Promise<LocationChangeQuote> {
  const [path, body] =
    kind === 'pickup'
      ? ['/change-pickup', { ...pickupFields(place), preview: true }]
      : ['/change-dropoff/preview', dropoffFields(place)];
  const { data } = await apiClient.post<unknown>(ridePath(rideId, path), body, { signal });
  return readLocationChangeQuote(kind, data);
}

export function changePickup(rideId: string, place: PlacePoint, quoteToken?: string): Promise<Ride> {
  return confirmRideTransition(
    rideId,
    () => {
      const body = { ...pickupFields(place), quoteToken };
      return apiClient.post<unknown>(ridePath(rideId, '/change-pickup'), body, { skipNetworkNotice: true });
    },
    (ride) =>
      isSamePoint({ lat: ride.pickupLat, lng: ride.pickupLng }, place) &&
      (!quoteToken || Boolean(ride.pickupChangedAt)),
  );
}

/**
 * `changeCountBefore`, the number of earlier changes, distinguishes this change from an earlier one to the same place.
 */
export function changeDropoff(
  rideId: string,
  place: PlacePoint,
  quoteToken?: string,
  changeCountBefore = 0,
): Promise<Ride> {
  return confirmRideTransition(
    rideId,
    () => {
      const body = { ...dropoffFields(place), quoteToken };
      return apiClient.post<unknown>(ridePath(rideId, '/change-dropoff'), body, { skipNetworkNotice: true });
    },
    (ride) => {
      const leadsTo = (end: DropoffChange['next']) => end.address === place.address && isSamePoint(end, place);
      const present = { lat: ride.dropoffLat, lng: ride.dropoffLng, address: ride.dropoffAddress };
      if (!quoteToken) return isSamePoint(present, place);

      const changeNumber = changeCountBefore + 1;
      const changeCount = ride.dropoffChangeCount ?? 0;
      if (changeCount < changeNumber) return false;
      const change = ride.dropoffChangeHistory?.find((entry) => entry.changeNumber === changeNumber);
      return (change !== undefined && leadsTo(change.next)) || (changeCount === changeNumber && leadsTo(present));
    },
  );
}

const pickupFields = ({ lat, lng, address }: PlacePoint) => ({
  pickupLat: lat,
  pickupLng: lng,
  pickupAddress: address,
});

const dropoffFields = ({ lat, lng, address }: PlacePoint) => ({
  dropoffLat: lat,
  dropoffLng: lng,
  dropoffAddress: address,
});

// --- payment and rating ---

export async function bankTransferDetails(rideId: string, signal?: AbortSignal): Promise<RideBankTransferDetails> {
  const { data } = await apiClient.get<unknown>(ridePath(rideId, '/bank-transfer-details'), { signal });
  const details = isRecord(data) ? readFields(data, BANK_TRANSFER) : null;
  if (!details?.qrAvailable && !details?.bankAccount) throw new Error('The answer names no account to pay to.');
  return details;
}

const BANK_TRANSFER: Readers<RideBankTransferDetails> = {
  qrAvailable: isTrue,
  bankName: requiredText,
  bankAccount: requiredText,
  bankAccountHolder: requiredText,
};

export async function claimBankTransfer(rideId: string): Promise<unknown> {
  return (await apiClient.post<unknown>(ridePath(rideId, '/bank-transfer-claim'))).data;
}

export async function confirmRiderPayment(rideId: string, expectedTotalVnd: number): Promise<unknown> {
  return (await apiClient.post<unknown>(ridePath(rideId, '/rider-payment'), { expectedTotalVnd })).data;
}

/**
 * Stores the rider's rating of their driver; the last rating counts. If no answer comes, the ride is read to see
 * whether it has the rating.
 */
export async function rateDriver(rideId: string, rating: DriverRating): Promise<void> {
  const isSameSession = captureApiAuthSession();
  try {
    await apiClient.post<unknown>(ridePath(rideId, '/rate'), rating);
  } catch (failure) {
    const ride = !wasRefused(failure) && isSameSession() ? await readRideBack(rideId) : null;
    if (!ride) throw failure;
    // Not `failure` itself: the connection is back, so the rider would read nothing about it.
    if (!hasRating(ride, rating)) throw new Error('The rating has not arrived.');
  }
}
