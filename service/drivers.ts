// The driver's record.
import { z } from 'zod';
import {
  type Account,
  accountById,
  accountField,
  BIKE_DRIVER_PHONE,
  CAR_DRIVER_PHONE,
  findAccount,
  profileOf,
} from './base/accounts.ts';
import { timeText } from './base/clock.ts';
import { time } from './base/fields.ts';
import type { Resource } from './base/routes.ts';
import { sendEvent } from './base/sockets.ts';
import { keep } from './base/state.ts';
import { transferQr } from './base/transferQr.ts';
import { storePicture } from './base/uploads.ts';
import { dossierOf, needsDriver } from './dossier/dossier.ts';
import { legalAcceptances } from './legal.ts';
import { vehicleKey } from './vehicles.ts';
import { driverWalletOf } from './wallets.ts';

/** A rider's rating of a ride. */
export interface Rating {
  liked: boolean;
  /**
   * A rating may carry several tags. ratingFeedback adds one to the category of each, so the
   * category counts can add up to more than the number of ratings.
   */
  tags: string[];
  comment: string | null;
}

/**
 * Built by bankAccount(), which refuses a bank without a QR code, so bankQr is filled in whenever
 * that function returns.
 */
export interface BankAccount {
  bankName: string;
  bankAccount: string;
  bankAccountHolder: string;
  /** Path of the picture that the driver sent of its QR code. */
  bankQr: string;
}

/**
 * The shape of a refusal, used both to derive the type of the field in Driver and to check the
 * value that is set. Unknown keys are rejected, and minTopupVnd cannot be zero, so eligibilityOf
 * may test it for truthiness.
 */
const onlineRefusal = z.strictObject({
  code: z.string().min(1),
  error: z.string().min(1),
  minTopupVnd: z.int().positive().optional(),
  profileNeedsSupplement: z.boolean().optional(),
});

/** What the service knows of a driver besides the account. */
export interface Driver {
  /**
   * The key of the record in the map. The answer to the app leaves it out and carries the
   * account's own id instead.
   */
  accountId: string;
  isOnline: boolean;
  autoAcceptEnabled: boolean;
  adminForcedOfflineAt: string | null;
  /** Set by a test: why the driver may not go online. */
  onlineRefusal: z.infer<typeof onlineRefusal> | null;
  /**
   * Forcing a driver offline sets this only if the driver was online at that moment.
   */
  lastOfflineAt: string | null;
  verificationSelfieAt: string | null;
  verificationSelfieUrl: string | null;
  /**
   * Decides servicePreferences, so change it through changeVehicle to keep the two in step.
   */
  vehicleType: string;
  licensePlate: string | null;
  vehicleBrand: string | null;
  vehicleModel: string | null;
  /**
   * Counted apart from `ratings`, and the number that ratingFeedback reports. The bike driver of
   * the seed has 128 likes although the liked ratings there number 64 + 41 + 23 + 9 = 137.
   */
  likeCount: number;
  ratings: Rating[];
  servicePreferences: { serviceCode: string; eligible: boolean; enabled: boolean }[];
  destination: { lat: number; lng: number; address: string; expiresAt: string | null } | null;
  /** The last position that the driver's app reported. */
  position: { lat: number; lng: number; observedAt: string } | null;
  /** The account to which riders transfer their fares. */
  bank: BankAccount | null;
}

const state = keep('drivers', () => ({ drivers: new Map<string, Driver>() }));

/** The driver of an account. The record of a new driver starts with the values of their application. */
export function driverOf(account: Account): Driver {
  // Later calls return the same object, so callers change the stored record directly and need not
  // save it.
  const known = state.drivers.get(account.id);
  if (known) return known;
  // The application is read only while the record is created. A later change to it has no effect
  // here; that takes changeVehicle.
  const vehicleType = String(account.driverApplication?.vehicleType ?? 'BIKE');
  const driver: Driver = {
    accountId: account.id,
    isOnline: false,
    autoAcceptEnabled: false,
    adminForcedOfflineAt: null,
    onlineRefusal: null,
    lastOfflineAt: null,
    verificationSelfieAt: null,
    verificationSelfieUrl: null,
    vehicleType,
    licensePlate: null,
    vehicleBrand: null,
    vehicleModel: null,
    likeCount: 0,
    ratings: [],
    servicePreferences: servicePreferences(vehicleType),
    destination: null,
    position: null,
    bank: null,
  };
  state.drivers.set(account.id, driver);
  return driver;
}

/**
 * Builds the preferences anew with everything enabled, so what the driver had switched off for the
 * former vehicle is lost.
 */
export function changeVehicle(driver: Driver, vehicleType: string) {
  Object.assign(driver, { vehicleType, servicePreferences: servicePreferences(vehicleType) });
}

