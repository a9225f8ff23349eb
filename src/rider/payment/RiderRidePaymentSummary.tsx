/*
 * Draws the receipt of a completed ride: the total and payment method first, then the rows that
 * costsOf builds, then the route and the VAT note. costsOf only decides which rows exist and in
 * which order; CostRow draws them.
 */
import { StyleSheet, View } from 'react-native';
import { type Cost, CostRow, CostText } from '@/rides/display/CostRow';
import { RideVatNote } from '@/rides/display/RideVatNote';
import { TripRouteAddresses } from '@/rides/display/TripRouteAddresses';
import type { Ride } from '@/rides/record/ride';
import { rideCustomerPaysTotal, rideReferralWalletPaymentSplit } from '@/rides/record/ridePrices';
import { ridePaymentMethodLabel } from '@/rides/tripSheet/ridePaymentMethodLabel';
import { SPACING } from '@/ui/theme/tokens';
import { SheetHeading } from '../trip/SheetHeading';

interface Props {
  ride: Ride;
  /**
   * Handed on to the heading as it is; the summary works without it.
   */
  onDetailsPress?: () => void;
}

/** What a completed ride cost, and how it was paid. */
export function RiderRidePaymentSummary({ ride, onDetailsPress }: Props) {
  // Prices of a ride in any other state are not shown here, whatever the caller passes.
  if (ride.status !== 'COMPLETED') return null;
  return (
    <View style={styles.summary}>
      <SheetHeading title="Chuyến đi hoàn thành" onDetailsPress={onDetailsPress} />
      <View>
        <CostRow strong label="Thanh toán" amount={rideCustomerPaysTotal(ride)} />
        <CostText label="Phương thức" value={ridePaymentMethodLabel(ride)} />
        {costsOf(ride).map(({ key, ...cost }) => (
          <CostRow key={key ?? cost.label} {...cost} />
        ))}
      </View>
      <TripRouteAddresses ride={ride} showIcons={false} />
      <RideVatNote />
    </View>
  );
}

/** What the total is made of. */
function costsOf(ride: Ride): (Cost & { key?: string })[] {
  const { walletPaid, cashDue } = rideReferralWalletPaymentSplit(ride);
  // A ride without a price summary leaves all of these undefined, which the checks below turn into
  // missing rows.
  const { routeFareAmountVnd, routeFareListVnd, discountVnd, dropoffChangeFeeTotalVnd, displayFees, otherFeesVnd } =
    ride.priceSummary ?? {};
  const isDiscounted = isPositive(discountVnd);
  // A fare of 52,000 with a list price of 60,000 and a discount of 8,000 gives three rows, the
  // last one negative. Without a discount there is a single row under another label.
  const fare: Cost[] = isDiscounted
    ? [
        { label: 'Cước sau ưu đãi', amount: routeFareAmountVnd },
        { label: 'Giá niêm yết', amount: routeFareListVnd },
        { label: 'Giảm giá', amount: discountVnd, negative: true },
      ]
    : [{ label: 'Cước chuyến', amount: routeFareAmountVnd }];

  // The order here is the order on screen. A missing route fare drops the list price and the
  // discount with it. Display fees are shown whatever their amount, and get a key from their id
  // because labels may repeat.
  return [
    ...onlyPositive({ label: 'Ví thưởng', amount: walletPaid }),
    ...onlyPositive({ label: 'Tiền mặt', amount: cashDue }),
    ...(routeFareAmountVnd == null ? [] : fare),
    ...onlyPositive({ label: 'Phí đổi điểm đến', amount: dropoffChangeFeeTotalVnd }),
    ...(displayFees ?? []).map(({ id, label, amountVnd }) => ({ key: `fee ${id}`, label, amount: amountVnd })),
    ...onlyPositive({ label: 'Phí thu hộ', amount: otherFeesVnd }),
  ];
}

/**
 * A missing amount becomes NaN or 0, and neither is greater than 0.
 */
const isPositive = (amount: Cost['amount']) => Number(amount) > 0;
/**
 * Returns a list of one or none, so that it can be spread into the rows.
 */
const onlyPositive = (cost: Cost) => (isPositive(cost.amount) ? [cost] : []);

const styles = StyleSheet.create({ summary: { gap: SPACING.md } });
