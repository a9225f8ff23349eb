/*
 * Draws a bold label and an address as one running text.
 */
import { type StyleProp, StyleSheet, Text, type TextStyle } from 'react-native';
import { withWholeNames } from '@/core/text/lineBreaks';

/** Shared by all address lines of trips. */
export const TRIP_ADDRESS_TEXT = {
  fontSize: 13,
  lineHeight: 19,
  fontWeight: '400',
  textTransform: 'none',
  letterSpacing: 0,
} as const;

interface Props {
  label: string;
  address: string;
  style?: StyleProp<TextStyle>;
  numberOfLines?: number;
}

/**
 * The shared style comes last in the list, so a caller's style can set the colour, for example,
 * but not the size, line height, weight, case or letter spacing.
 */
export function TripAddressText({ label, address, style, numberOfLines = 2 }: Props) {
  return (
    <Text numberOfLines={numberOfLines} style={[style, TRIP_ADDRESS_TEXT]}>
      <Text style={styles.label}>{label}: </Text>
      {withWholeNames(address)}
    </Text>
  );
}

const styles = StyleSheet.create({ label: { fontWeight: '700' } });
