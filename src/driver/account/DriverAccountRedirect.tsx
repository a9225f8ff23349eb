/*
 * Shows a spinner and at once replaces its own route with the legal documents or the private
 * section of the account.
 */
import { type NavigationProp, StackActions, useNavigation } from '@react-navigation/native';
import { useLayoutEffect } from 'react';
import { ActivityIndicator, StyleSheet } from 'react-native';
import type { DriverRoutes } from '@/core/screen/routes';
import { COLORS } from '@/ui/theme/tokens';

/** For routes to a page that has moved. That page replaces this one before anything is seen. */
export function DriverAccountRedirect({ target = 'personal' }: { target?: 'personal' | 'legal' }) {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  // A layout effect runs before the screen is painted. `replace` rather than a push keeps this
  // page out of the history, so going back does not land here and redirect again.
  useLayoutEffect(() => {
    navigation.dispatch(
      target === 'legal'
        ? StackActions.replace('DriverLegalDocuments')
        : StackActions.replace('DriverAccountSection', { section: 'private' }),
    );
  }, [navigation, target]);
  return <ActivityIndicator color={COLORS.primary} style={styles.loading} />;
}

const styles = StyleSheet.create({ loading: { flex: 1 } });