/** The kinds of rides that drivers can switch on and off: a bigger or better vehicle also takes the simpler ones. */
function servicePreferences(vehicleType: string): Driver['servicePreferences'] {
  // Every vehicle gets STANDARD, and at most one more code joins it: a type ending in _6 yields
  // STANDARD and CAR_4, BIKE_ELECTRIC yields STANDARD and BIKE_PLUS, and CAR_GAS_4 yields STANDARD
  // alone.
  const codes = ['STANDARD'];
  if (vehicleType.endsWith('_6')) codes.push('CAR_4');
  if (vehicleType === 'BIKE_PLUS' || vehicleType === 'BIKE_ELECTRIC') codes.push('BIKE_PLUS');
  return codes.map((serviceCode) => ({ serviceCode, eligible: true, enabled: true }));
}

export function bankAccount(bankName: string, bankAccount: string, bankAccountHolder: string): BankAccount {
  const picture = transferQr({ bankName, bankAccount });
  // Throws before anything is stored, so a bank without a code leaves no picture behind.
  if (!picture) throw new Error(`No QR code leads to ${bankName}.`);
  const bankQr = storePicture('receiving-qr', picture);
  return { bankName, bankAccount, bankAccountHolder, bankQr };
}

/** Ratings with one tag each; `said` tells how often each tag was given. */
const ratings = (liked: boolean, said: Record<string, number>): Rating[] =>
  Object.entries(said).flatMap(([tag, times]) =>
    Array.from({ length: times }, () => ({ liked, tags: [tag], comment: null })),
  );

/**
 * Holds just the drivers whose record driverOf has already created. The array is a fresh copy, but
 * the records in it are the stored ones.
 */
export const allDrivers = () => [...state.drivers.values()];

/**
 * Any type that does not start with CAR counts as a bike.
 */
const vehicleCategoryOf = (vehicleType: string) => (vehicleType.startsWith('CAR') ? 'car' : 'bike');

/** Refusals that the driver's record does not show: the app gets them only when it asks to go online. */
const HIDDEN_REFUSALS = ['VERIFICATION_SELFIE_REQUIRED', 'DRIVER_FORCED_OFFLINE'];

/** Whether a driver may go online, and why not. */
export function eligibilityOf(driver: Driver) {
  // The first reason found wins: a refusal set by a test, then unfinished onboarding, then a
  // wallet in debt. A hidden refusal falls through to the later checks, so the record can say that
  // the driver may receive rides while one is set.
  const refusal = driver.onlineRefusal;
  if (refusal && !HIDDEN_REFUSALS.includes(refusal.code)) {
    const { code, error: message, minTopupVnd, profileNeedsSupplement = false } = refusal;
    return {
      canReceiveRides: false,
      code,
      message,
      profileNeedsSupplement,
      ...(minTopupVnd && { policy: { minTopupVnd } }),
    };
  }
  const account = accountById(driver.accountId);
  if (account?.driverOnboardingPending) {
    const dossier = dossierOf(account);
    // A driver without a dossier still has to fill one in, just like one whose dossier waits for
    // the driver. Otherwise the message says that approval is pending.
    const profileNeedsSupplement = !dossier || needsDriver(dossier);
    const message = profileNeedsSupplement
      ? 'Vui lòng hoàn tất hồ sơ tài xế để bắt đầu nhận chuyến.'
      : 'Hồ sơ của bạn đang chờ duyệt. Bạn có thể bắt đầu nhận chuyến khi hồ sơ được duyệt.';
    return { canReceiveRides: false, code: 'COMPLIANCE_REQUIRED', message, profileNeedsSupplement };
  }
  // A balance of exactly zero still lets the driver receive rides.
  if (driverWalletOf(driver.accountId).balance < 0) {
    const message = 'Ví tài xế đang âm. Vui lòng nạp tiền để tiếp tục nhận chuyến.';
    return { canReceiveRides: false, code: 'WALLET_DEBT', message, profileNeedsSupplement: false };
  }
  return { canReceiveRides: true, code: null, message: null, profileNeedsSupplement: false };
}

