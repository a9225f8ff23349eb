/*
 * Draws one field of the dossier as a fixed text, a pick list, a group of choices or a text input,
 * with the reason of a refusal below it. The key is tested before the kind of input, so a field
 * with its own control gets it whatever its `input` says. No value is held here: an edit goes up
 * through `onChange` with its field, and the control shows what the parent passes back.
 */
import { type ComponentRef, memo, type Ref } from 'react';
import { type KeyboardTypeOptions, StyleSheet, Text, type TextInput, View } from 'react-native';
import { editedContactPhone } from '@/core/text/vietnamPhone';
import { AccountEditTextField, AccountFieldLabel } from '@/ui/forms/AccountEditTextField';
import { CODE_TYPING } from '@/ui/forms/codeTyping';
import { stackedFormField } from '@/ui/forms/FormRow';
import { numberInput } from '@/ui/forms/numberInput';
import { RegistrationChoices } from '@/ui/forms/RegistrationChoices';
import { localCalendarDate } from '@/ui/pickers/calendarDates';
import { ACCOUNT_TYPOGRAPHY } from '@/ui/theme/appTheme';
import { COLORS } from '@/ui/theme/tokens';
import { driverOnboardingFieldLabel } from '../data/onboardingLabels';
import type { DossierField, DriverVehicleCategory } from '../fields/dossierRecords';
import { DriverDossierSelectField, isDriverDossierSelectField } from './DriverDossierSelectField';

interface Props {
  field: DossierField;
  /** The value in the draft. */
  value: string;
  /** False if the page's title already names the only field. */
  showLabel?: boolean;
  required: boolean;
  error?: string;
  disabled: boolean;
  category: DriverVehicleCategory;
  /** The vehicle's brand, which decides the models. */
  brand: string;
  onChange: (field: DossierField, text: string) => void;
  inputRef?: Ref<ComponentRef<typeof TextInput>>;
}

/** One field of the dossier that is typed or chosen. */
export const DossierFieldInput = memo(function DossierFieldInput(props: Props) {
  const { status, submitted, reason } = props.field;
  // A reason is shown only if the field was submitted and its status is REJECTED, so one that
  // comes with any other status stays hidden.
  const refusal = submitted && status === 'REJECTED' ? reason : null;
  return (
    <View>
      <Control {...props} />
      {refusal ? <Text style={styles.reason}>{refusal}</Text> : null}
    </View>
  );
});

function Control({ field, category, brand, inputRef, onChange, showLabel = true, ...props }: Props) {
  const { value, required, error } = props;
  const { key, input } = field;
  const label = driverOnboardingFieldLabel(field);
  // The form can lock all its fields and the dossier can lock a single one; either is enough. With
  // `disabled` false and `editable` false, the control is still disabled.
  const disabled = props.disabled || !field.editable;
  const change = (text: string) => onChange(field, text);

  // This number cannot be typed here, even if the field is marked as editable. An empty value is
  // shown as a dash, and `showLabel` has no effect because the branch comes before it is used.
  if (key === 'personalTaxCode') {
    return <AccountEditTextField label={label} required value={value || '—'} error={error} editable={false} />;
  }
  // Without a label this is `false`, which React draws as nothing. The plain `label` is still
  // passed to the controls.
  const labelContent = showLabel && <AccountFieldLabel label={label} required={required} />;
  if (isDriverDossierSelectField(key)) {
    const choice = { label, labelContent, value, required, error, disabled, category, brand };
    return <DriverDossierSelectField {...choice} fieldKey={key} onChange={change} />;
  }
  if (input === 'choice') {
    // A choice field without options gives an empty group instead of failing.
    const options = field.options?.map((option) => ({ key: option.value, label: option.label })) ?? [];
    const choice = { label, labelContent, options, value, error, disabled };
    return <RegistrationChoices {...choice} stacked compact={key === 'gender'} onChange={change} />;
  }
  return (
    <AccountEditTextField
      {...textInputOf(field, value, change)}
      inputRef={inputRef}
      label={label}
      labelContent={labelContent}
      value={value}
      error={error}
      editable={!disabled}
      multiline={stackedFormField(label)}
      date={input === 'date'}
      maximumDate={key === 'dateOfBirth' ? localCalendarDate() : undefined}
    />
  );
}

const DEFAULT_MAX_LENGTH = 300;
/** Fields that the server has as texts, but that take only digits. */
const NUMBERS = ['idNumber', 'cooperativeTaxCode', 'bankAccount'];

/** The keyboard and the maximum length of a field. */
function textInputOf({ key, input, maxLength }: DossierField, value: string, change: (text: string) => void) {
  // Passes the text on unchanged. Branches that must correct it first put their own `onChangeText`
  // after this one, or use `numberInput`.
  const typing = (keyboardType: KeyboardTypeOptions) => ({ keyboardType, onChangeText: change });
  // The old value and the new text are both needed to normalize the number: a pasted "+84 912 345
  // 678" becomes "0912345678". No maximum length is set, as a limit of 10 would cut those 15
  // characters before they are normalized.
  if (key === 'emergencyPhone') {
    return { ...typing('phone-pad'), onChangeText: (text: string) => change(editedContactPhone(value, text)) };
  }
  if (input === 'date') return typing('number-pad');
  // Only a missing maximum gives 300; a maximum of 0 would be kept.
  const most = maxLength ?? DEFAULT_MAX_LENGTH;
  if (input === 'number' || NUMBERS.includes(key)) return numberInput(value, most, change);
  if (key === 'email') {
    return { ...typing('email-address'), maxLength: most, autoCapitalize: 'none' as const, autoCorrect: false };
  }
  if (key === 'licensePlate') return { ...CODE_TYPING, onChangeText: change, maxLength: most };
  return { ...typing('default'), maxLength: most, autoCapitalize: 'words' as const };
}

const styles = StyleSheet.create({
  reason: { ...ACCOUNT_TYPOGRAPHY.caption, color: COLORS.danger, marginTop: 5 },
});
