import { type FieldErrors, validators } from '@/core/text/validators';
import { restoreRegistrationReferralCode } from '@/wallet/invite/inviteCodes';
import type { ReferralLink } from '@/wallet/invite/pendingReferral';
import {
  type ApplicantInformation,
  driverApplicantInformationDraft,
  validateDriverApplicantInformationFields,
} from './applicantInformation';
import { registrationOperatingRegion } from './operatingRegions';

type Fuel = 'GASOLINE' | 'ELECTRIC';

/**
 * The sign-up form of a driver, as filled in so far. A change of the category keeps the choices of the other one; only
 * those of the chosen category are checked and sent.
 */
export interface BasicDriverDraft {
  information: ApplicantInformation;
  email: string;
  referralCode: string;
  /** Epoch ms at which the user or an invite link last set the referral code. */
  referralEditedAt?: number;
  vehicleCategory: 'bike' | 'car' | null;
  bikeFuelType: Fuel | null;
  /** Of a car. */
  fuelType: Fuel | null;
  /** Of a car. */
  passengers: 4 | 6 | null;
}

/** 0: region and vehicle; 1: personal information. */
export type BasicDriverStep = 0 | 1;

export function basicDriverDraft(): BasicDriverDraft {
  return {
    information: driverApplicantInformationDraft(),
    email: '',
    referralCode: '',
    vehicleCategory: null,
    bikeFuelType: null,
    fuelType: null,
    passengers: null,
  };
}

/** The draft for a reopened form. Fields that cannot be read start empty. */
export function restoreBasicDriverDraft(stored: unknown, referral?: ReferralLink | null): BasicDriverDraft {
  const draft = typeof stored === 'object' ? (stored as Record<string, unknown> | null) : null;
  const referralEditedAt = Number.isFinite(draft?.referralEditedAt) ? (draft?.referralEditedAt as number) : undefined;
  const referralCode = restoreRegistrationReferralCode(
    draft && { referralCode: draft.referralCode, referralEditedAt },
    referral,
  );
  if (!draft) return { ...basicDriverDraft(), referralCode };

  const information = driverApplicantInformationDraft(draft.information);
  return {
    information: {
      ...information,
      operatingProvince: registrationOperatingRegion(information.operatingProvince)
        ? information.operatingProvince
        : '',
    },
    email: typeof draft.email === 'string' ? draft.email : '',
    referralCode,
    ...(referralEditedAt !== undefined && { referralEditedAt }),
    vehicleCategory: oneOf(['bike', 'car'], draft.vehicleCategory),
    bikeFuelType: oneOf(FUELS, draft.bikeFuelType) ?? fuelOfBikeClass(draft.bikeVehicleClass),
    fuelType: oneOf(FUELS, draft.fuelType),
    passengers: oneOf([4, 6], draft.passengers),
  };
}

const FUELS = ['GASOLINE', 'ELECTRIC'] as const;

function oneOf<const Value>(values: readonly Value[], stored: unknown): Value | null {
  return values.find((value) => value === stored) ?? null;
}

/** Drafts of older versions name the class of a motorbike instead of its fuel. */
function fuelOfBikeClass(bikeClass: unknown): Fuel | null {
  if (bikeClass === 'ELECTRIC') return 'ELECTRIC';
  return bikeClass === 'MANUAL' || bikeClass === 'SCOOTER' ? 'GASOLINE' : null;
}

export function validateBasicDriverStep(draft: BasicDriverDraft, step: number): FieldErrors {
  if (step === 0) return vehicleErrors(draft);
  return step === 1 ? personErrors(draft) : {};
}

function vehicleErrors({ information, vehicleCategory, ...draft }: BasicDriverDraft): FieldErrors {
  const errors: FieldErrors = {};
  if (!registrationOperatingRegion(information.operatingProvince)) {
    errors.operatingProvince = 'Chọn TP. Hồ Chí Minh hoặc Hà Nội.';
  }
  if (!vehicleCategory) errors.vehicleCategory = 'Chọn loại tài xế.';
  if (vehicleCategory === 'bike' && !draft.bikeFuelType) errors.bikeFuelType = 'Chọn nhiên liệu.';
  if (vehicleCategory === 'car' && !draft.fuelType) errors.fuelType = 'Chọn nhiên liệu.';
  if (vehicleCategory === 'car' && !draft.passengers) errors.passengers = 'Chọn số khách.';
  return errors;
}

function personErrors({ information, email, referralCode }: BasicDriverDraft): FieldErrors {
  const errors = validateDriverApplicantInformationFields(information, [
    'fullName',
    'idNumber',
    'dateOfBirth',
    'gender',
  ]);
  const emailError = validators.email(email);
  if (emailError) errors.email = emailError;
  const code = referralCode.trim();
  if (code && !/^[A-Z0-9]{4,32}$/i.test(code)) errors.referralCode = 'Kiểm tra mã giới thiệu.';
  return errors;
}
