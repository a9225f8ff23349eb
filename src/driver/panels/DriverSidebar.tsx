import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import type { UserProfile } from '@/core/session/sessionTypes';
import { type DriverProfile, driverVehicleName } from '@/rides/service/driverProfile';
import { categoryFromVehicleKey } from '@/rides/vehicles/vehicleKeys';
import { AccountNavigationRow } from '@/ui/account/AccountNavigationRow';
import { AppIcon, type IconName } from '@/ui/controls/AppIcon';
import { MotorbikeIcon } from '@/ui/controls/MotorbikeIcon';
import { BrandLogo } from '@/ui/headers/BrandLogo';
import { BRAND_LOGO_SIZE } from '@/ui/headers/brand';
import { HOME_HEADER_CONTENT_HEIGHT } from '@/ui/headers/headerAppearance';
import { ACCOUNT_TYPOGRAPHY, APP_SURFACE, PRESSED } from '@/ui/theme/appTheme';
import { SCREEN_HEADER_CONTROL_STYLE } from '@/ui/theme/screenLayout';
import { COLORS, SPACING } from '@/ui/theme/tokens';

export interface DriverMenuEntry {
  icon: IconName;
  /** Also the entry's key. */
  title: string;
  /** Unread items. */
  badge?: number;
  reviewWarning?: boolean;
  reviewWarningLabel?: string;
  onPress: () => void;
}

interface DriverSidebarProps {
  driver: DriverProfile | null;
  /** The profile of the session. */
  profile: UserProfile | null;
  items: readonly DriverMenuEntry[];
  onClose: () => void;
}

/** The menu of the driver's home. */
export function DriverSidebar({ driver, profile, items, onClose }: DriverSidebarProps) {
  const isOwnRecord = driver !== null && profile?.role === 'driver' && driver.id === profile.id;
  return (
    <View style={styles.menu}>
      <SafeAreaView edges={['top', 'left', 'right']} style={styles.band}>
        <View style={styles.header}>
          <BrandLogo inverse size={BRAND_LOGO_SIZE.drawer} />
          <Pressable
            role="button"
            aria-label="Đóng menu"
            hitSlop={8}
            onPress={onClose}
            style={({ pressed }) => [SCREEN_HEADER_CONTROL_STYLE, pressed && PRESSED]}
          >
            <AppIcon name="close" size={26} color={COLORS.onPrimary} />
          </Pressable>
        </View>
      </SafeAreaView>
      <SafeAreaView edges={['bottom', 'left', 'right']} style={styles.content}>
        <ScrollView contentContainerStyle={styles.entries}>
          <View style={styles.card}>
            {items.map((item, index) => (
              <AccountNavigationRow
                key={item.title}
                {...item}
                presentation="sidebar"
                last={index === items.length - 1}
              />
            ))}
          </View>
        </ScrollView>
        {isOwnRecord && <Vehicle driver={driver} />}
      </SafeAreaView>
    </View>
  );
}

function Vehicle({ driver }: { driver: DriverProfile }) {
  const category = driver.vehicleCategory ?? categoryFromVehicleKey(driver.vehicleType);
  const name = driverVehicleName(driver);
  const plate = driver.licensePlate?.trim();
  return (
    <View style={styles.vehicle}>
      {category === 'bike' ? (
        <MotorbikeIcon facing="front" size={22} color={COLORS.muted} />
      ) : (
        <AppIcon name="car" size={22} color={COLORS.muted} />
      )}
      <Text style={styles.vehicleText}>
        {name}
        {name && plate && ', '}
        {plate && <Text style={styles.plate}>{plate}</Text>}
        {!name && !plate && 'Chưa có thông tin xe'}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  menu: { flex: 1, backgroundColor: COLORS.pageBackground },
  band: { backgroundColor: COLORS.primary },
  header: {
    minHeight: HOME_HEADER_CONTENT_HEIGHT,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingLeft: SPACING.lg,
    paddingRight: SPACING.sm,
  },
  content: { flex: 1 },
  entries: { padding: SPACING.md },
  card: { ...APP_SURFACE.card, overflow: 'hidden' },
  vehicle: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.md,
    paddingHorizontal: SPACING.xl,
    paddingVertical: SPACING.md,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: COLORS.border,
  },
  vehicleText: { ...ACCOUNT_TYPOGRAPHY.body, flex: 1, color: COLORS.text },
  plate: { fontWeight: '500' },
});
