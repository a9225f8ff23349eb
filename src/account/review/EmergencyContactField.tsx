import type { ComponentRef, Ref } from 'react';
import { StyleSheet, type TextInput, View } from 'react-native';
import { editedContactPhone } from '@/core/text/vietnamPhone';
import { AccountEditTextField } from '@/ui/forms/AccountEditTextField';
import { SPACING } from '@/ui/theme/tokens';

/** An emergency contact as it is typed: either part may be empty. */
export interface EmergencyContactEntry {
  emergencyName: string;
  emergencyPhone: string;
}

interface Props {
  value: EmergencyContactEntry;
  onChange: (value: EmergencyContactEntry) => void;
  /** Shown below the phone number if that has no error of its own. */
  error?: string;
  nameError?: string;
  phoneError?: string;
  editable?: boolean;
  /** The part that must not be changed now. */
  locked?: keyof EmergencyContactEntry;
  required?: boolean;
  phoneRequired?: boolean;
  /** The first input that can be edited. */
  inputRef?: Ref<ComponentRef<typeof TextInput>>;
}

export function EmergencyContactField(props: Props) {
  const { value, onChange, error, nameError, phoneError, editable = true, locked, inputRef } = props;
  return (
    <View style={styles.fields}>
      <AccountEditTextField
        stacked
        label="Họ tên người liên hệ"
        required={props.required}
        value={value.emergencyName}
        onChangeText={(emergencyName) => onChange({ ...value, emergencyName })}
        error={nameError}
        editable={editable && locked !== 'emergencyName'}
        maxLength={255}
        autoCorrect={false}
        inputRef={locked === 'emergencyName' ? undefined : inputRef}
      />
      <AccountEditTextField
        stacked
        label="SĐT người liên hệ"
        required={props.phoneRequired}
        value={value.emergencyPhone}
        onChangeText={(text) => onChange({ ...value, emergencyPhone: editedContactPhone(value.emergencyPhone, text) })}
        error={phoneError ?? error}
        editable={editable && locked !== 'emergencyPhone'}
        inputRef={locked === 'emergencyName' ? inputRef : undefined}
        keyboardType="phone-pad" // without a limit: a pasted "+84 912 345 678" is longer than the digits it leaves
      />
    </View>
  );
}

const styles = StyleSheet.create({ fields: { gap: SPACING.md } });
