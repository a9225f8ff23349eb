/*
 * Draws the bottom sheet that the booking's dialogs share, and the title row for its top.
 * ControlSheet keeps visibility and label for the modal and passes the rest to Card, which puts
 * the content at the lower edge of the screen, above a dim layer. The back button, the
 * accessibility escape and a tap on the dim layer end in the same onClose. The sheet has no open
 * state of its own, so it stays until the parent changes visible.
 */
import { type ReactNode, useEffect, useRef } from 'react';
import { Animated, Pressable, StyleSheet, Text, View } from 'react-native';
import { nativeDriver } from '@/platform/animation';
import { useReduceMotion } from '@/platform/reduceMotion';
import { AppIcon } from '@/ui/controls/AppIcon';
import { AppModal } from '@/ui/controls/AppModal';
import { DimLayer } from '@/ui/controls/DimLayer';
import { ModalSurface } from '@/ui/controls/ModalSurface';
import { HEADER_MAX_TEXT_SCALE } from '@/ui/headers/headerAppearance';
import { ACCOUNT_TYPOGRAPHY } from '@/ui/theme/appTheme';
import { COLORS, MOTION, SPACING } from '@/ui/theme/tokens';
import { SheetGrabber } from '../booking/SlidingSheet';

interface ControlSheetProps {
  visible: boolean;
  /** What the sheet is about, for screen readers. */
  label: string;
  /** Called by the system's back button, and by a tap beside the card. */
  onClose(): void;
  /** A tap beside the card does nothing: otherwise the rider could lose their choice by accident. */
  keepsChoice?: boolean;
  children: ReactNode;
}

/** The dialog of a control of the booking. Its content starts anew each time it opens. */
export function ControlSheet({ visible, label, onClose, ...card }: ControlSheetProps) {
  return (
    <AppModal aria-label={label} transparent visible={visible} animationType="fade" onRequestClose={onClose}>
      <Card {...card} onClose={onClose} />
    </AppModal>
  );
}

/**
 * The slide belongs to this component and not to ControlSheet, which stays mounted while the
 * dialog is closed: as part of the modal's content it plays at each opening. keepsChoice turns off
 * just the tap on the dim layer; the back button and the escape still close.
 */
function Card({ onClose, keepsChoice = false, children }: Omit<ControlSheetProps, 'visible' | 'label'>) {
  return (
    <View style={styles.screen}>
      <Animated.View style={[styles.room, { transform: [{ translateY: useSlideIn() }] }]}>
        <ModalSurface aria-modal onAccessibilityEscape={onClose} style={styles.card}>
          <SheetGrabber />
          {children}
        </ModalSurface>
      </Animated.View>
      <DimLayer disabled={keepsChoice} onPress={onClose} />
    </View>
  );
}

/**
 * Distance below the resting place at which the card starts; a positive translateY points down.
 */
const SLIDE_FROM = 60;

/** Moves the card up while the dim layer fades in. */
function useSlideIn(): Animated.Value {
  const calm = useReduceMotion();
  // With reduced motion the value starts at 0, so the timing runs from 0 to 0 and nothing moves.
  // The ref keeps the first value for the life of the card, so a change of the setting while the
  // sheet is open has no effect on it.
  const offset = useRef(new Animated.Value(calm ? 0 : SLIDE_FROM)).current;
  useEffect(() => {
    const slide = Animated.timing(offset, {
      toValue: 0,
      duration: MOTION.durationMs.sheet,
      easing: MOTION.easing.sheet,
      useNativeDriver: nativeDriver,
    });
    slide.start();
    // Ends the animation if the card goes away before it has arrived.
    return () => slide.stop();
  }, [offset]);
  return offset;
}

interface SheetTitleProps {
  title: string;
  subtitle?: string;
  /** Adds a close button beside the title. */
  onClose?: () => void;
  closeLabel?: string;
}

/**
 * Without onClose there is no button, and closeLabel is unused. The row is at least 44 high, the
 * size of the button, so a short title takes the same height with and without it.
 */
export function SheetTitle({ title, subtitle, onClose, closeLabel = 'Đóng' }: SheetTitleProps) {
  return (
    <View style={styles.heading}>
      <View style={styles.titles}>
        <Text role="heading" maxFontSizeMultiplier={HEADER_MAX_TEXT_SCALE} style={styles.title}>
          {title}
        </Text>
        {subtitle && <Text style={styles.subtitle}>{subtitle}</Text>}
      </View>
      {onClose && (
        <Pressable
          role="button"
          aria-label={closeLabel}
          onPress={onClose}
          style={({ pressed }) => [styles.close, pressed && styles.closePressed]}
        >
          <AppIcon name="close" size={22} color={COLORS.text} />
        </Pressable>
      )}
    </View>
  );
}

/**
 * The room fills the whole screen above the dim layer. With box-none it takes no touches itself,
 * so a tap above the card reaches the dim layer. Its zIndex is needed because the dim layer comes
 * later in the tree and would otherwise cover the card.
 */
const styles = StyleSheet.create({
  screen: { flex: 1 },
  room: { zIndex: 1, flex: 1, justifyContent: 'flex-end', pointerEvents: 'box-none' },
  card: { gap: SPACING.md, padding: SPACING.lg, paddingTop: SPACING.sm, backgroundColor: COLORS.background },
  heading: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  titles: { flex: 1 },
  title: { ...ACCOUNT_TYPOGRAPHY.title, fontSize: 18, lineHeight: 26, color: COLORS.text },
  subtitle: { ...ACCOUNT_TYPOGRAPHY.caption, color: COLORS.muted },
  close: { width: 44, height: 44, borderRadius: 22, alignItems: 'center', justifyContent: 'center', marginRight: -10 },
  closePressed: { backgroundColor: COLORS.control },
});
