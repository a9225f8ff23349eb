import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { AppModal } from '../controls/AppModal';
import { DimLayer } from '../controls/DimLayer';
import { ModalSurface } from '../controls/ModalSurface';
import { APP_SURFACE } from '../theme/appTheme';

interface PickerModalProps {
  title: string;
  /** The user leaves without a choice. */
  onClose: () => void;
  /** What a tap beside the card does, for screen readers. */
  closeLabel: string;
  maxWidth: number;
  cardStyle?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** A card over the dimmed screen. A tap beside it, the back button and the escape gesture close it. */
export function PickerModal({ title, onClose, ...card }: PickerModalProps) {
  return (
    <AppModal aria-label={title} transparent animationType="fade" onRequestClose={onClose}>
      <DimmedCard {...card} onClose={onClose} />
    </AppModal>
  );
}

function DimmedCard({ onClose, closeLabel, maxWidth, cardStyle, children }: Omit<PickerModalProps, 'title'>) {
  const { top, left, right } = useSafeAreaInsets();
  return (
    <View style={[styles.screen, { paddingTop: top, paddingLeft: left, paddingRight: right }]}>
      <ModalSurface aria-modal onAccessibilityEscape={onClose} maxWidth={maxWidth} style={[styles.card, cardStyle]}>
        {children}
      </ModalSurface>
      <DimLayer label={closeLabel} onPress={onClose} />
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, justifyContent: 'center' },
  card: APP_SURFACE.card,
});
