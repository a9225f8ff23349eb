/*
 * Draws one vehicle as a card with its picture, name, duration, nearby drivers and price. It keeps
 * no state: the list passes in the estimate and the discount, rowPrice() turns them into texts,
 * and presses go back through the two callbacks. A press area fills the card behind the contents,
 * which let touches through to it, except for the button that explains the price.
 */
import type { ComponentProps } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, Text, View } from 'react-native';
import { formatCurrency } from '@/core/text/format';
import { rideEstimateTotalVnd } from '@/rides/record/ridePrices';
import type { RideEstimate } from '@/rides/store/rideEstimate';
import { riderVehicleIconSource } from '@/rides/vehicles/vehicleArtwork';
import type { VehicleCatalogItem } from '@/rides/vehicles/vehicleItem';
import { AppIcon } from '@/ui/controls/AppIcon';
import { PublicAssetImage } from '@/ui/images/PublicAssetImage';
import { ACCOUNT_TYPOGRAPHY, APP_UI, PRESSED } from '@/ui/theme/appTheme';
import { COLORS, FONT_SIZE } from '@/ui/theme/tokens';
import { riderBookingArtwork, riderQuoteMascot } from '../vehicles/vehiclePictures';
import type { VehicleDiscount } from '../vouchers/useVehicleVoucherPreviews';
import { NearbyDriverCount } from './NearbyDriverCount';

/**
 * The ref belongs to the outer view of the card, so the list can find the position of the chosen
 * row.
 */
interface BookingVehicleRowProps extends Pick<ComponentProps<typeof View>, 'ref'> {
  vehicle: VehicleCatalogItem;
  selected: boolean;
  disabled: boolean;
  /**
   * Undefined as long as the vehicle has no price; isPricing then decides between a spinner and a
   * dash.
   */
  estimate: RideEstimate | undefined;
  discount: VehicleDiscount;
  /** The price is being fetched. */
  isPricing: boolean;
  driverCount: number | undefined;
  onChoose(): void;
  onExplainPrice(): void;
}

/** One vehicle with its price. A press on the row chooses the vehicle; the button in it explains the price. */
export function BookingVehicleRow(row: BookingVehicleRowProps) {
  const { vehicle, selected, disabled, estimate, discount, isPricing, driverCount } = row;
  // Zero stands for an unknown duration and hides the line, including the number of drivers: 12.4
  // becomes 12, while 0.4 becomes 0 and is not shown.
  const minutes = Math.round(estimate?.durationMin ?? 0);
  // The radio button and the price button are siblings, because a button nested in another is hard
  // to reach with a screen reader. "none" lets touches fall through to the press area behind;
  // "box-none" does so too, but leaves the price button its own. The name is hidden from screen
  // readers, as the radio button already says it.
  return (
    <View ref={row.ref} style={[styles.row, selected && styles.chosen]}>
      <Pressable
        role="radio"
        aria-label={vehicle.label}
        aria-checked={selected}
        aria-disabled={disabled}
        disabled={disabled}
        onPress={row.onChoose}
        style={({ pressed }) => [StyleSheet.absoluteFill, styles.surface, pressed && styles.pressed]}
      />
      <View pointerEvents="none">
        <VehiclePicture vehicle={vehicle} />
        {selected && <AppIcon name="checkmark-circle" size={18} color={COLORS.action} style={styles.check} />}
      </View>
      <View pointerEvents="box-none" style={styles.texts}>
        <View pointerEvents="none" style={styles.about}>
          <Text aria-hidden numberOfLines={2} style={styles.name}>
            {vehicle.label}
          </Text>
          {minutes > 0 && (
            <View style={styles.facts}>
              <Text numberOfLines={1} style={styles.minutes}>
                ≈ {minutes} phút
              </Text>
              <NearbyDriverCount count={driverCount} />
            </View>
          )}
        </View>
        <View pointerEvents="box-none" style={styles.price}>
          {estimate ? <Price {...rowPrice(estimate, discount)} /> : <NoPrice isPricing={isPricing} />}
          <Pressable
            role="button"
            aria-label={`Xem thông tin giá ${vehicle.label}`}
            hitSlop={{ top: 6, bottom: 12, left: 16, right: 12 }}
            onPress={row.onExplainPrice}
            style={({ pressed }) => pressed && PRESSED}
          >
            <Text style={styles.explain}>Chi tiết giá</Text>
          </Pressable>
        </View>
      </View>
    </View>
  );
}

