import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, Text, type TextStyle, useWindowDimensions, View } from 'react-native';
import { AnnouncedText } from '../controls/AnnouncedText';
import { ACCOUNT_TYPOGRAPHY } from '../theme/appTheme';
import { COLORS, FONT_WEIGHT } from '../theme/tokens';

interface FormRowProps {
  label?: ReactNode;
  /** The label goes above the content instead of beside it. */
  stacked?: boolean;
  /** The label is only as wide as its text. For values at the right, which need no common left edge. */
  fitLabel?: boolean;
  children?: ReactNode;
}

export function FormRow({ label, stacked = false, fitLabel = false, children }: FormRowProps) {
  const inColumn = useLargeText() || stacked;
  if (!label) return children;
  return (
    <View style={inColumn ? styles.column : styles.row}>
      <View style={inColumn ? styles.cell : fitLabel ? styles.fittingLabelCell : styles.labelCell}>{label}</View>
      <View style={inColumn ? styles.cell : styles.contentCell}>{children}</View>
    </View>
  );
}

/** Whether the system's text is so large that a label and its field no longer fit beside each other. */
export function useLargeText(): boolean {
  return useWindowDimensions().fontScale >= 1.5;
}

const LONG_TEXT_WORDS = ['địa chỉ', 'thường trú', 'tạm trú', 'mô tả', 'ghi chú', 'lý do', 'phản hồi'];

/** Whether a field holds long texts and needs the full width, with its label above. */
export function stackedFormField(label: string, multiline = false): boolean {
  const words = label.toLowerCase();
  return multiline || LONG_TEXT_WORDS.some((word) => words.includes(word));
}

interface FieldLabelProps {
  label: string;
  required?: boolean;
  style?: StyleProp<TextStyle>;
}

export function FieldLabel({ label, required, style }: FieldLabelProps) {
  return (
    <Text style={[styles.label, style]}>
      {label.replace(SHORT_NOTE, (note) => note.replaceAll(' ', '\u00A0'))}
      <RequiredMark required={required} />
    </Text>
  );
}

/** "(nếu có)" and the like: in a narrow column such a note moves to the next line as a whole. */
const SHORT_NOTE = /\(.{1,16}\)$/;

interface RequiredMarkProps {
  required?: boolean;
  /** The asterisk never starts a line by itself. */
  keepWithLabel?: boolean;
}

export function RequiredMark({ required = false, keepWithLabel = false }: RequiredMarkProps) {
  return required && <Text style={styles.mark}>{keepWithLabel ? '\u00A0*' : ' *'}</Text>;
}

/** What is wrong with a field, below it. */
export function FieldError({ text }: { text?: string }) {
  if (!text) return null;
  return (
    <AnnouncedText role="alert" style={styles.error}>
      {text}
    </AnnouncedText>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  column: { gap: 12 },
  cell: { minWidth: 0 },
  labelCell: { flexBasis: '38%', flexShrink: 0, minWidth: 0 },
  fittingLabelCell: { maxWidth: '42%', flexShrink: 0, minWidth: 0 }, // "Số điện thoại *" on a small phone
  contentCell: { flex: 1, minWidth: 0 },
  label: { fontSize: 14, fontWeight: '400', color: COLORS.text, marginBottom: 6 },
  error: { ...ACCOUNT_TYPOGRAPHY.caption, color: COLORS.danger, marginTop: 5 },
  mark: { color: COLORS.danger, fontWeight: FONT_WEIGHT.bold },
});
