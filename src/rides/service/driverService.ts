import { fieldsOf, requireRecord, requireRows, rowsIn, textIn } from '@/core/api/answerFields';
import { apiClient } from '@/core/api/apiClient';
import { createMemoryReadCache } from '@/core/api/memoryReadCache';
import { pathId } from '@/core/api/pathId';
import { isRecord } from '@/core/api/readFields';
import { readInSession } from '@/core/api/readInSession';
import type { LatLng } from '@/core/geo/geoMath';
import { readRides, requireRides } from '../record/readRide';
import type { DispatchOffer, Time } from '../record/ride';
import type { CustomerOfferFocus, DriverCustomer } from './driverCustomer';
import { type DriverProfile, type DriverServicePreference, isSupportedDriverService } from './driverProfile';
import { uploadDriverKycImage, uploadDriverSelfie } from './driverUploads';
import { noteAutoAccept } from './knownAutoAccept';
import { readCustomers, requireDriver, requireOfferFocus, requireServicePreference } from './readDriver';

/** A change of the driver's private data that an operator decides on. */
export interface DriverProfileChangeRequest {
  /** PRIVATE_PROFILE, or a kind that concerns the vehicle. */
  kind: string;
  status: string;
  requestedFields: string[];
  payload: { privatePatch: Record<string, unknown> };
}

const OPEN_STATUSES = ['PENDING', 'REQUIRES_KYC', 'KYC_SUBMITTED'];

/** Whether the request waits for an operator's decision. */
export const isOpenChangeRequest = ({ status }: DriverProfileChangeRequest): boolean => OPEN_STATUSES.includes(status);

interface OnlineOptions {
  signal?: AbortSignal;
  /** The app goes back online by itself, without a press of the driver. */
  resumeAfterDisconnect?: boolean;
  /** The `adminForcedOfflineAt` that the driver has seen. */
  seenAdminForcedOfflineAt?: Time | null;
}

interface LocationReport {
  shareWithRider?: boolean;
  accuracy?: number;
  sampledAt?: number;
  rideId?: string;
  deliveryId?: string;
  deliveryRunId?: string;
  /** Positions measured during the trip that the server does not have yet. */
  travelFixes?: readonly (LatLng & { accuracy: number; sampledAt: number })[];
}

const CHANGE_REQUESTS = '/drivers/me/profile-change-requests';

function readChangeRequest(row: unknown): DriverProfileChangeRequest | null {
  const { kind, status, requestedFields, payload } = fieldsOf(row);
  if (!textIn(status)) return null;
  return {
    kind: textIn(kind) ?? '',
    status: textIn(status) ?? '',
    requestedFields: rowsIn(requestedFields, textIn),
    payload: { privatePatch: fieldsOf(fieldsOf(payload).privatePatch) },
  };
}

// Keeps no answers: it only lets simultaneous readers share one request.
const profileReads = createMemoryReadCache<DriverProfile>(0);

const readProfile = async (options?: { signal?: AbortSignal; silent?: boolean }): Promise<DriverProfile> => {
  const silence = options?.silent ? { skipNetworkNotice: true, skipTransientReadRetry: true } : {};
  const request = { signal: options?.signal, ...silence };
  const { data } = await readInSession(() => apiClient.get<unknown>('/drivers/me', request));
  const driver = requireDriver(data);
  noteAutoAccept(driver);
  return driver;
};

