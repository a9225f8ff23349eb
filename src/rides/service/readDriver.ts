import { fieldsOf, requireRecord, requireRows } from '@/core/api/answerFields';
import {
  flag,
  isRecord,
  isTrue,
  list,
  number,
  type Readers,
  readFields,
  record,
  requiredText,
  text,
  time,
} from '@/core/api/readFields';
import { readLegalAcceptance } from '@/legal/readLegalAcceptance';
import type { CustomerOfferFocus, DriverCustomer, DriverCustomerRide } from './driverCustomer';
import type { DriverEligibility, DriverProfile, DriverServicePreference } from './driverProfile';

const ELIGIBILITY: Readers<DriverEligibility> = {
  canReceiveRides: isTrue,
  code: text,
  message: text,
  policy: record({ minTopupVnd: number }),
  profileNeedsSupplement: flag,
};

const SERVICE_PREFERENCE: Readers<DriverServicePreference> = {
  serviceCode: requiredText,
  eligible: isTrue,
  enabled: isTrue,
};

const FEEDBACK = {
  totalRatings: number,
  likeCount: number,
  categories: list(
    record({ tag: requiredText, label: requiredText, count: (value) => number(value) ?? 0, liked: isTrue }),
  ),
};

const DRIVER: Readers<DriverProfile> = {
  id: requiredText,
  name: text,
  phone: text,
  avatar: text,
  referralCode: text,
  likeCount: number,
  isOnline: flag,
  autoAcceptEnabled: isTrue,
  adminForcedOfflineAt: time,
  lastOfflineAt: time,
  verificationSelfieAt: time,
  verificationSelfieUrl: text,
  onboarding: record({ pending: isTrue, version: (value) => number(value) ?? 0 }),
  eligibility: record(ELIGIBILITY),
  vehicleType: text,
  vehicleCategory: text,
  licensePlate: text,
  registrationProfile: record({ vehicleBrand: text, vehicleModel: text }),
  servicePreferences: list(record(SERVICE_PREFERENCE)),
  destinationLat: number,
  destinationLng: number,
  destinationAddress: text,
  destinationExpiresAt: time,
  privacyPolicyVersion: text,
  privacyPolicyAcceptedAt: time,
  legalAcceptances: list(readLegalAcceptance),
  ratingFeedback: record(FEEDBACK),
};

/** Reads the driver's own record. Fails if the answer holds none, or one without an id. */
export const requireDriver = (answer: unknown): DriverProfile => requireRecord(answer, record(DRIVER), 'id');

/** Reads the setting of one service. Fails if the answer does not say whether the service is on. */
export function requireServicePreference(answer: unknown): DriverServicePreference {
  const preference = isRecord(answer) ? readFields(answer, SERVICE_PREFERENCE) : null;
  const { eligible, enabled } = fieldsOf(answer);
  if (!preference?.serviceCode || typeof eligible !== 'boolean' || typeof enabled !== 'boolean') {
    throw new Error('The answer does not tell whether the service is on.');
  }
  return preference;
}

const CUSTOMER_RIDE: Readers<DriverCustomerRide> = {
  id: requiredText,
  status: requiredText,
  driverId: text,
  scheduledAt: time,
  scheduledEligibilityWaiting: flag,
  scheduledContractWaiting: flag,
  tapMode: text,
  offerId: text,
  offerLive: flag,
  offerExpiresAt: time,
};

const CUSTOMER: Readers<DriverCustomer> = {
  id: requiredText,
  rider: (value) => readFields(isRecord(value) ? value : {}, { id: requiredText, name: text, phone: text }),
  activeRide: (value) => record(CUSTOMER_RIDE)(value) ?? null,
};

const OFFER_FOCUS: Readers<CustomerOfferFocus> = {
  rideId: requiredText,
  offerId: requiredText,
  offerExpiresAt: time,
};

/**
 * Reads the list of customers. The answer is the list itself or a record with it; a record without a list means that
 * there are none. Customers without an id are left out.
 */
export const readCustomers = (answer: unknown): DriverCustomer[] =>
  requireRows(isRecord(answer) ? (answer.customers ?? []) : answer, (row) => {
    const customer = record(CUSTOMER)(row);
    return customer?.id && customer.rider.id ? customer : null;
  });

/** Reads the offer that the driver asked for. Fails if the answer names none. */
export function requireOfferFocus(answer: unknown): CustomerOfferFocus {
  const offer = isRecord(answer) ? readFields(answer, OFFER_FOCUS) : null;
  if (!offer?.rideId || !offer.offerId) throw new Error('The answer names no offer.');
  return offer;
}
