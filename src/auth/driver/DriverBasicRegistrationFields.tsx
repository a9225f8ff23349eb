/*
 * Draws the inputs of the driver's sign-up form, the vehicle questions in step 0 and the personal
 * ones otherwise. It keeps no draft of its own: the parent passes the draft, the errors and the
 * lock down, and each change goes back up as a patch through `onChange`. Most questions about the
 * vehicle depend on the chosen category, so the set of inputs changes while the driver answers.
 * Every input sits in a `KeyboardFormAnchor` whose id is also the key of its error, and the two
 * have to stay equal when a field is renamed.
 */
import { StyleSheet, View } from 'react-native';
import { DRIVER_CAR_PASSENGERS, DRIVER_FUEL_OPTIONS } from '@/core/text/driverRegistrationRules';
import type { FieldErrors } from '@/core/text/validators';
import { vietnamDateKey } from '@/core/text/vietnamDay';
import { AccountEditTextField } from '@/ui/forms/AccountEditTextField';
import { FormField } from '@/ui/forms/FormField';
import { FieldLabel } from '@/ui/forms/FormRow';
import { KeyboardFormAnchor } from '@/ui/forms/KeyboardForm';
import { numberInput } from '@/ui/forms/numberInput';
import { RegistrationChoices } from '@/ui/forms/RegistrationChoices';
import { useEntryInputFocus } from '@/ui/forms/useEntryInputFocus';
import { SearchableSelectField } from '@/ui/pickers/SearchableSelectField';
import { RegistrationReferralField } from '../registration/RegistrationReferralField';
import {
  type ApplicantInformation,
  DRIVER_APPLICANT_GENDER_OPTIONS,
  DRIVER_APPLICANT_INFORMATION_FIELDS,
} from './applicantInformation';
import type { BasicDriverDraft, BasicDriverStep } from './basicDriverDraft';
import { REGISTRATION_OPERATING_REGIONS, registrationOperatingRegion } from './operatingRegions';

/**
 * A patch holds just the top-level draft fields that change. `information` is nested, so both
 * steps send it whole with one member replaced; a receiver that merges only the top level then
 * loses nothing.
 */
interface StepProps {
  value: BasicDriverDraft;
  errors: FieldErrors;
  disabled: boolean;
  onChange: (patch: Partial<BasicDriverDraft>) => void;
}

/** The fields of one step of the driver's sign-up form. */
export function DriverBasicRegistrationFields({ step, ...fields }: StepProps & { step: BasicDriverStep }) {
  // The two steps are different components, so a change of step unmounts one and mounts the other.
  // What the driver entered survives because it lives in the parent's draft.
  return <View style={styles.fields}>{step === 0 ? <VehicleFields {...fields} /> : <PersonFields {...fields} />}</View>;
}

/**
 * The keys are the values that the draft stores in `vehicleCategory`, and they also index
 * `fuelField` below. A new category needs an entry in both places.
 */
const BIKE_OR_CAR = [
  { key: 'bike', label: 'Xe máy' },
  { key: 'car', label: 'Ô tô' },
] as const;

/**
 * The draft stores the passenger count as a number, while the choices here use text keys. A count
 * of 6 becomes the key '6' and is turned back with `Number` when it is chosen.
 */
const PASSENGERS = DRIVER_CAR_PASSENGERS.map(({ key, label }) => ({ key: String(key), label }));

/**
 * Asks for the region and the category first. The passenger count appears for a car only, and the
 * fuel as soon as either category is chosen. Changing the category sends a patch with the category
 * alone, so answers given for the other vehicle stay in the draft and show again if the driver
 * switches back.
 */
function VehicleFields({ value, errors, disabled, onChange }: StepProps) {
  const { information, vehicleCategory, passengers } = value;
  const { operatingProvince } = information;
  // A motorbike and a car keep their fuel in separate draft fields, so an answer for one never
  // shows up as the answer for the other.
  const fuelField = { bike: 'bikeFuelType', car: 'fuelType' } as const;
  // This is the name of a draft field, not a fuel. For 'car' it is 'fuelType', which then serves
  // as anchor id, error key, value key and patch key. Without a category it is empty and the fuel
  // question is not drawn.
  const fuel = vehicleCategory && fuelField[vehicleCategory];

  // The region is translated for display only: a draft with 'Sài Gòn' shows 'TP Hồ Chí Minh', and
  // the draft itself changes once the driver picks an option. A text that matches no region is
  // passed on as it is. The `&&` in the passenger value keeps an unanswered count empty, since
  // `String(null)` would give the text 'null'.
  return (
    <>
      <KeyboardFormAnchor id="operatingProvince">
        <SearchableSelectField
          label="Khu vực"
          labelContent={<FieldLabel label="Khu vực" required style={styles.besideLabel} />}
          appearance="underline"
          options={REGISTRATION_OPERATING_REGIONS}
          value={registrationOperatingRegion(operatingProvince) ?? operatingProvince}
          error={errors.operatingProvince}
          disabled={disabled}
          onChange={(region) => onChange({ information: { ...information, operatingProvince: region } })}
        />
      </KeyboardFormAnchor>
      <KeyboardFormAnchor id="vehicleCategory">
        <RegistrationChoices
          label="Loại tài xế"
          labelContent={<FieldLabel label="Loại tài xế" required style={styles.besideLabel} />}
          options={BIKE_OR_CAR}
          value={vehicleCategory}
          error={errors.vehicleCategory}
          disabled={disabled}
          onChange={(key) => onChange({ vehicleCategory: key as BasicDriverDraft['vehicleCategory'] })}
        />
      </KeyboardFormAnchor>
      {vehicleCategory === 'car' && (
        <KeyboardFormAnchor id="passengers">
          <RegistrationChoices
            label="Số khách"
            labelContent={<FieldLabel label="Số khách" required style={styles.besideLabel} />}
            options={PASSENGERS}
            value={passengers && String(passengers)}
            error={errors.passengers}
            disabled={disabled}
            onChange={(key) => onChange({ passengers: Number(key) as BasicDriverDraft['passengers'] })}
          />
        </KeyboardFormAnchor>
      )}
      {fuel && (
        <KeyboardFormAnchor id={fuel}>
          <RegistrationChoices
            label="Nhiên liệu"
            labelContent={<FieldLabel label="Nhiên liệu" required style={styles.besideLabel} />}
            options={DRIVER_FUEL_OPTIONS}
            value={value[fuel]}
            error={errors[fuel]}
            disabled={disabled}
            onChange={(key) => onChange({ [fuel]: key })}
          />
        </KeyboardFormAnchor>
      )}
    </>
  );
}