export const drivers: Resource = {
  seed() {
    const bike = findAccount('driver', BIKE_DRIVER_PHONE);
    const car = findAccount('driver', CAR_DRIVER_PHONE);
    if (!bike || !car) return;
    Object.assign(driverOf(bike), {
      licensePlate: '59X3-123.45',
      vehicleBrand: 'Honda',
      vehicleModel: 'Wave Alpha',
      likeCount: 128,
      ratings: [
        ...ratings(true, {
          'Tài xế thân thiện': 64,
          'Xe sạch sẽ': 41,
          'Tài xế tuân thủ an toàn giao thông': 23,
          'Cảm thấy thoải mái khi kết chuyến': 9,
        }),
        ...ratings(false, { 'Tài xế vi phạm an toàn giao thông': 3 }),
      ],
      bank: bankAccount('Vietcombank', '0071001234567', 'TRAN VAN HUNG'),
    });
    // Must come before driverOf(car): a new record takes its vehicle type from the application and
    // would otherwise start as BIKE, with the preferences of a bike.
    car.driverApplication = { vehicleType: 'CAR_GAS_4' };
    Object.assign(driverOf(car), {
      licensePlate: '51K-678.90',
      vehicleBrand: 'Toyota',
      vehicleModel: 'Vios',
      likeCount: 86,
      ratings: ratings(true, { 'Xe sạch sẽ': 52, 'Tài xế thân thiện': 37 }),
      bank: bankAccount('Techcombank', '19031234567890', 'LE QUOC BAO'),
    });
  },

  routes({ driver }) {
    driver.get('/drivers/me', {}, ({ account }) => driverRecord(account));
  },
};

accountField('adminForcedOfflineAt', time.nullable(), (account, adminForcedOfflineAt) => {
  const driver = driverOf(account);
  // Runs before the new value is stored and touches only a driver who is online, so forcing an
  // offline driver keeps the earlier lastOfflineAt. Clearing the field with null does not bring
  // the driver back online.
  if (driver.isOnline && adminForcedOfflineAt) Object.assign(driver, { isOnline: false, lastOfflineAt: timeText() });
  driver.adminForcedOfflineAt = adminForcedOfflineAt;
  sendEvent(account, 'driver:availabilityChanged');
});
accountField('onlineRefusal', onlineRefusal.nullable(), (account, refusal) => {
  driverOf(account).onlineRefusal = refusal;
  sendEvent(account, 'driver:availabilityChanged');
});
accountField('verificationSelfieAt', time.nullable(), (account, verificationSelfieAt) => {
  driverOf(account).verificationSelfieAt = verificationSelfieAt;
});
// Goes through changeVehicle because the preferences depend on the type. The event follows the
// change, so an app that reloads on it finds the new values.
accountField('vehicleType', vehicleKey, (account, vehicleType) => {
  changeVehicle(driverOf(account), vehicleType);
  sendEvent(account, 'driver:availabilityChanged');
});

/**
 * Groups ratings by tag, in the order in which the tags first appear. The seeded bike driver gets
 * totalRatings 128 + 3 = 131 and five categories with the counts 64, 41, 23, 9 and 3.
 */
function ratingFeedback(likeCount: number, ratings: Rating[]) {
  const categories = new Map<string, { tag: string; label: string; count: number; liked: boolean }>();
  for (const { liked, tags } of ratings) {
    for (const tag of tags) {
      // The first rating with a tag decides whether its category is marked as liked; later ones
      // only raise the count.
      const category = categories.get(tag) ?? { tag, label: tag, count: 0, liked };
      category.count += 1;
      categories.set(tag, category);
    }
  }
  // Counts ratings, not tags, so a dislike with two tags adds one to the total.
  const dislikeCount = ratings.filter((rating) => !rating.liked).length;
  return { totalRatings: likeCount + dislikeCount, likeCount, categories: [...categories.values()] };
}

/**
 * Without a destination the four keys are still there, each null.
 */
export const destinationFields = (destination: Driver['destination']) => ({
  destinationLat: destination?.lat ?? null,
  destinationLng: destination?.lng ?? null,
  destinationAddress: destination?.address ?? null,
  destinationExpiresAt: destination?.expiresAt ?? null,
});

function driverRecord(account: Account) {
  // The fields named here are taken out of the spread below: some return in another shape, while
  // position, bank and the raw onlineRefusal stay out of the answer. A field newly added to Driver
  // goes to the app unless it is named here too.
  const { accountId, destination, vehicleBrand, vehicleModel, position, bank, ratings, onlineRefusal, ...driver } =
    driverOf(account);
  const { id, name, phone, avatar, referralCode, privacyPolicyVersion, privacyPolicyAcceptedAt } = profileOf(account);
  // Null leaves `onboarding` out of the answer altogether, whereas false sends it with pending
  // false.
  const pending = account.driverOnboardingPending;
  return {
    ...driver,
    id,
    name,
    phone,
    avatar,
    referralCode,
    privacyPolicyVersion,
    privacyPolicyAcceptedAt,
    ...(pending === null ? {} : { onboarding: { pending, version: 2 } }),
    eligibility: eligibilityOf(driverOf(account)),
    ratingFeedback: ratingFeedback(driver.likeCount, ratings),
    vehicleCategory: vehicleCategoryOf(driver.vehicleType),
    registrationProfile: { vehicleBrand, vehicleModel },
    ...destinationFields(destination),
    legalAcceptances: legalAcceptances(account),
  };
}
