import { StyleSheet, View } from 'react-native';
import { AppIcon } from '../controls/AppIcon';
import { BrandLogo } from '../headers/BrandLogo';
import { BRAND_LOGO_SIZE } from '../headers/brand';
import { HeaderButton } from './HeaderButton';
import { HomeScreenHeader } from './HomeScreenHeader';
import { RIDER_UI, RiderGlyph } from './RiderGlyph';
import { RIDER_PAGE } from './riderPage';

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
          {onMessages ? <MessagesButton onPress={onMessages} /> : null}
          <RiderNotificationBell unread={unread} onPress={onNotifications} />
        </View>
      }
    >
      <BrandLogo inverse size={BRAND_LOGO_SIZE.homeHeader} style={styles.logo} />
    </HomeScreenHeader>
  );
}

interface ButtonProps {
  onPress?: () => void;
  /** Dark, in a white circle. */
  onWhite?: boolean;
}

export function MessagesButton({ onPress, onWhite = false }: ButtonProps) {
  return (
    <HeaderButton label="Tin nhắn" onWhite={onWhite} onPress={onPress}>
      <AppIcon name="chatbubbles-outline" size={23} color={onWhite ? RIDER_PAGE.ink : RIDER_UI.white} />
    </HeaderButton>
  );
}

export function RiderNotificationBell({ unread = 0, onPress, onWhite = false }: ButtonProps & { unread?: number }) {
  return (
    <HeaderButton
      label={unread > 0 ? `Thông báo, ${unread} chưa đọc` : 'Thông báo'}
      onWhite={onWhite}
      onPress={onPress}
    >
      <RiderGlyph name="notifications-outline" size={23} color={onWhite ? RIDER_PAGE.ink : RIDER_UI.white} />
      {unread > 0 ? <View style={styles.dot} /> : null}
    </HeaderButton>
  );
}

const styles = StyleSheet.create({
  logo: { alignSelf: 'flex-start' },
  actions: { flexDirection: 'row', gap: 8 },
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
