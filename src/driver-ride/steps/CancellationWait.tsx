import { useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { type OpenedRide, useOpenedRideState } from '../screen/openedRide';

/** As a rule the question comes at once. */
const SHOWN_AFTER_MS = 500;

/** The driver wants to cancel, and its terms are still on their way. The next step of the ride can be taken all the same. */
export function CancellationWait({ opened }: { opened: OpenedRide }) {
  const isPreparing = useOpenedRideState(opened, ({ work }) => work === 'preparing');
  return isPreparing && <Wait />;
}

function Wait() {
  const [isLong, setLong] = useState(false);
  useEffect(() => {
    const timer = setTimeout(setLong, SHOWN_AFTER_MS, true);
    return () => clearTimeout(timer);
  }, []);
  return (
    isLong && (
      <View role="status" style={styles.row}>
        <ActivityIndicator size="small" color={COLORS.primary} />
        <Text style={styles.text}>Đang kiểm tra điều kiện huỷ…</Text>
      </View>
    )
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  text: { ...APP_TEXT.muted, flexShrink: 1 },
});
