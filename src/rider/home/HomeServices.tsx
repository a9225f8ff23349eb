import { type NavigationProp, useIsFocused, useNavigation } from '@react-navigation/native';
import { Animated, Pressable, StyleSheet, Text, View } from 'react-native';
import { isDeliveryTestApp } from '@/core/config/appVariant';
import { afterStartup } from '@/core/popups/queuedAlert';
import { lazyScreen } from '@/core/screen/lazyScreen';
import type { RiderRoutes } from '@/core/screen/routes';
import { blocksRiderNewBooking } from '@/rides/record/rideStatus';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { useRideStore } from '@/rides/store/rideStore';
import { RiderSectionHeading } from '@/ui/rider/RiderSectionHeading';
import { APP_SURFACE, APP_TEXT, PRESSED } from '@/ui/theme/appTheme';
import { COLORS, FONT_SIZE, FONT_WEIGHT, RADIUS, SPACING } from '@/ui/theme/tokens';
import { HomePicture } from './HomeStartup';
import { HOME_PICTURES } from './homePictures';
import { useHomeAttentionPulse } from './useHomeAttentionPulse';

const DeliveryEntry = lazyScreen(async () => {
  await afterStartup();
  return (await import('@/delivery/store/DeliveryEntry')).DeliveryEntry;
});

type Service = 'bike' | 'car' | 'scheduled';

const SERVICES: [Service, label: string][] = [
  ['bike', 'Xe máy'],
  ['car', 'Ô tô'],
  ['scheduled', 'Đặt trước'],
];

/** The buttons that begin a booking. They do not move while a dialog covers them. */
export function HomeServices({ isCovered = false }: { isCovered?: boolean }) {
  const navigation = useNavigation<NavigationProp<RiderRoutes>>();
  const startBooking = useStartBooking();
  const pulse = useHomeAttentionPulse(useIsFocused() && !isCovered);
  return (
    <>
      <View style={styles.section}>
        <RiderSectionHeading title="Loại dịch vụ" />
        {isDeliveryTestApp() && (
          <View style={styles.deliveries}>
            <DeliveryEntry onPress={() => navigation.navigate('RiderDeliveries')} />
          </View>
        )}
        <View style={styles.services}>
          {SERVICES.map(([service, label]) => (
            <Pressable
              key={service}
              role="button"
              aria-label={`Chọn ${label}`}
              onPress={() => startBooking(service)}
              style={({ pressed }) => [styles.service, pressed && PRESSED]}
            >
              <Animated.View style={{ transform: [{ scale: pulse.pictureScale }] }}>
                <HomePicture source={HOME_PICTURES[service]} style={styles.servicePicture} />
              </Animated.View>
              <Text numberOfLines={2} style={styles.serviceLabel}>
                {label}
              </Text>
            </Pressable>
          ))}
        </View>
      </View>
      <Pressable
        role="button"
        aria-label="Đặt xe ngay, nhận quà liền tay"
        onPress={() => startBooking()}
        style={({ pressed }) => [styles.banner, pressed && styles.bannerPressed]}
      >
        <HomePicture source={HOME_PICTURES.banner} style={styles.bannerPicture} />
        <Animated.View style={[styles.bannerTexts, { transform: [{ scale: pulse.textScale }] }]}>
          <Text maxFontSizeMultiplier={BANNER_MAX_TEXT_SCALE} style={styles.bannerTitle}>
            Đặt xe ngay
          </Text>
          <Text maxFontSizeMultiplier={BANNER_MAX_TEXT_SCALE} style={styles.bannerSubtitle}>
            Nhận quà liền tay
          </Text>
        </Animated.View>
      </Pressable>
    </>
  );
}

/**
 * Begins a booking: a service with the choice of the pickup, the banner with that of the destination. If a ride is
 * under way, shows that ride instead.
 */
function useStartBooking() {
  const navigation = useNavigation<NavigationProp<RiderRoutes>>();
  return (service?: Service) => {
    const { activeRide } = useRideStore.getState();
    if (blocksRiderNewBooking(activeRide?.status, activeRide?.scheduledPhase)) {
      return navigation.navigate('RiderBooking');
    }
    useBookingStore.getState().reset(); // the new booking must not contain anything of an earlier one
    navigation.navigate('RiderLocationPicker', {
      autoFocus: true,
      source: 'home',
      activeField: service ? 'pickup' : 'dropoff',
      initialStep: 'search',
      ...(service && { bookingPreset: service }),
    });
  };
}

const BANNER_HEIGHT = { minHeight: 104, maxHeight: 152 };
const BANNER_MAX_TEXT_SCALE = 1.3; // larger text would not fit on the picture

const styles = StyleSheet.create({
  section: { gap: SPACING.sm },
  deliveries: { minHeight: 79 }, // room for the entry, so that the services below do not move when it appears
  services: { flexDirection: 'row', gap: SPACING.md },
  service: {
    ...APP_SURFACE.card,
    flex: 1,
    alignItems: 'center',
    gap: SPACING.xs,
    paddingHorizontal: SPACING.xs,
    paddingVertical: SPACING.md,
  },
  servicePicture: { width: 74, height: 74 },
  serviceLabel: { ...APP_TEXT.body, fontWeight: FONT_WEIGHT.medium, textAlign: 'center' },
  banner: {
    ...BANNER_HEIGHT,
    minWidth: '100%', // with `width`, phones would make it narrower to keep the ratio
    maxWidth: '100%',
    aspectRatio: 3,
    justifyContent: 'center',
    borderRadius: RADIUS.card,
    overflow: 'hidden',
    backgroundColor: COLORS.primaryLight, // the colour of the picture's edge
  },
  bannerPressed: { opacity: 0.82 },
  // Without a width, phones draw it as wide as its file.
  bannerPicture: { position: 'absolute', top: 0, right: 0, width: 'auto', height: '100%', aspectRatio: 3 },
  bannerTexts: { width: '52%', paddingLeft: SPACING.lg, transformOrigin: 'left' },
  bannerTitle: {
    fontSize: FONT_SIZE.headline,
    lineHeight: 26,
    fontWeight: FONT_WEIGHT.bold,
    color: COLORS.primaryDark,
  },
  bannerSubtitle: { fontSize: FONT_SIZE.body, lineHeight: 20, color: COLORS.primaryDark },
});
