import { useIsFocused } from '@react-navigation/native';
import { type ComponentRef, useEffect, useRef } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, Text, TextInput, View } from 'react-native';
import { afterInteractions } from '@/platform/interactions';
import { LocationPin } from '@/rides/display/LocationPin';
import { destinationNumber } from '@/rides/record/rideStops';
import { ClearTextButton } from '@/ui/controls/ClearTextButton';
import { APP_SURFACE, APP_TEXT, APP_UI, NO_FOCUS_RING } from '@/ui/theme/appTheme';
import { COLORS } from '@/ui/theme/tokens';
import { hasTwoDestinations, isStopMissing, type PickerField, type PickerState } from './pickerModel';
import { type Picker, usePickerState } from './usePicker';

interface Props {
  picker: Picker;
  isLocating: boolean;
  isBusy: boolean;
  onSubmit: () => void;
}

/** The points of the ride, one row each; the active row is a query box. */
export function PickerAddressCard({ picker, isLocating, isBusy, onSubmit }: Props) {
  const points = usePickerState(picker, (state) => state.points);
  const activeField = usePickerState(picker, (state) => state.activeField);
  const hasTwo = usePickerState(picker, hasTwoDestinations);
  const waitsForStop = usePickerState(picker, isStopMissing);
  const { change } = picker.mode;
  const shown: PickerField[] = hasTwo ? ['pickup', 'intermediateDestination', 'dropoff'] : ['pickup', 'dropoff'];

  return (
    <View style={styles.card}>
      {shown.map((field, index) => {
        const texts = textsOf(field, hasTwo);
        const pin = (
          <LocationPin
            kind={field === 'pickup' ? 'pickup' : 'dropoff'}
            number={field === 'pickup' ? null : destinationNumber(hasTwo, field)}
          />
        );
        const isWaiting = field === 'dropoff' && waitsForStop;
        const address = field === 'pickup' ? pickupText(points.pickup, isLocating) : points[field]?.address;
        return (
          <View key={field}>
            {index > 0 && <View style={styles.divider} />}
            {field === activeField ? (
              <View style={[styles.row, styles.active]}>
                {pin}
                <QueryBox
                  picker={picker}
                  isBusy={isBusy}
                  onSubmit={onSubmit}
                  placeholder={texts.search}
                  clearLabel={texts.clear}
                />
              </View>
            ) : (
              <Pressable
                role="button"
                aria-label={`${texts.name}: ${address || texts.empty}`}
                disabled={isWaiting || (change !== null && change.field !== field)}
                onPress={() => picker.fields.activateField(field)}
                style={[styles.row, isWaiting && styles.waiting]}
              >
                {pin}
                <Text numberOfLines={1} style={[styles.text, !address && styles.empty]}>
                  {address || texts.empty}
                </Text>
              </Pressable>
            )}
          </View>
        );
      })}
    </View>
  );
}

function pickupText(pickup: PickerState['points']['pickup'], isLocating: boolean): string {
  if (pickup?.address) return pickup.address;
  if (isLocating) return 'Đang lấy vị trí…';
  return pickup ? 'Vị trí hiện tại' : '';
}

function textsOf(field: PickerField, hasTwo: boolean) {
  if (field === 'pickup')
    return {
      name: 'Điểm đón',
      search: 'Tìm điểm đón…',
      empty: 'Nhập điểm đón…',
      clear: 'Xóa điểm đón đã nhập',
    };
  const number = destinationNumber(hasTwo, field);
  const name = number ? `điểm đến ${number}` : 'điểm đến';
  return {
    name: name.replace('đ', 'Đ'),
    search: `Nhập địa chỉ ${name}…`,
    empty: number ? `Nhập ${name}…` : 'Bạn muốn đi đâu?',
    clear: `Xóa ${name} đã nhập`,
  };
}

interface QueryBoxProps extends Pick<Props, 'picker' | 'isBusy' | 'onSubmit'> {
  placeholder: string;
  clearLabel: string;
}

function QueryBox({ picker, isBusy, onSubmit, placeholder, clearLabel }: QueryBoxProps) {
  const { fields } = picker;
  const input = useRef<ComponentRef<typeof TextInput>>(null);
  const query = usePickerState(picker, (state) => state.query);
  const focusRequest = usePickerState(picker, (state) => state.focusRequest);
  const isFocused = useIsFocused();

  useEffect(() => {
    if (focusRequest === 0 || !isFocused) return;
    return afterInteractions(() => {
      const end = picker.get().query.length;
      input.current?.focus();
      input.current?.setSelection?.(end, end); // browsers already put the cursor there
    });
  }, [focusRequest, isFocused, picker]);

  return (
    <View
      style={styles.queryBox}
      onStartShouldSetResponderCapture={() => {
        fields.touchQuery();
        return false; // leaves the touch to the input
      }}
    >
      <TextInput
        ref={input}
        aria-label={placeholder}
        value={query}
        onChangeText={fields.type}
        onSubmitEditing={onSubmit}
        returnKeyType="search"
        autoCorrect={false}
        autoComplete="off"
        placeholder={placeholder}
        placeholderTextColor={COLORS.placeholder}
        style={styles.input}
      />
      {isBusy && <ActivityIndicator size="small" color={COLORS.primary} />}
      {query !== '' && <ClearTextButton accessibilityLabel={clearLabel} onPress={fields.clearQuery} />}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { ...APP_SURFACE.card, borderColor: APP_UI.inputBorder, marginHorizontal: 16, overflow: 'hidden' },
  divider: { height: StyleSheet.hairlineWidth, marginLeft: 46, backgroundColor: COLORS.border },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 52, paddingHorizontal: 14 },
  active: { backgroundColor: COLORS.primarySoft },
  waiting: { opacity: 0.5 },
  text: { ...APP_TEXT.body, flex: 1 },
  empty: { color: COLORS.placeholder },
  queryBox: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 4 },
  input: { ...APP_TEXT.body, ...NO_FOCUS_RING, lineHeight: undefined, flex: 1, minWidth: 0, minHeight: 48, padding: 0 },
});
