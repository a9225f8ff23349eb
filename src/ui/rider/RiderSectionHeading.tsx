import { StyleSheet, Text, View } from 'react-native';
import { RIDER_UI } from './RiderGlyph';

/** Title of a section of the rider's home. */
export function RiderSectionHeading({ title }: { title: string }) {
  return (
    <View style={styles.row}>
      <Text role="heading" aria-level={2} style={styles.title}>
        {title}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { minHeight: 28, flexDirection: 'row', alignItems: 'center' },
  title: { flexShrink: 1, fontSize: 16, lineHeight: 24, fontWeight: '600', color: RIDER_UI.ink },
});