/**
 * Name, ID number, birthday and gender belong to the nested `information` and go through
 * `changeInformation`. Email and referral code are top-level draft fields, so they call `onChange`
 * directly.
 */
function PersonFields({ value, errors, disabled, onChange }: StepProps) {
  const { information } = value;
  const nameInput = useEntryInputFocus(!disabled);
  // Copies the current object before replacing a member. A patch with the gender alone would drop
  // the name, ID number, birthday and region on a top-level merge.
  const changeInformation = (patch: Partial<ApplicantInformation>) =>
    onChange({ information: { ...information, ...patch } });

  // The ID number has no `value` of its own because `numberInput` supplies it, with the same limit
  // of 12 that the validation demands. The latest birthday offered is today in Vietnam, whatever
  // the time zone of the phone. The referral field has no `disabled` here; it learns of the lock
  // through `checking`.
  return (
    <>
      <KeyboardFormAnchor id="fullName">
        <FormField
          inputRef={nameInput}
          label={LABELS.fullName}
          required
          value={information.fullName}
          error={errors.fullName}
          editable={!disabled}
          onChangeText={(fullName) => changeInformation({ fullName })}
          autoComplete="name"
          wrapperStyle={styles.field}
        />
      </KeyboardFormAnchor>
      <KeyboardFormAnchor id="email">
        <FormField
          label="Gmail"
          required
          value={value.email}
          error={errors.email}
          editable={!disabled}
          onChangeText={(email) => onChange({ email })}
          placeholder="ten@gmail.com"
          keyboardType="email-address"
          autoComplete="email"
          autoCapitalize="none"
          autoCorrect={false}
          wrapperStyle={styles.field}
        />
      </KeyboardFormAnchor>
      <KeyboardFormAnchor id="idNumber">
        <FormField
          {...numberInput(information.idNumber, 12, (idNumber) => changeInformation({ idNumber }))}
          label={LABELS.idNumber}
          required
          error={errors.idNumber}
          editable={!disabled}
          wrapperStyle={styles.field}
        />
      </KeyboardFormAnchor>
      <KeyboardFormAnchor id="dateOfBirth">
        <AccountEditTextField
          label={LABELS.dateOfBirth}
          labelContent={<FieldLabel label={LABELS.dateOfBirth} required style={styles.besideLabel} />}
          date
          value={information.dateOfBirth}
          error={errors.dateOfBirth}
          editable={!disabled}
          onChangeText={(dateOfBirth) => changeInformation({ dateOfBirth })}
          maximumDate={vietnamDateKey()}
          style={styles.dateInput}
        />
      </KeyboardFormAnchor>
      <KeyboardFormAnchor id="gender">
        <RegistrationChoices
          label={LABELS.gender}
          labelContent={<FieldLabel label={LABELS.gender} required style={styles.besideLabel} />}
          stacked
          singleRow
          options={DRIVER_APPLICANT_GENDER_OPTIONS}
          value={information.gender}
          error={errors.gender}
          disabled={disabled}
          onChange={(gender) => changeInformation({ gender })}
        />
      </KeyboardFormAnchor>
      <KeyboardFormAnchor id="referralCode">
        <RegistrationReferralField
          value={value.referralCode}
          checking={disabled}
          error={errors.referralCode}
          onChange={(referralCode) => onChange({ referralCode })}
          wrapperStyle={styles.field}
        />
      </KeyboardFormAnchor>
    </>
  );
}

/**
 * Takes the labels from the shared field list, so they are worded in one place. The cast is needed
 * because `Object.fromEntries` forgets the key names; it also means that the compiler will not
 * notice a field of `ApplicantInformation` without an entry in the list, whose label would be
 * undefined. Standing below the components is fine, as they read it only when they render.
 */
const LABELS = Object.fromEntries(DRIVER_APPLICANT_INFORMATION_FIELDS.map(({ key, label }) => [key, label])) as Record<
  keyof ApplicantInformation,
  string
>;

/**
 * The container's gap of 16 separates the fields. Their own bottom margins are set to 0 so that
 * they don't add to it.
 */
const styles = StyleSheet.create({
  fields: { gap: 16, marginBottom: 16 },
  field: { marginBottom: 0 },
  besideLabel: { marginBottom: 0 },
  dateInput: { minHeight: 44 },
});
