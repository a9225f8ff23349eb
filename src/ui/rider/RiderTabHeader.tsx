import { Pressable, StyleSheet, View } from 'react-native';
import { BrandLogo } from '../headers/BrandLogo';
import { BRAND_LOGO_SIZE } from '../headers/brand';
import { HEADER_BUTTON_STYLE, HeaderButton, HomeScreenHeader } from './HomeScreenHeader';
import { RIDER_UI, RiderGlyph } from './RiderGlyph';

interface HeaderProps {
  unread?: number;
  onNotifications?: () => void;
  onQrPress?: () => void;
  onMessages?: () => void;
}

/** Header of the rider's tabs: logo, referral code, messages, notifications. */
export function RiderTabHeader({ unread, onNotifications, onQrPress, onMessages }: HeaderProps) {
  return (
    <HomeScreenHeader
      onReferralQrPress={onQrPress}
      rightAction={
        <View style={styles.actions}>
          {onMessages ? <HeaderButton icon="chatbubbles-outline" label="Tin nhắn" onPress={onMessages} /> : null}
          <RiderNotificationBell unread={unread} onPress={onNotifications} />
        </View>
      }
    >
      <BrandLogo inverse size={BRAND_LOGO_SIZE.homeHeader} style={styles.logo} />
    </HomeScreenHeader>
  );
}

interface BellProps {
  unread?: number;
  onPress?: () => void;
  /** On a white page the bell is dark, in a white circle. */
  onWhite?: boolean;
}

export function RiderNotificationBell({ unread = 0, onPress, onWhite = false }: BellProps) {
  return (
    <Pressable
      role="button"
      aria-label={unread > 0 ? `Thông báo, ${unread} chưa đọc` : 'Thông báo'}
      hitSlop={8}
      onPress={onPress}
      style={({ pressed }) => [HEADER_BUTTON_STYLE, onWhite && WHITE_HEADER_BUTTON_STYLE, pressed && styles.pressed]}
    >
      <RiderGlyph name="notifications-outline" size={23} color={onWhite ? RIDER_UI.ink : RIDER_UI.white} />
      {unread > 0 ? <View style={styles.dot} /> : null}
    </Pressable>
  );
}

export const WHITE_HEADER_BUTTON_STYLE = { backgroundColor: '#FFFFFF', borderWidth: 1, borderColor: RIDER_UI.border };

const styles = StyleSheet.create({
  logo: { alignSelf: 'flex-start' },
  actions: { flexDirection: 'row', gap: 8 },
  pressed: { opacity: 0.8 },
  dot: {
    position: 'absolute',
    top: 8,
    right: 10,
    width: 12, // a disc of 9 and its ring
    height: 12,
    borderRadius: 6,
    borderWidth: 1.5,
    borderColor: '#FFFFFF',
    backgroundColor: '#F43F5E',
  },
});
