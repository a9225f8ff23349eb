import type { NativeStackScreenProps } from '@react-navigation/native-stack';
import { useEffect } from 'react';
import { ActivityIndicator, StyleSheet } from 'react-native';
import type { DriverRoutes } from '@/core/screen/routes';
import { COLORS } from '@/ui/theme/tokens';

/** The former board of reservations. Older notifications open it, and it opens the customers, which have replaced it. */
export function DriverOpenBoardScreen({ navigation }: NativeStackScreenProps<DriverRoutes, 'DriverOpenBoard'>) {
  useEffect(() => navigation.replace('DriverCustomers', { highlightQueue: true }), [navigation]);
  return <ActivityIndicator color={COLORS.primary} style={styles.spinner} />;
}

const styles = StyleSheet.create({ spinner: { flex: 1 } });
