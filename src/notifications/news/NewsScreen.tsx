import { StackActions, useNavigation } from '@react-navigation/native';
import { useLayoutEffect } from 'react';
import { ActivityIndicator, StyleSheet } from 'react-native';
import { useAuthStore } from '@/core/session/authStore';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { COLORS } from '@/ui/theme/tokens';

/** The news have no page of their own: this one is replaced by the news tab of the inbox. */
export function NewsScreen() {
  const navigation = useNavigation();
  const isRider = useAuthStore((state) => state.role === 'rider');

  useLayoutEffect(() => {
    const params = { tab: 'news' } as const;
    // The tabs are already open below this page: go back to them, because new ones would contain a second home.
    if (isRider) navigation.navigate('RiderTabs', { screen: 'NotificationInbox', params }, { pop: true });
    else navigation.dispatch(StackActions.replace('NotificationInbox', params));
  }, [isRider, navigation]);

  return <ActivityIndicator color={COLORS.primary} style={styles.page} />;
}

const styles = StyleSheet.create({ page: { flex: 1, ...APP_SURFACE.page } });
