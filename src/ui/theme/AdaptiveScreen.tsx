import type { ComponentType, ReactNode } from 'react';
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

const wrappers = {
  withBottomInset: new WeakMap<object, unknown>(),
  withoutBottomInset: new WeakMap<object, unknown>(),
};

/** Returns the same wrapper for the same component each time, so that navigators may call this while they render. */
export function adaptiveScreen<Props extends object>(
  Component: ComponentType<Props>,
  { bottomInset = true }: { bottomInset?: boolean } = {},
): ComponentType<Props> {
  const known = bottomInset ? wrappers.withBottomInset : wrappers.withoutBottomInset;
  const wrapper = known.get(Component) as ComponentType<Props> | undefined;
  if (wrapper) return wrapper;

  const Adaptive: ComponentType<Props> = (props) => (
    <AdaptiveScreen bottomInset={bottomInset}>
      <Component {...props} />
    </AdaptiveScreen>
  );
  Adaptive.displayName = `Adaptive(${Component.displayName || Component.name || 'Screen'})`;
  known.set(Component, Adaptive);
  return Adaptive;
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: COLORS.pageBackground },
  column: { flex: 1, width: '100%', maxWidth: IS_IPAD ? undefined : CONTENT_MAX_WIDTH, alignSelf: 'center' },
});
