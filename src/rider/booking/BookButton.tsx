import { useIsFocused } from '@react-navigation/native';
import { useLayoutEffect, useRef } from 'react';
import { StyleSheet } from 'react-native';
import { formatCurrency } from '@/core/text/format';
import { EVERYWHERE, pausePresses, usePressPause } from '@/platform/pressPause';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { Button } from '@/ui/controls/Button';
import type { BookRide } from './useBookRide';

interface BookButtonProps {
  booking: BookRide;
  busy: boolean;
  /** The rider has stopped a search before. */
  again: boolean;
}

export function BookButton({ booking, busy, again }: BookButtonProps) {
  // A second tap on the location picker or the voucher list must not book: they have a button on the same spot.
  usePressPause(useIsFocused());
  usePauseAtDearerPrice(booking.totalVnd);
  const title = again ? 'Tìm lại' : 'Đặt xe';
  return (
    <Button
      modern
      testID="rider-booking-submit"
      title={booking.totalVnd === null ? title : `${title} · ${formatCurrency(booking.totalVnd)}`}
      loading={busy}
      disabled={!booking.canBook}
      onPress={booking.onBook}
      style={styles.button}
    />
  );
}

/**
 * Prices renew automatically. After a rise, presses are ignored for a moment, so that the rider sees the new price
 * before they book.
 */
function usePauseAtDearerPrice(totalVnd: number | null): void {
  const vehicleType = useBookingStore((draft) => draft.vehicleType);
  const shown = useRef({ vehicleType, totalVnd }); // kept while the price is renewed, when `totalVnd` is null
  useLayoutEffect(() => {
    if (totalVnd === null) return;
    const before = shown.current;
    shown.current = { vehicleType, totalVnd };
    const isSameVehicle = before.vehicleType === vehicleType; // no pause if the rider has chosen another vehicle
    if (isSameVehicle && before.totalVnd !== null && totalVnd > before.totalVnd) pausePresses(EVERYWHERE);
  }, [vehicleType, totalVnd]);
}

const styles = StyleSheet.create({ button: { flex: 1 } });
