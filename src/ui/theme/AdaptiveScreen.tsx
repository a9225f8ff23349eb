import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { SafeAreaProvider, SafeAreaView } from 'react-native-safe-area-context';
import { useKeyboardHeight } from '@/platform/keyboard';
import { CONTENT_MAX_WIDTH, IS_IPAD } from './screenLayout';
import { COLORS } from './tokens';

interface AdaptiveScreenProps {
  children?: ReactNode;
  /** False: the screen pads for the bottom inset itself, which is 0 while the keyboard is open. */
  bottomInset?: boolean;
}

/** Keeps a routed screen clear of the side and bottom edges, in a centred column. */
export function AdaptiveScreen({ children, bottomInset = true }: AdaptiveScreenProps) {
  // the app root leaves room for the keyboard, but not for the bar below it
  const isKeyboardOpen = useKeyboardHeight() > 0;
  const keepsClearBelow = (bottomInset || isKeyboardOpen) && !IS_IPAD;
  return (
    <SafeAreaView style={styles.page} edges={keepsClearBelow ? ['left', 'right', 'bottom'] : ['left', 'right']}>
      <SafeAreaProvider style={styles.column}>{children}</SafeAreaProvider>
    </SafeAreaView>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: COLORS.pageBackground },
  column: { flex: 1, width: '100%', maxWidth: IS_IPAD ? undefined : CONTENT_MAX_WIDTH, alignSelf: 'center' },
});
