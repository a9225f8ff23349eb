import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { AppIcon, type IconName } from '../controls/AppIcon';
import { HEADER_CONTROL_BACKGROUND, HOME_HEADER_CONTENT_HEIGHT } from '../headers/headerAppearance';
import { useHeaderStatusBar } from '../headers/useHeaderStatusBar';
import { SCREEN_HEADER_ROW_STYLE } from '../theme/screenLayout';
import { COLORS } from '../theme/tokens';

export { HOME_HEADER_CONTENT_HEIGHT } from '../headers/headerAppearance';

interface Props {
  children?: ReactNode;
  onMenuPress?: () => void;
  onReferralQrPress?: () => void;
  rightAction?: ReactNode;
}

/** The blue band on top of both apps' home screens. */
export function HomeScreenHeader({ children, onMenuPress, onReferralQrPress, rightAction }: Props) {
  useHeaderStatusBar(true, COLORS.primary);
  return (
    <SafeAreaView edges={['top', 'left', 'right']} style={styles.band}>
      <View style={styles.row}>
        {onMenuPress ? <HeaderButton icon="menu-outline" label="Mở menu tài xế" onPress={onMenuPress} /> : null}
        <View style={styles.content}>{children}</View>
        {onReferralQrPress ? (
          <HeaderButton icon="qr-code-outline" label="Mở mã QR giới thiệu" onPress={onReferralQrPress} />
        ) : null}
        {rightAction}
      </View>
    </SafeAreaView>
  );
}

interface HeaderButtonProps {
  icon: IconName;
  label: string;
  onPress: () => void;
}

/** A round control on the blue band. */
export function HeaderButton({ icon, label, onPress }: HeaderButtonProps) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      hitSlop={8}
      onPress={onPress}
      style={({ pressed }) => [HEADER_BUTTON_STYLE, pressed && styles.pressed]}
    >
      <AppIcon name={icon} size={23} color={COLORS.onPrimary} />
    </Pressable>
  );
}

export const HEADER_BUTTON_STYLE = {
  width: 44,
  height: 44,
  borderRadius: 22,
  alignItems: 'center',
  justifyContent: 'center',
  backgroundColor: HEADER_CONTROL_BACKGROUND,
} as const;

const styles = StyleSheet.create({
  band: { backgroundColor: COLORS.primary },
  row: { ...SCREEN_HEADER_ROW_STYLE, minHeight: HOME_HEADER_CONTENT_HEIGHT },
  content: { flex: 1 },
  pressed: { opacity: 0.8 },
});
