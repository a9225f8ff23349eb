import { StyleSheet, View } from 'react-native';
import { DRIVER_CAR_PASSENGERS, DRIVER_FUEL_OPTIONS } from '@/core/text/driverRegistrationRules';
import type { FieldErrors } from '@/core/text/validators';
import { vietnamDateKey } from '@/core/text/vietnamDay';
import { AccountEditTextField } from '@/ui/forms/AccountEditTextField';
import { KeyboardFormAnchor } from '@/ui/forms/KeyboardForm';
import { RegistrationChoices } from '@/ui/forms/RegistrationChoices';
import { useEntryInputFocus } from '@/ui/forms/useEntryInputFocus';
import { SearchableSelectField } from '@/ui/pickers/SearchableSelectField';
import { RegistrationReferralField } from '../registration/RegistrationReferralField';
import {
  type ApplicantInformation,
  DRIVER_APPLICANT_GENDER_OPTIONS,
  DRIVER_APPLICANT_INFORMATION_FIELDS,
  formatApplicantDateInput,
} from './applicantInformation';
import type { BasicDriverDraft, BasicDriverStep } from './basicDriverDraft';
import { REGISTRATION_OPERATING_REGIONS, registrationOperatingRegion } from './operatingRegions';

interface StepProps {
  value: BasicDriverDraft;
  errors: FieldErrors;
  disabled: boolean;
  onChange: (patch: Partial<BasicDriverDraft>) => void;
}

/** The fields of one step of the driver's sign-up form. */
export function DriverBasicRegistrationFields({ step, ...fields }: StepProps & { step: BasicDriverStep }) {
  return <View style={styles.fields}>{step === 0 ? <VehicleFields {...fields} /> : <PersonFields {...fields} />}</View>;
}

const BIKE_OR_CAR = [
  { key: 'bike', label: 'Xe máy' },
  { key: 'car', label: 'Ô tô' },
] as const;

const PASSENGERS = DRIVER_CAR_PASSENGERS.map(({ key, label }) => ({ key: String(key), label }));

function VehicleFields({ value, errors, disabled, onChange }: StepProps) {
  const { information, vehicleCategory } = value;
  const { operatingProvince } = information;
  return (
    <>
      <KeyboardFormAnchor id="operatingProvince">
        <SearchableSelectField
          label="Khu vực"
          required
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
          options={BIKE_OR_CAR}
          value={vehicleCategory}
          error={errors.vehicleCategory}
          disabled={disabled}
          onChange={(key) => onChange({ vehicleCategory: key as BasicDriverDraft['vehicleCategory'] })}
        />
      </KeyboardFormAnchor>
      {vehicleCategory === 'bike' && (
        <FuelField
          field="bikeFuelType"
          value={value.bikeFuelType}
          error={errors.bikeFuelType}
          disabled={disabled}
          onChange={onChange}
        />
      )}
      {vehicleCategory === 'car' && (
        <>
          <KeyboardFormAnchor id="passengers">
            <RegistrationChoices
              label="Số khách"
              options={PASSENGERS}
              value={value.passengers === null ? null : String(value.passengers)}
              error={errors.passengers}
              disabled={disabled}
              onChange={(key) => onChange({ passengers: Number(key) as BasicDriverDraft['passengers'] })}
            />
          </KeyboardFormAnchor>
          <FuelField
            field="fuelType"
            value={value.fuelType}
            error={errors.fuelType}
            disabled={disabled}
            onChange={onChange}
          />
        </>
      )}
    </>
  );
}

interface FuelFieldProps extends Pick<StepProps, 'disabled' | 'onChange'> {
  field: 'bikeFuelType' | 'fuelType';
  value: BasicDriverDraft['fuelType'];
  error?: string;
}

function FuelField({ field, onChange, ...choices }: FuelFieldProps) {
  return (
    <KeyboardFormAnchor id={field}>
      <RegistrationChoices
        label="Nhiên liệu"
        options={DRIVER_FUEL_OPTIONS}
        onChange={(fuel) => onChange({ [field]: fuel })}
        {...choices}
      />
    </KeyboardFormAnchor>
  );
}

function PersonFields({ value, errors, disabled, onChange }: StepProps) {
  const { information } = value;
  const nameInput = useEntryInputFocus(!disabled);
  const field = (key: keyof ApplicantInformation, clean = (text: string) => text) => ({
    label: DRIVER_APPLICANT_INFORMATION_FIELDS.find((known) => known.key === key)?.label ?? '',
    maxLength: DRIVER_APPLICANT_INFORMATION_FIELDS.find((known) => known.key === key)?.maxLength,
    required: true,
    value: information[key],
    error: errors[key],
    editable: !disabled,
    onChangeText: (text: string) => onChange({ information: { ...information, [key]: clean(text) } }),
  });

  return (
    <>
      <KeyboardFormAnchor id="fullName">
        <AccountEditTextField {...field('fullName')} inputRef={nameInput} autoComplete="name" />
      </KeyboardFormAnchor>
      <KeyboardFormAnchor id="email">
        <AccountEditTextField
          label="Gmail"
          required
          value={value.email}
          error={errors.email}
          editable={!disabled}
          onChangeText={(email) => onChange({ email })}
          placeholder="ten@gmail.com"
          keyboardType="email-address"
          autoCapitalize="none"
          autoCorrect={false}
          maxLength={255}
        />
      </KeyboardFormAnchor>
      <KeyboardFormAnchor id="idNumber">
        <AccountEditTextField {...field('idNumber', idDigits)} maxLength={undefined} keyboardType="number-pad" />
      </KeyboardFormAnchor>
      <KeyboardFormAnchor id="dateOfBirth">
        <AccountEditTextField
          {...field('dateOfBirth', formatApplicantDateInput)}
          date
          placeholder="DD/MM/YYYY"
          maximumDate={vietnamDateKey()}
        />
      </KeyboardFormAnchor>
      <KeyboardFormAnchor id="gender">
        <RegistrationChoices
          label="Giới tính"
          stacked
          singleRow
          options={DRIVER_APPLICANT_GENDER_OPTIONS}
          value={information.gender}
          error={errors.gender}
          disabled={disabled}
          onChange={(gender) => onChange({ information: { ...information, gender } })}
        />
      </KeyboardFormAnchor>
      <KeyboardFormAnchor id="referralCode">
        <RegistrationReferralField
          value={value.referralCode}
          checking={disabled}
          error={errors.referralCode}
          onChange={(referralCode) => onChange({ referralCode })}
        />
      </KeyboardFormAnchor>
    </>
  );
}

/** Also takes a number that was pasted with blanks. */
const idDigits = (text: string) => text.replace(/[^0-9]/g, '').slice(0, 12);

const styles = StyleSheet.create({ fields: { gap: 16, marginBottom: 16 } });
