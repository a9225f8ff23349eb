import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { AppIcon } from '../controls/AppIcon';
import { HOME_HEADER_CONTENT_HEIGHT } from '../headers/headerAppearance';
import { useHeaderStatusBar } from '../headers/useHeaderStatusBar';
import { SCREEN_HEADER_ROW_STYLE } from '../theme/screenLayout';
import { COLORS } from '../theme/tokens';
import { HeaderButton } from './HeaderButton';
import { RiderGlyph } from './RiderGlyph';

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
        {onMenuPress ? (
          <HeaderButton label="Mở menu tài xế" onPress={onMenuPress}>
            <AppIcon name="menu-outline" size={23} color={COLORS.onPrimary} />
          </HeaderButton>
        ) : null}
        <View style={styles.content}>{children}</View>
        {onReferralQrPress ? (
          <HeaderButton label="Mở mã QR giới thiệu" onPress={onReferralQrPress}>
            <RiderGlyph name="qr-code-outline" size={23} color={COLORS.onPrimary} />
          </HeaderButton>
        ) : null}
        {rightAction}
      </View>
    </SafeAreaView>
  );
}

const styles = StyleSheet.create({
  band: { backgroundColor: COLORS.primary },
  row: { ...SCREEN_HEADER_ROW_STYLE, minHeight: HOME_HEADER_CONTENT_HEIGHT },
  content: { flex: 1 },
});
