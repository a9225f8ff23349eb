/*
 * Shows how many people ride in a car and warns if the chosen car is too small for them. Both
 * components read the count from the booking draft and put the selected vehicle and the draft's
 * vehicle type to the same helpers, so the limit in the picker and the one in the warning agree.
 */
import { useState } from 'react';
import { Pressable, StyleSheet, Text } from 'react-native';
import type { Companion } from '@/rides/record/bookingTypes';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { AppIcon } from '@/ui/controls/AppIcon';
import { APP_TEXT, PRESSED } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import type { BookingAction } from '../booking/useBookingAction';
import type { BookingCatalog } from '../booking/useBookingCatalog';
import { isCarBooking, maxPassengers, overCapacity } from '../booking/vehicleChoice';
import { PassengerPickerModal } from './PassengerPickerModal';

interface PassengerControlProps {
  action: BookingAction;
  catalog: BookingCatalog;
}

/** How many people ride, and who they are. Only for cars. */
export function PassengerControl({ action, catalog: { selected } }: PassengerControlProps) {
  const [isOpen, setOpen] = useState(false);
  const vehicleType = useBookingStore((draft) => draft.vehicleType);
  const count = useBookingStore((draft) => draft.passengerCount);
  const companions = useBookingStore((draft) => draft.passengerList);
  // Stands after the hooks, since React needs them to run in the same order at each render. Hiding
  // the control does not touch the count and companions in the draft.
  if (!isCarBooking(selected, vehicleType)) return null;

  const limit = maxPassengers(selected, vehicleType);
  // Count and companions go to the store in one call, so that no reader sees a new count beside an
  // old list. If the action is blocked, the picker stays open with its entries.
  const apply = (people: number, others: Companion[]) => {
    if (action.isBlocked()) return;
    useBookingStore.getState().setPassengers(people, others);
    setOpen(false);
  };

  return (
    <>
      <Pressable
        role="button"
        aria-label={`Số người, ${count} khách`}
        aria-disabled={action.busy}
        disabled={action.busy}
        hitSlop={TOUCH_MARGIN}
        onPress={() => !action.isBlocked() && setOpen(true)}
        style={({ pressed }) => [styles.row, pressed && PRESSED, action.busy && styles.disabled]}
      >
        <AppIcon name="people-outline" size={20} color={COLORS.text} />
        <Text style={styles.label}>Số người</Text>
        <Text style={styles.value}>{`${count} khách`}</Text>
        <AppIcon name="chevron-forward" size={16} color={COLORS.muted} />
      </Pressable>
      <PassengerPickerModal
        visible={isOpen}
        maxPassengers={limit}
        passengerCount={count}
        companions={companions}
        onApply={apply}
        onClose={() => setOpen(false)}
      />
    </>
  );
}

/** Shown if the chosen car takes fewer people than the rider has entered. */
export function CapacityWarning({ catalog: { selected } }: Pick<PassengerControlProps, 'catalog'>) {
  const vehicleType = useBookingStore((draft) => draft.vehicleType);
  const count = useBookingStore((draft) => draft.passengerCount);
  // The count is compared here but not lowered. If 6 people are entered and the car takes 4, the
  // draft keeps 6 until the rider changes the number or picks a larger car.
  if (!overCapacity(selected, vehicleType, count)) return null;
  const limit = maxPassengers(selected, vehicleType);
  return (
    <AnnouncedText style={styles.warning}>
      {`Xe tối đa ${limit} người. Chọn xe khác hoặc chỉnh số người.`}
    </AnnouncedText>
  );
}

/**
 * The row is at least 30 high, and 30 + 7 + 7 = 44. The constant can stand below the component
 * that uses it, because it is read at rendering, after the module has loaded.
 */
const TOUCH_MARGIN = { top: 7, bottom: 7 }; // makes the touch area 44 high

const styles = StyleSheet.create({
  row: { minHeight: 30, flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  disabled: { opacity: 0.5 },
  label: { ...APP_TEXT.body, flex: 1 },
  value: { ...APP_TEXT.body, fontWeight: '500' },
  warning: { ...APP_TEXT.muted, color: COLORS.danger },
});
