import { type NavigationProp, useFocusEffect, useNavigation } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { RiderRoutes } from '@/core/screen/routes';
import { useNotificationStore } from '@/notifications/store/notificationStore';
import type { Ride } from '@/rides/record/ride';
import { RiderTabHeader } from '@/ui/rider/RiderTabHeader';
import { AdaptiveScreen } from '@/ui/theme/AdaptiveScreen';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { HistoryChoices } from './HistoryChoices';
import type { RideHistoryFilter, RideHistoryPeriod } from './historyPeriods';
import { OpenRideButton } from './OpenRideButton';
import { RiderRideHistoryList } from './RiderRideHistoryList';

/** The rider's rides, as a tab. */
export function HistoryScreen() {
  const navigation = useNavigation<NavigationProp<RiderRoutes>>();
  const [filter, setFilter] = useState<RideHistoryFilter>('ALL');
  const [chosenPeriod, setPeriod] = useState<RideHistoryPeriod>('ALL');
  const period = filter === 'ALL' ? chosenPeriod : 'ALL'; // open reservations are in the future
  useFocusEffect(useCallback(() => void useNotificationStore.getState().markActivityRead(), []));

  const openDetails = useCallback(
    ({ id }: Ride) => navigation.navigate('RiderTripDetails', { rideId: id, fromHistory: true }),
    [navigation],
  );
  return (
    <View style={styles.page}>
      <Header />
      <AdaptiveScreen bottomInset={false}>
        <HistoryChoices filter={filter} onFilter={setFilter} period={chosenPeriod} onPeriod={setPeriod} />
        <OpenRideButton />
        <RiderRideHistoryList filter={filter} period={period} onRidePress={openDetails} />
      </AdaptiveScreen>
    </View>
  );
}

function Header() {
  const navigation = useNavigation<NavigationProp<RiderRoutes>>();
  const unread = useNotificationStore((state) => state.unreadCount);
  const openInbox = () =>
    navigation.navigate('RiderTabs', { screen: 'NotificationInbox', params: { tab: 'notifications' } });
  return <RiderTabHeader unread={unread} onNotifications={openInbox} />;
}

const styles = StyleSheet.create({ page: { flex: 1, ...APP_SURFACE.page } });
