import { StyleSheet } from 'react-native';
import { formatCurrency } from '@/core/text/format';
import { Button } from '@/ui/controls/Button';
import type { BookRide } from './useBookRide';

interface BookButtonProps {
  booking: BookRide;
  busy: boolean;
  /** The rider has stopped a search. */
  again: boolean;
}

export function BookButton({ booking, busy, again }: BookButtonProps) {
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

const styles = StyleSheet.create({ button: { flex: 1 } });
