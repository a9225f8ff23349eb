import { useFocusEffect, useNavigation, useRoute } from '@react-navigation/native';
import { useCallback, useEffect, useRef } from 'react';

/** A list or a scroll view. */
export type Scrollable =
  | { scrollToOffset(to: { offset: number; animated: boolean }): void }
  | { scrollTo(to: { x: number; y: number; animated: boolean }): void };

const RIDER_TABS = ['RiderHome', 'NotificationInbox', 'RiderHistory', 'RiderProfile'];

/**
 * Scrolls the list of a rider's tab to its top when the tab is opened or its button is pressed. Returns the `ref` of
 * the list. On other screens it does nothing. `enabled` must be false on a driver's screen that has the name of a tab.
 */
export function useRiderTabScrollReset(enabled = true) {
  const navigation = useNavigation();
  const isTab = RIDER_TABS.includes(useRoute().name) && enabled;
  const list = useRef<Scrollable | null>(null);

  const scrollToTop = useCallback(() => {
    if (!isTab || !list.current) return;
    if ('scrollToOffset' in list.current) list.current.scrollToOffset({ offset: 0, animated: false });
    else list.current.scrollTo({ x: 0, y: 0, animated: false });
  }, [isTab]);

  useFocusEffect(scrollToTop);
  useEffect(() => navigation.addListener('tabPress' as never, scrollToTop), [navigation, scrollToTop]);

  return useCallback((shown: Scrollable | null) => {
    list.current = shown;
  }, []);
}
