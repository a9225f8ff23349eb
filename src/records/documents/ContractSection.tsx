import { StyleSheet, Text, View } from 'react-native';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';
import type { ContractRowContent } from './contractRows';

interface Props {
  title: string;
  rows: readonly ContractRowContent[];
}

export const ContractSection = ({ title, rows }: Props) => (
  <View style={styles.section}>
    <Text role="heading" aria-level={2} style={styles.title}>
      {title}
    </Text>
    {rows.map(([label, value], index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: two fees may have the same label
      <ContractRow key={index} label={label} value={value} />
    ))}
  </View>
);

export const ContractRow = ({ label, value }: { label: string; value?: string | null }) => (
  <Text selectable style={[styles.row, value?.includes(' ') && styles.paragraph]}>
    <Text style={styles.label}>{label}: </Text>
    {value}
  </Text>
);

const styles = StyleSheet.create({
  section: { gap: SPACING.sm, marginTop: SPACING.lg },
  title: APP_TEXT.heading,
  row: APP_TEXT.body,
  // Not for a single word: below a long label, it would stretch the line of the label.
  paragraph: { textAlign: 'justify' },
  label: { fontWeight: '600' },
});