/** The driver's own record, and the settings in it. */
export const driverService = {
  getMe: (options?: { signal?: AbortSignal; silent?: boolean }): Promise<DriverProfile> =>
    options?.signal ? readProfile(options) : profileReads.get(() => readProfile(options)),

  /** The next `getMe` sends a new request, even if one is still running. */
  invalidateProfile: (): void => profileReads.clear(),

  async setOnline(
    isOnline: boolean,
    location?: LatLng | null,
    { signal, resumeAfterDisconnect = false, seenAdminForcedOfflineAt }: OnlineOptions = {},
  ): Promise<{ isOnline: boolean; autoAcceptEnabled: boolean; offers: DispatchOffer[] }> {
    const wish = isOnline && {
      lat: location?.lat,
      lng: location?.lng,
      resumeAfterDisconnect,
      seenAdminForcedOfflineAt: seenAdminForcedOfflineAt ?? undefined,
    };
    const options = { signal, skipNetworkNotice: true };
    const { data } = await apiClient.patch('/drivers/me/online', { isOnline, ...wish }, options);
    profileReads.clear();
    noteAutoAccept(data);
    const answer = fieldsOf(data);
    return {
      isOnline: answer.isOnline === true,
      autoAcceptEnabled: answer.autoAcceptEnabled === true,
      offers: readRides(answer.offers),
    };
  },

  async setAutoAccept(autoAcceptEnabled: boolean): Promise<{ autoAcceptEnabled: boolean }> {
    const { data } = await apiClient.patch('/drivers/me/auto-accept', { autoAcceptEnabled });
    profileReads.clear();
    noteAutoAccept(data);
    const answer = fieldsOf(data).autoAcceptEnabled;
    if (typeof answer !== 'boolean') throw new Error('The answer does not tell whether rides are accepted.');
    return { autoAcceptEnabled: answer };
  },

  async setDestination(
    destination: { enabled: false } | { enabled: true; lat: number; lng: number; address: string },
    signal?: AbortSignal,
  ): Promise<void> {
    await apiClient.patch('/drivers/me/destination', destination, { signal });
  },

  async setServicePreference(code: string, enabled: boolean): Promise<DriverServicePreference> {
    if (!isSupportedDriverService(code)) throw new Error('Dịch vụ đã ngưng hỗ trợ.');
    const { data } = await apiClient.patch<unknown>(`/drivers/me/service-preferences/${code}`, { enabled });
    profileReads.clear();
    return requireServicePreference(data);
  },

  /** All offers that this driver could accept now. An answer without `offers` means that there are none. */
  async fetchOpenOffers(): Promise<DispatchOffer[]> {
    const { data } = await apiClient.get<unknown>('/drivers/me/offers');
    return isRecord(data) && data.offers == null ? [] : requireRides(fieldsOf(data).offers);
  },

  async customers(signal?: AbortSignal): Promise<{ customers: DriverCustomer[] }> {
    return { customers: readCustomers((await apiClient.get<unknown>('/drivers/me/customers', { signal })).data) };
  },

  /** Asks the server to offer a customer's ride to this driver. */
  async focusCustomerOffer(riderId: string): Promise<CustomerOfferFocus> {
    const path = `/drivers/me/customers/${pathId(riderId)}/focus-offer`;
    return requireOfferFocus((await apiClient.post<unknown>(path)).data);
  },

  async updateLocation(lat: number, lng: number, report: LocationReport = {}): Promise<void> {
    const body = { ...report, lat, lng, shareWithRider: report.shareWithRider === true };
    // No notice: a lost report does not matter, because the next one replaces it.
    await apiClient.patch('/drivers/me/location', body, { skipNetworkNotice: true });
  },

  async listProfileChangeRequests(signal?: AbortSignal): Promise<DriverProfileChangeRequest[]> {
    const { items } = fieldsOf((await apiClient.get<unknown>(CHANGE_REQUESTS, { signal })).data);
    return requireRows(items, readChangeRequest);
  },

  async requestPrivateProfileChange(
    change: { changes: Record<string, unknown>; reason: string },
    signal?: AbortSignal,
  ): Promise<DriverProfileChangeRequest> {
    const body = { kind: 'PRIVATE_PROFILE', ...change };
    const { data } = await apiClient.post<unknown>(CHANGE_REQUESTS, body, { signal });
    return requireRecord(data, readChangeRequest);
  },

  uploadBankQr: uploadDriverKycImage,
  uploadVerificationSelfie: uploadDriverSelfie,

  /** Submits an uploaded selfie as today's. Fails unless the server confirms this very picture. */
  async submitVerificationSelfie(
    imageUrl: string,
    signal?: AbortSignal,
  ): Promise<{ ok: true; verificationSelfieUrl: string; verificationSelfieAt: Time }> {
    const options = { signal, timeout: 15_000 };
    const { data } = await apiClient.post('/drivers/me/verification-selfie', { imageUrl }, options);
    const isSaved =
      data?.ok === true &&
      data.verificationSelfieUrl === imageUrl &&
      !Number.isNaN(Date.parse(data.verificationSelfieAt));
    if (!isSaved) throw new Error('Máy chủ chưa xác nhận lưu ảnh xác minh. Vui lòng thử lại.');
    return data;
  },
};
