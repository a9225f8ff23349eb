/*
 * Shows an address as a form field that can be pressed, and leaves the choice of a place to a
 * picker. The object from `useAddressPicker` links the two: the press calls its `open`, and the
 * modal below draws its state and calls its other methods. The address itself belongs to the
 * parent, which passes it in as `value` and is given a new one through `onChange`.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import type { PlacePoint } from '@/rides/record/ride';
import { PRESSED } from '@/ui/theme/appTheme';
import { COLORS } from '@/ui/theme/tokens';
import { deliveryStyles } from '../parts/deliveryStyles';
import { ErrorText } from '../parts/ErrorText';
import { DeliveryAddressPicker } from './DeliveryAddressPicker';
import { useAddressPicker } from './useAddressPicker';

interface DeliveryAddressFieldProps {
  label: string;
  value: PlacePoint | null;
  onChange: (place: PlacePoint) => void;
  disabled?: boolean;
  validationError?: string;
}

/** A form field for an address. A press opens the search, and the map on which the rider adjusts the place. */
export function DeliveryAddressField({
  label,
  value,
  onChange,
  disabled = false,
  validationError,
}: DeliveryAddressFieldProps) {
  const picker = useAddressPicker({ label, value, onChange, disabled });
  // Without a place, the hint also becomes part of the button's label, so a screen reader reads it
  // after the name of the field.
  const text = value?.address ?? 'Tìm địa chỉ / chọn trên bản đồ';

  return (
    <View style={deliveryStyles.field}>
      <Text style={deliveryStyles.label}>{label}</Text>
      <Pressable
        role="button"
        aria-label={`${label}: ${text}`}
        aria-disabled={disabled}
        disabled={disabled}
        onPress={picker.open}
        style={({ pressed }) => [
          deliveryStyles.input,
          styles.box,
          Boolean(validationError) && styles.failed,
          pressed && PRESSED,
        ]}
      >
        <Text style={value ? deliveryStyles.body : styles.empty}>{text}</Text>
      </Pressable>
      <ErrorText text={validationError} />
      <DeliveryAddressPicker label={label} picker={picker} />
    </View>
  );
}

const styles = StyleSheet.create({
  box: { justifyContent: 'center' },
  failed: { borderColor: COLORS.danger },
  empty: { ...deliveryStyles.body, color: COLORS.muted },
});
