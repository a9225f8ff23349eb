import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useTimePassed } from '@/core/screen/useTimePassed';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { type OpenedRide, useOpenedRideState } from '../screen/openedRide';

/** Shown while the terms of a cancellation are being read. The next step of the ride is possible nevertheless. */
export function CancellationWait({ opened }: { opened: OpenedRide }) {
  const isPreparing = useOpenedRideState(opened, ({ work }) => work === 'preparing');
  return isPreparing && <Wait />;
}

function Wait() {
  return (
    useTimePassed(500) && (
      <View style={styles.row}>
        <ActivityIndicator size="small" color={COLORS.primary} />
        <AnnouncedText style={styles.text}>Đang kiểm tra điều kiện huỷ…</AnnouncedText>
      </View>
    )
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  text: { ...APP_TEXT.muted, flexShrink: 1 },
});
