import { StyleSheet, View, type ViewProps } from 'react-native';
import { useSafeAreaFrame, useSafeAreaInsets } from 'react-native-safe-area-context';
import { useKeyboardHeight } from '@/platform/keyboard';
import { responsiveLayout } from '../theme/responsiveLayout';
import { MODAL_MAX_WIDTH } from '../theme/screenLayout';

interface ModalSurfaceProps extends ViewProps {
  maxWidth?: number;
}

/** The card inside a modal, never larger than its window leaves room for. */
export function ModalSurface({ maxWidth = MODAL_MAX_WIDTH, style, ...view }: ModalSurfaceProps) {
  const frame = useSafeAreaFrame();
  const insets = useSafeAreaInsets();
  const keyboardHeight = useKeyboardHeight(); // a modal is a window of its own and makes room itself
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
  // Above a dim layer that comes after it, so that the keyboard and the screen readers of browsers begin with the card.
  card: { zIndex: 1, borderRadius: 16, marginTop: 8 },
  fitted: { width: '100%', alignSelf: 'center', flexShrink: 1 },
});
