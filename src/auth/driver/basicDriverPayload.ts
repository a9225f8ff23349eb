/*
 * Turns the draft into the request body that registers a driver. Region, birth date and vehicle
 * are derived first, then both form steps are validated again, and one exception covers every
 * failure, so a caller gets a whole application or none.
 */
import type { DriverApplication } from '@/core/signIn/registrationRequests';
import { selectedDriverCarType } from '@/core/text/driverRegistrationRules';
import { applicantBirthDateIso } from './applicantInformation';
import { type BasicDriverDraft, validateBasicDriverStep } from './basicDriverDraft';
import { registrationOperatingRegion } from './operatingRegions';

/** Builds the application from a complete draft. Throws if the draft is incomplete. `extra` overrides the draft. */
export function basicDriverPayload(
  draft: BasicDriverDraft,
  phone: string,
  phoneVerificationProof: string,
  extra: Partial<DriverApplication> = {},
): DriverApplication {
  const { information } = draft;
  const operatingProvince = registrationOperatingRegion(information.operatingProvince);
  const dateOfBirth = applicantBirthDateIso(information.dateOfBirth);
  const vehicle = vehicleOf(draft);
  const hasErrors = [0, 1].some((step) => Object.keys(validateBasicDriverStep(draft, step)).length > 0);
  if (hasErrors || !operatingProvince || !dateOfBirth || !vehicle) throw new Error('Kiểm tra lại thông tin đăng ký.');

  // A code typed as " ab12 " is sent as "AB12". A blank one becomes an empty string, whose spread
  // below adds no referralCode field.
  const referralCode = draft.referralCode.trim().toUpperCase();
  return {
    phone,
    phoneVerificationProof,
    email: draft.email.trim(),
    applicantInformation: {
      fullName: information.fullName.trim(),
      idNumber: information.idNumber.trim(),
      dateOfBirth,
      gender: information.gender,
      operatingProvince,
    },
    ...vehicle,
    ...(referralCode && { referralCode }),
    ...extra,
  };
}

type Vehicle = Pick<DriverApplication, 'vehicleType' | 'fuelType' | 'vehicleSelection' | 'bikeVehicleClass'>;

/**
 * Reads only the choices of the chosen category. A null category takes the bike path, so the
 * caller must also check the errors of step 0, which reject it.
 */
function vehicleOf({ vehicleCategory, bikeFuelType, fuelType, passengers }: BasicDriverDraft): Vehicle | null {
  if (vehicleCategory === 'car') {
    if (!fuelType || !passengers) return null;
    const vehicleType = selectedDriverCarType(fuelType, passengers);
    return { vehicleType, fuelType, vehicleSelection: { fuelType, passengers } };
  }
  if (!bikeFuelType) return null;
  // GASOLINE is sent as MANUAL, and fuelOfBikeClass maps that back to GASOLINE.
  const bikeVehicleClass = bikeFuelType === 'ELECTRIC' ? 'ELECTRIC' : 'MANUAL';
  return { vehicleType: 'BIKE', fuelType: bikeFuelType, bikeVehicleClass };
}
