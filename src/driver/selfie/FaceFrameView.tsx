import type { ReactNode } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { AppIcon } from '@/ui/controls/AppIcon';
import { useResponsiveLayout } from '@/ui/theme/responsiveLayout';
import { COLORS, RADIUS } from '@/ui/theme/tokens';

interface Props {
  /** The picture of the camera. */
  children: ReactNode;
  /** What the driver has to do now, in a few words. */
  instruction: string | null;
  busy: boolean;
  /** False: the camera is off, and its last picture is hidden. */
  live: boolean;
  /** The selfie has been accepted. */
  accepted: boolean;
}

/** The camera's picture with the oval for the face. The instruction must be legible at arm's length, in sun and darkness. */
export function FaceFrameView({ children, instruction, busy, live, accepted }: Props) {
  const { availableHeight, compactHeight } = useResponsiveLayout();
  const height = Math.max(220, Math.min(compactHeight ? 280 : 540, availableHeight - 180));
  const ovalHeight = Math.min(310, height * 0.66);
  const oval = { width: ovalHeight * 0.74, height: ovalHeight };

  return (
    <View style={[styles.area, { height }]}>
      <View style={[StyleSheet.absoluteFill, !live && styles.hidden]}>{children}</View>
      <View style={styles.guide}>
        <View style={[styles.oval, oval]}>
          {accepted && <AppIcon name="checkmark" size={96} color={COLORS.onPrimary} />}
        </View>
      </View>
      {instruction && (
        <View style={styles.instruction}>
          {busy && <ActivityIndicator color={COLORS.primary} />}
          <AnnouncedText maxFontSizeMultiplier={1.5} style={styles.text}>
            {instruction}
          </AnnouncedText>
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  area: { overflow: 'hidden', borderRadius: RADIUS.card, backgroundColor: COLORS.text, padding: 12, gap: 12 },
  hidden: { opacity: 0 },
  guide: { flex: 1, alignItems: 'center', justifyContent: 'center', pointerEvents: 'none' },
  oval: { alignItems: 'center', justifyContent: 'center', borderWidth: 4, borderColor: '#FFFFFF', borderRadius: '50%' },
  instruction: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 12,
    paddingVertical: 12,
    paddingHorizontal: 16,
    borderRadius: RADIUS.button,
    backgroundColor: COLORS.background,
  },
  text: { flexShrink: 1, textAlign: 'center', fontSize: 28, lineHeight: 36, fontWeight: '700', color: COLORS.text },
});
