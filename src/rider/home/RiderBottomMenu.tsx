import type { RiderTabRoutes } from '@/core/screen/routes';
import { useUnreadCount } from '@/notifications/unreadCounts';
import { HomeBottomMenu } from '@/ui/rider/HomeBottomMenu';
import { RIDER_UI, RiderGlyph, type RiderGlyphName } from '@/ui/rider/RiderGlyph';

type TabRoute = keyof RiderTabRoutes;

/** The tabs, each with its usual icon and the one that it has while it is shown. */
const PLACES: [TabRoute, label: string, icon: RiderGlyphName, shownIcon: RiderGlyphName][] = [
  ['RiderHome', 'Trang chủ', 'home-outline', 'home'],
  ['NotificationInbox', 'Tin tức', 'newspaper-outline', 'newspaper'],
  ['RiderHistory', 'Hoạt động', 'time-outline', 'time'],
  ['RiderProfile', 'Tài khoản', 'person-outline', 'person-circle'],
];

interface Props {
  /** The tab that is shown; missing on a page above the tabs. */
  active?: string;
  onNavigate: (route: TabRoute) => void;
  overlay?: boolean;
}

/** Leads to the tabs of the rider's app. */
export function RiderBottomMenu({ active, onNavigate, overlay }: Props) {
  const badges: Partial<Record<TabRoute, number>> = {
    NotificationInbox: useUnreadCount('news'),
    RiderHistory: useUnreadCount('activity'),
  };
  const items = PLACES.map(([route, label, icon, shownIcon]) => {
    const isShown = route === active;
    const color = isShown ? RIDER_UI.blue : RIDER_UI.muted;
    return {
      key: route,
      label,
      iconNode: <RiderGlyph name={isShown ? shownIcon : icon} size={18} color={color} />,
      active: isShown,
      badge: badges[route],
      onPress: () => onNavigate(route),
    };
  });
  return <HomeBottomMenu items={items} overlay={overlay} />;
}
