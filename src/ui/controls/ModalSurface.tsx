import { StyleSheet, View, type ViewProps } from 'react-native';
import { useSafeAreaFrame, useSafeAreaInsets } from 'react-native-safe-area-context';
import { useKeyboardHeight } from '@/platform/keyboard';
import { responsiveLayout } from '../theme/responsiveLayout';
import { MODAL_MAX_WIDTH } from '../theme/screenLayout';

interface ModalSurfaceProps extends ViewProps {
  maxWidth?: number;
}

/** The card inside a modal. It is never larger than the free part of its window. */
export function ModalSurface({ maxWidth = MODAL_MAX_WIDTH, style, ...view }: ModalSurfaceProps) {
  const frame = useSafeAreaFrame();
  const insets = useSafeAreaInsets();
  // a modal is a separate window, so the card makes room for the keyboard itself
  const keyboardHeight = useKeyboardHeight();
  const { availableWidth, gutter, modalMaxHeight } = responsiveLayout(
    frame.width,
    frame.height - keyboardHeight,
    insets,
  );

  const wanted = StyleSheet.flatten(style) ?? {};
  const widest = typeof wanted.maxWidth === 'number' ? wanted.maxWidth : maxWidth;
  const highest = typeof wanted.maxHeight === 'number' ? Math.min(wanted.maxHeight, modalMaxHeight) : wanted.maxHeight;

  return (
    <View
      {...view}
      style={[
        styles.card,
        { marginBottom: Math.max(insets.bottom, 16) },
        style,
        {
          maxWidth: Math.min(maxWidth, Math.max(0, availableWidth - 2 * gutter), widest),
          maxHeight: highest ?? modalMaxHeight,
        },
        styles.fitted,
        keyboardHeight > 0 && { marginBottom: keyboardHeight + Math.max(insets.bottom, 16) },
      ]}
    />
  );
}

const styles = StyleSheet.create({
  // Drawn above the dim layer, which comes later in the tree: in browsers, the focus and screen readers start at the
  // card.
  card: { zIndex: 1, borderRadius: 16, marginTop: 8 },
  fitted: { width: '100%', alignSelf: 'center', flexShrink: 1 },
});
