/*
 * Shows one plain home for drivers and riders, with the signed-in profile, links to other screens
 * and the sign-out button. The role from the auth store decides which links appear and which legal
 * screen opens, and isLocalApp() adds the trial entries. HomeStartup wraps the page and decides
 * when it counts as ready, while HomeIntroduction sits last inside it.
 */
import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { StyleSheet, Text } from 'react-native';
import { useAccountSignOut } from '@/account/settings/useAccountSignOut';
import { isLocalApp } from '@/core/config/appVariant';
import { afterStartup } from '@/core/popups/queuedAlert';
import { lazyScreen } from '@/core/screen/lazyScreen';
import type { DriverRoutes, RiderRoutes } from '@/core/screen/routes';
import { useAuthStore } from '@/core/session/authStore';
import { formatVietnamPhone } from '@/core/text/vietnamPhone';
import { Button } from '@/ui/controls/Button';
import { BrandLogo } from '@/ui/headers/BrandLogo';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS } from '@/ui/theme/tokens';
import { HomeIntroduction } from './HomeIntroduction';
import { HomeStartup } from './HomeStartup';
import { TrialBookingButtons } from './TrialBookingButtons';

/**
 * The import starts only after afterStartup() resolves, so this module's code does not compete
 * with the first screen. Swapping the two steps would load it during startup.
 */
const RunningRideContact = lazyScreen(async () => {
  await afterStartup();
  return (await import('./RunningRideContact')).RunningRideContact;
});

/** The home of both apps until they have their own: who is signed in, and the way out. */
export function AccountPage() {
  // Role and profile are selected separately, so a change elsewhere in the auth store does not
  // render the page again.
  const role = useAuthStore((state) => state.role);
  const profile = useAuthStore((state) => state.profile);
  // Two flags serve one button: signingOut shows the spinner, while busy blocks the press.
  const { busy, signingOut, confirmSignOut } = useAccountSignOut(role);
  // The intersection type lets one navigation object accept route names of both apps. It checks
  // names at compile time only, so the role conditions below must keep a driver's route away from
  // riders.
  const navigation = useNavigation<NavigationProp<RiderRoutes & DriverRoutes>>();
  // Any role other than 'driver', including none at all, opens the rider's documents.
  const openLegalDocuments = () =>
    navigation.navigate(role === 'driver' ? 'DriverLegalDocuments' : 'RiderLegalDocuments');

  return (
    <HomeStartup style={styles.page}>
      <BrandLogo size={56} showRole />
      <Text style={styles.name}>{profile?.name}</Text>
      <Text style={styles.phone}>{formatVietnamPhone(profile?.phone ?? '')}</Text>
      <Button modern variant="text" title="Hợp đồng và chính sách" onPress={openLegalDocuments} />
      <Button modern variant="text" title="Tin nhắn" onPress={() => navigation.navigate('ChatList')} />
      {role === 'driver' && isLocalApp() && (
        <Button modern variant="text" title="Bản đồ chuyến đi" onPress={() => navigation.navigate('TripMap')} />
      )}
      {role === 'rider' && isLocalApp() && <TrialBookingButtons />}
      {isLocalApp() && <RunningRideContact />}
      <Button
        modern
        variant="outline"
        title="Đăng xuất"
        loading={signingOut}
        disabled={busy}
        onPress={confirmSignOut}
      />
      <HomeIntroduction role={role} />
    </HomeStartup>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, justifyContent: 'center', padding: 24, gap: 16, backgroundColor: COLORS.pageBackground },
  name: { ...APP_TEXT.heading, textAlign: 'center' },
  phone: { ...APP_TEXT.muted, textAlign: 'center' },
});
