/*
 * Draws a fixed line saying that the fare already includes VAT; a caller's style overrides its
 * own.
 */
import { type StyleProp, StyleSheet, Text, type TextStyle } from 'react-native';
import { APP_TEXT } from '@/ui/theme/appTheme';

export const RideVatNote = ({ style }: { style?: StyleProp<TextStyle> }) => (
  <Text style={[styles.note, style]}>Cước chuyến đã bao gồm VAT</Text>
);

const styles = StyleSheet.create({ note: { ...APP_TEXT.muted, fontStyle: 'italic' } });
