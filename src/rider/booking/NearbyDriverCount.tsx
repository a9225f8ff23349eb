import { StyleSheet, Text, View } from 'react-native';
import { AppIcon } from '@/ui/controls/AppIcon';
import { COLORS, FONT_SIZE } from '@/ui/theme/tokens';

/** How many drivers are near the pickup. Shows nothing if there are none or the number is unknown. */
export function NearbyDriverCount({ count }: { count: number | undefined }) {
  if (!count) return null;
  return (
    <View accessible role="img" aria-label={`${count} tài xế online gần điểm đón`} style={styles.row}>
      <AppIcon name="person-outline" size={12} color={COLORS.muted} />
      <Text numberOfLines={1} style={styles.count}>
        {count}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 3 },
  count: { fontSize: FONT_SIZE.caption, lineHeight: 16, color: COLORS.muted },
});
