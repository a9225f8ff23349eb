import { StyleSheet, Text, View } from 'react-native';
import type { Ride } from '@/rides/record/ride';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';

/** The rider's note to the driver, and a hint if the server has lost a part of the record. */
export function TripNotes({ ride }: { ride: Ride }) {
  const riderNote = ride.riderNote?.trim();
  return (
    <>
      {riderNote && <TripNote label="Ghi chú" text={riderNote} />}
      {ride.historyDetailsUnavailable && (
        <TripNote text="Chuyến cũ thiếu thông tin hành trình hoặc tiền tại lần bạn tham gia." />
      )}
    </>
  );
}

export const TripNote = ({ label, text }: { label?: string; text: string }) => (
  <View style={styles.note}>
    {label && <Text style={APP_TEXT.muted}>{label}</Text>}
    <Text selectable style={APP_TEXT.body}>
      {text}
    </Text>
  </View>
);

const styles = StyleSheet.create({ note: { ...APP_SURFACE.softCard, padding: SPACING.lg } });
