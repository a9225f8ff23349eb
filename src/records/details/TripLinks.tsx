/*
 * Shows up to two cards that lead away from a ride: one to its transport contract, if the reader
 * may see it, and one to the support screen. The role picks the pair of target screens, and both
 * cards hand over the ride's id. Both are drawn by the same pressable card, which differs in icon,
 * texts and target.
 */
import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import type { UserRole } from '@/core/config/appVariant';
import type { DriverRoutes, RiderRoutes } from '@/core/screen/routes';
import { readNumber } from '@/rides/record/priceSummary';
import type { Ride } from '@/rides/record/ride';
import { formatRideCode } from '@/rides/record/rideCode';
import { AppIcon, type IconName } from '@/ui/controls/AppIcon';
import { APP_TEXT, APP_UI, PRESSED } from '@/ui/theme/appTheme';
import { detailsStyles } from './detailsStyles';
import { hasTransportContract } from './hasTransportContract';

const CONTRACT_TITLE = 'Hợp đồng vận tải điện tử';

/** The links from a ride to its contract and to the help with it. */
export function TripLinks({ ride, role }: { ride: Ride; role: UserRole }) {
  // The route types of both apps are joined, so one navigation object accepts the screens of
  // either role.
  const navigation = useNavigation<NavigationProp<RiderRoutes & DriverRoutes>>();
  // "as const" keeps the exact route names; as plain strings they would not pass the type check of
  // navigate.
  const [contract, support] =
    role === 'driver'
      ? (['DriverTransportContract', 'DriverSupportCenter'] as const)
      : (['RiderTransportContract', 'RiderSupportCenter'] as const);
  const code = formatRideCode(ride.id);
  const contractParams = { rideId: ride.id, title: CONTRACT_TITLE, includedVatAmount: includedVatVnd(ride) };

  return (
    <>
      {hasTransportContract(ride, role) && (
        <LinkCard
          icon="document-text-outline"
          title={CONTRACT_TITLE}
          onPress={() => navigation.navigate(contract, contractParams)}
        />
      )}
      <LinkCard
        icon="help-buoy-outline"
        title="Hỗ trợ chuyến này"
        text={`Mã chuyến: ${code}`}
        spokenTitle={`Hỗ trợ chuyến ${code}`}
        onPress={() => navigation.navigate(support, { rideId: ride.id })}
      />
    </>
  );
}

/**
 * The amount on the ride comes before the one in its settlement, and 0 stands in if both are
 * missing. Because ?? skips just null and undefined, a stored 0 on the ride is kept and the
 * settlement is not asked.
 */
const includedVatVnd = ({ includedVatAmount, settlement }: Ride): number =>
  readNumber(includedVatAmount ?? settlement?.includedVatAmount ?? 0);

interface LinkCardProps {
  icon: IconName;
  title: string;
  text?: string;
  /**
   * Read out by a screen reader in place of the texts on the card, so it has to include whatever
   * matters in them. The support card puts the ride code here for that reason.
   */
  spokenTitle?: string;
  onPress: () => void;
}

const LinkCard = ({ icon, title, text, spokenTitle = title, onPress }: LinkCardProps) => (
  <Pressable
    role="button"
    aria-label={spokenTitle}
    onPress={onPress}
    style={({ pressed }) => [detailsStyles.card, styles.card, pressed && PRESSED]}
  >
    <AppIcon name={icon} container="soft" />
    <View style={styles.texts}>
      <Text style={styles.title}>{title}</Text>
      {text && <Text style={APP_TEXT.muted}>{text}</Text>}
    </View>
    <AppIcon name="chevron-forward" size={18} color={APP_UI.muted} />
  </Pressable>
);

const styles = StyleSheet.create({
  card: { flexDirection: 'row', alignItems: 'center' },
  texts: { flex: 1 },
  title: { ...APP_TEXT.body, fontWeight: '500' },
});
