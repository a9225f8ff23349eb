import { StyleSheet, Text } from 'react-native';
import { RIDER_UI } from './RiderGlyph';

/** Title of a section of the rider's home. */
export function RiderSectionHeading({ title }: { title: string }) {
  return (
    <Text role="heading" aria-level={2} style={styles.title}>
      {title}
    </Text>
  );
}

const styles = StyleSheet.create({
  title: { paddingVertical: 2, fontSize: 16, lineHeight: 24, fontWeight: '600', color: RIDER_UI.ink },
});
