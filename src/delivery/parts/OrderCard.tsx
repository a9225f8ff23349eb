/*
 * Wraps its children in a pressable card, which hands a press to the caller.
 */
import type { ReactNode } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { PRESSED } from '@/ui/theme/appTheme';
import { deliveryStyles } from './deliveryStyles';

/** One order in a list; a press opens it. */
export const OrderCard = ({ onPress, children }: { onPress: () => void; children: ReactNode }) => (
  <Pressable role="button" onPress={onPress} style={({ pressed }) => [styles.card, pressed && PRESSED]}>
    {children}
  </Pressable>
);

/**
 * The gap stands after the spread, so that 4 replaces the 12 of the shared card.
 */
const styles = StyleSheet.create({ card: { ...deliveryStyles.card, gap: 4 } });
