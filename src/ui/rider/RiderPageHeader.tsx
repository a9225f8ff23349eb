import { Pressable, StyleSheet, Text, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { BrandLogo } from '../headers/BrandLogo';
import { BRAND_LOGO_SIZE } from '../headers/brand';
import { useHeaderStatusBar } from '../headers/useHeaderStatusBar';
import { PRESSED } from '../theme/appTheme';
import { RiderGlyph } from './RiderGlyph';
import { MessagesButton, RiderNotificationBell } from './RiderTabHeader';
import { RIDER_PAGE } from './riderPage';

interface Props {
  title?: string;
  /** Without this, the logo replaces the back button. */
  onBack?: () => void;
  onMessages?: () => void;
  onNotifications?: () => void;
  unread?: number;
}

/** A light page header in the colours of the rider's lists. */
export function RiderPageHeader({ title, onBack, onMessages, onNotifications, unread = 0 }: Props) {
  useHeaderStatusBar(false, RIDER_PAGE.background);
  return (
    <SafeAreaView edges={['top', 'left', 'right']} style={styles.page}>
      <View style={styles.row}>
        {onBack ? (
          <Pressable
            role="button"
            aria-label="Quay lại"
            hitSlop={5}
            onPress={onBack}
            style={({ pressed }) => [styles.back, pressed && PRESSED]}
          >
            <RiderGlyph name="chevron-back" size={23} color={RIDER_PAGE.ink} />
          </Pressable>
        ) : (
          <RiderHeaderLogo />
        )}
        {title ? (
          <Text role="heading" aria-level={1} style={styles.title}>
            {title}
          </Text>
        ) : (
          <View style={styles.space} />
        )}
        {onMessages ? <MessagesButton onWhite onPress={onMessages} /> : null}
        {onNotifications ? <RiderNotificationBell onWhite unread={unread} onPress={onNotifications} /> : null}
      </View>
    </SafeAreaView>
  );
}

export function RiderHeaderLogo({ inverse = false }: { inverse?: boolean }) {
  return <BrandLogo size={BRAND_LOGO_SIZE.homeHeader} inverse={inverse} />;
}

const styles = StyleSheet.create({
  page: { backgroundColor: RIDER_PAGE.background },
  row: { minHeight: 64, flexDirection: 'row', alignItems: 'center', gap: 9, paddingHorizontal: 20 },
  back: { width: 44, minHeight: 44, justifyContent: 'center' },
  title: { flex: 1, fontSize: 18, lineHeight: 26, fontWeight: '600', color: RIDER_PAGE.ink },
  space: { flex: 1 },
});
