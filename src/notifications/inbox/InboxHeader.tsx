/*
 * Shows one of two headers, depending on who is looking, with navigation and the unread count read
 * here instead of passed in. The rider's header gets the count and a way to the notifications tab;
 * the driver's has a title, a back button and a chat button, without a count.
 */
import type { NavigationProp } from '@react-navigation/native';
import { useNavigation } from '@react-navigation/native';
import type { AppRoutes } from '@/core/screen/routes';
import { AppIcon } from '@/ui/controls/AppIcon';
import { HeaderBackButton } from '@/ui/headers/HeaderBackButton';
import { PlainScreenHeader } from '@/ui/headers/PlainScreenHeader';
import { HeaderButton } from '@/ui/rider/HeaderButton';
import { RiderTabHeader } from '@/ui/rider/RiderTabHeader';
import { COLORS } from '@/ui/theme/tokens';
import { useNotificationStore } from '../store/notificationStore';

/**
 * Typed as the inbox's own route, so that `setParams` below accepts its `tab` parameter.
 */
type Navigation = NavigationProp<AppRoutes, 'NotificationInbox'>;

/**
 * The header of the inbox, which is a tab for riders and a page with a back button for drivers. Both lead to the chats.
 */
export function InboxHeader({ isRider }: { isRider: boolean }) {
  const navigation = useNavigation<Navigation>();
  // Selects just the count, so other changes in the store do not render the header again.
  const unread = useNotificationStore((state) => state.unreadCount);
  const openChats = () => navigation.navigate('ChatList');

  if (isRider) {
    // Changes the parameter of the open screen, so no other screen is put on the stack.
    const showNotifications = () => navigation.setParams({ tab: 'notifications' });
    return <RiderTabHeader unread={unread} onNotifications={showNotifications} onMessages={openChats} />;
  }
  return (
    <PlainScreenHeader
      title="Hộp thư"
      left={<HeaderBackButton color={COLORS.onPrimary} onPress={navigation.goBack} />}
      right={
        <HeaderButton label="Tin nhắn" onPress={openChats}>
          <AppIcon name="chatbubble-ellipses-outline" size={23} color={COLORS.onPrimary} />
        </HeaderButton>
      }
    />
  );
}
