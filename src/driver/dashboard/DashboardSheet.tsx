import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { Pressable, ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { isDeliveryTestApp } from '@/core/config/appVariant';
import { afterStartup } from '@/core/popups/queuedAlert';
import { lazyScreen } from '@/core/screen/lazyScreen';
import type { DriverRoutes } from '@/core/screen/routes';
import { useTimePassed } from '@/core/screen/useTimePassed';
import { useAuthStore } from '@/core/session/authStore';
import { getBrandLogoSource } from '@/ui/headers/brand';
import { BrandHero } from '@/ui/images/BrandHero';
import { UiHero } from '@/ui/images/UiHero';
import { APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { IS_IPAD } from '@/ui/theme/screenLayout';
import { COLORS, FONT_WEIGHT, RADIUS, SHADOW, SPACING } from '@/ui/theme/tokens';
import { useDriverStore } from '../dispatch/driverStore';
import { homeGreeting } from '../panels/homeGreeting';
import { isDriverWalletOnlineBlock } from '../panels/onlineBlocks';
import { DashboardTripCard, tripCardRide } from './DashboardTripCard';
import { useHome } from './home';
import { useRoomForDeliveries } from './useRoomForDeliveries';

const DeliveryEntry = lazyScreen(async () => {
  await afterStartup();
  return (await import('@/delivery/store/DeliveryEntry')).DeliveryEntry;
});

/** What the driver should know now: their ride, what keeps them from work, a greeting. */
export function DashboardSheet() {
  const { frame, grouped, mapLayout } = useHome(({ layout }) => layout.places);
  const { width, left, bottom, maxHeight } = frame;
  const place = { width, left, bottom, maxHeight, top: mapLayout.sidePanel ? frame.top : undefined };
  return (
    <View pointerEvents="box-none" style={[styles.place, place]}>
      <SafeAreaView
        edges={frame.floating ? [] : ['bottom']}
        onLayout={useHome(({ layout }) => layout.measureSheet)}
        style={[styles.sheet, frame.floating && styles.floating]}
      >
        <ScrollView
          bounces={false}
          style={{ maxHeight: Math.max(0, maxHeight - 32) }}
          contentContainerStyle={[styles.content, grouped && styles.tabletContent]}
        >
          <Deliveries />
          <NextRide />
          <Greeting />
          <Refusal />
          <HomeHero />
        </ScrollView>
      </SafeAreaView>
    </View>
  );
}

function Deliveries() {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const { hasRoom, onKnown } = useRoomForDeliveries();
  const { fontScale = 1 } = useWindowDimensions();
  if (!isDeliveryTestApp()) return null;
  const entry = <DeliveryEntry driver onPress={() => navigation.navigate('DriverDeliveries')} onKnown={onKnown} />;
  const roomHeight = 36 + fontScale * (APP_TEXT.heading.lineHeight + APP_TEXT.muted.lineHeight);
  return hasRoom ? <View style={{ minHeight: roomHeight }}>{entry}</View> : entry;
}

function NextRide() {
  const ride = useDriverStore(tripCardRide);
  const isActive = useDriverStore((state) => ride !== null && state.activeRide === ride);
  return ride && <DashboardTripCard ride={ride} isActive={isActive} />;
}

function Greeting() {
  const driverName = useHome(({ record }) => record.driver?.name);
  const accountName = useAuthStore((state) => state.profile?.name);
  return (
    <Text role="heading" style={styles.greeting}>
      {homeGreeting(driverName ?? accountName, 'driver')}
    </Text>
  );
}

/** Why the driver gets no rides. Problems of the dossier and the wallet have dialogs instead. */
function Refusal() {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const onlineBlocked = useHome(({ gates }) => gates.onlineBlocked);
  const { canReceiveRides = true, code, message } = useHome(({ record }) => record.driver?.eligibility) ?? {};
  if (canReceiveRides || !message || onlineBlocked || isDriverWalletOnlineBlock(code)) return null;
  return (
    <Pressable
      role="button"
      onPress={() => navigation.navigate('DriverAccountSection', { section: 'private' })}
      style={({ pressed }) => [styles.refusal, pressed && styles.pressed]}
    >
      <Text style={styles.refusalText}>{message}</Text>
      <Text style={styles.refusalLink}>Xem hồ sơ ›</Text>
    </Pressable>
  );
}

/** Invites an offline driver to go online. */
function HomeHero() {
  const hasRide = useDriverStore((state) => state.activeRide !== null);
  const isRead = useDriverStore((state) => state.isActiveRideRead);
  const isInvited = useHome(({ gates }) => !gates.isOnline && !gates.onlineBlocked);
  if (hasRide) return null;
  if (!isRead) return <UnreadRides keepsPlace={isInvited} />;
  if (!isInvited) return null;
  return (
    <UiHero
      slot="DRIVER_HOME_HERO"
      fallbackTitle="Sẵn sàng cho hành trình mới?"
      fallbackSubtitle="Bật hoạt động để bắt đầu nhận chuyến gần bạn"
      formatSubtitle={formatActivitySubtitle}
      appearance="inverse"
      fallbackIllustration={getBrandLogoSource(true, true)}
      allowConfiguredIllustration={false}
      compact
    />
  );
}

/** Until the rides have been read, the driver may have one, so nothing here may suggest that they are free. */
function UnreadRides({ keepsPlace }: { keepsPlace: boolean }) {
  const isLong = useTimePassed(1_000);
  if (!isLong && !keepsPlace) return null;
  return (
    <BrandHero
      title={isLong ? 'Đang tải chuyến của bạn…' : ''}
      subtitle={isLong ? 'Nếu bạn đang có chuyến, chuyến sẽ tự mở ra' : null}
      illustration={getBrandLogoSource(true, true)}
      appearance="inverse"
      compact
    />
  );
}

/** The operator's texts say "online" for what the switch calls "hoạt động". */
export const formatActivitySubtitle = (subtitle: string): string => subtitle.replace(/\bonline\b/gi, 'hoạt động');

const styles = StyleSheet.create({
  place: { position: 'absolute' },
  sheet: {
    ...SHADOW.sheet,
    borderTopLeftRadius: 20,
    borderTopRightRadius: 20,
    backgroundColor: COLORS.background,
  },
  floating: { borderRadius: RADIUS.card },
  content: { gap: SPACING.md, padding: SPACING.lg },
  tabletContent: { paddingHorizontal: IS_IPAD ? 24 : SPACING.lg },
  greeting: { ...APP_TEXT.heading, fontSize: 18, lineHeight: 26 },
  refusal: { gap: SPACING.xs, padding: SPACING.md, borderRadius: RADIUS.button, backgroundColor: COLORS.warningBg },
  pressed: { opacity: 0.8 },
  refusalText: { ...APP_TEXT.body, color: COLORS.warningText },
  refusalLink: { ...APP_TEXT.body, fontWeight: FONT_WEIGHT.medium, color: APP_UI.link },
});