/**
 * Tries the mascot first, then the booking artwork, which may fall back on the vehicle's icon. The
 * fallback source is looked up with fallbackIcon set to undefined after the spread, so that an
 * icon in the vehicle itself cannot take its place.
 */
function VehiclePicture({ vehicle }: { vehicle: VehicleCatalogItem }) {
  const own = riderBookingArtwork({ ...vehicle, fallbackIcon: undefined });
  const source =
    riderQuoteMascot(vehicle) ?? riderBookingArtwork({ ...vehicle, fallbackIcon: riderVehicleIconSource(vehicle) });
  return (
    <PublicAssetImage aria-hidden source={source} fallbackSource={own} resizeMode="contain" style={styles.picture} />
  );
}

interface RowPrice {
  price: string;
  /** The price before the vouchers. */
  formerPrice: string | null;
}

/** The price of a row. "≈" marks the price of an estimated route. */
function rowPrice(estimate: RideEstimate, { discountVnd, summary }: VehicleDiscount): RowPrice {
  // The total after the discount, formatted. For an estimated route, 20,000 is shown as "≈ 20.000"
  // with the currency sign.
  const total = formatCurrency(rideEstimateTotalVnd(estimate, discountVnd, summary));
  // The former price is the same estimate without the discount. At a discount of 0 it is null,
  // since the row would otherwise strike out the very price it asks for.
  return {
    price: estimate.durationSource === 'ESTIMATED' ? `≈ ${total}` : total,
    formerPrice: discountVnd > 0 ? formatCurrency(rideEstimateTotalVnd(estimate)) : null,
  };
}

/**
 * A screen reader does not convey that a price is struck out, so the former price gets a label
 * that says what it is.
 */
const Price = ({ price, formerPrice }: RowPrice) => (
  <View pointerEvents="none" style={styles.amounts}>
    {formerPrice && (
      <Text aria-label={`Giá trước ưu đãi ${formerPrice}`} style={styles.formerPrice}>
        {formerPrice}
      </Text>
    )}
    <Text style={styles.amount}>{price}</Text>
  </View>
);

/**
 * The dash means that no price is on its way. A spinner there would promise one.
 */
const NoPrice = ({ isPricing }: { isPricing: boolean }) =>
  isPricing ? (
    <ActivityIndicator aria-label="Đang tính giá" size="small" color={COLORS.action} />
  ) : (
    <Text style={styles.amount}>—</Text>
  );

/**
 * The press area lies inside the border of the card, so its corners are rounder by the border's
 * width: 16 − 1 = 15. The negative offsets let the check mark stick out over the corner of the
 * picture.
 */
const styles = StyleSheet.create({
  row: {
    minHeight: 82,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 12,
    paddingVertical: 10,
    borderRadius: 16,
    borderWidth: 1,
    borderColor: APP_UI.border,
  },
  chosen: { borderColor: COLORS.action, backgroundColor: COLORS.primarySoft },
  surface: { borderRadius: 15 },
  pressed: { backgroundColor: COLORS.primaryLight },
  picture: { width: 52, height: 52 },
  check: { position: 'absolute', right: -4, bottom: -2, borderRadius: 9, backgroundColor: COLORS.background },
  // With large text the price goes below the name.
  texts: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 8 },
  about: { flexGrow: 1, flexShrink: 1, gap: 2 },
  name: { ...ACCOUNT_TYPOGRAPHY.title, color: APP_UI.ink },
  facts: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  minutes: { fontSize: FONT_SIZE.small, lineHeight: 18, color: APP_UI.muted },
  price: { flexGrow: 1, alignItems: 'flex-end', gap: 4 },
  amounts: { alignItems: 'flex-end' },
  amount: { ...ACCOUNT_TYPOGRAPHY.title, color: APP_UI.ink },
  formerPrice: { fontSize: FONT_SIZE.caption, lineHeight: 16, color: APP_UI.muted, textDecorationLine: 'line-through' },
  explain: { fontSize: FONT_SIZE.small, lineHeight: 18, fontWeight: '500', color: APP_UI.link },
});
