/*
 * Builds the rider's page of a ride from the ride's status and from what `useTripDetails`
 * returned. The status decides on the parts: the driver's card until completion, the rating and
 * the invoice request after it, the payment unless the ride was cancelled. `tripDetailsRows`
 * supplies the texts as rows, which go to `RiderTripRoute` for the places and to
 * `RiderTripInfoRow` for the rest. `details` serves the notice about a failed reading and the
 * rating.
 */
import { StyleSheet, Text, View } from 'react-native';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { withoutLoneWord } from '@/core/text/lineBreaks';
import { RiderDriverIdentity } from '@/rides/display/RiderDriverIdentity';
import { RideVatNote } from '@/rides/display/RideVatNote';
import type { Ride } from '@/rides/record/ride';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { Button } from '@/ui/controls/Button';
import { APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { RADIUS, SPACING } from '@/ui/theme/tokens';
import { RideInvoiceRequestAction } from '../documents/RideInvoiceRequestAction';
import { detailsStyles } from './detailsStyles';
import { RebookButton } from './RebookButton';
import { RiderTripInfoRow } from './RiderTripInfoRow';
import { RiderTripRoute } from './RiderTripRoute';
import { RiderTripStatusBadge, TripHeading } from './TripHeading';
import { TripLinks } from './TripLinks';
import { TripNote, TripNotes } from './TripNotes';
import { TripRating } from './TripRating';
import { distanceText, hasDistance, metadataRows, riderPaymentRows, routeRows, type TripRow } from './tripDetailsRows';
import type { TripDetails } from './useTripDetails';

/**
 * `ride` comes apart from `details`, because the parent renders this page only once there is a
 * ride. Nothing here has to check for a missing one.
 */
interface Props {
  ride: Ride;
  details: TripDetails;
  /**
   * Only a page opened from the history offers to book again, and only for a completed or
   * cancelled ride.
   */
  fromHistory: boolean;
}

export function RiderTripPage({ ride, details, fromHistory }: Props) {
  // Part of the key of `RideInvoiceRequestAction`. Another ride or another account mounts that
  // component anew, so its state cannot pass from one to the other.
  const account = useAuthStore(signedInAccount);
  const isCompleted = ride.status === 'COMPLETED';
  // While neither flag is set, the ride is still ahead or under way. It then has a payment card,
  // but no rating, invoice request or rebooking.
  const isCancelled = ride.status === 'CANCELLED';
  // Falsy before completion as well as without a settlement, so one check covers both. An operator
  // without a name leaves the note without a label, but its text still appears.
  const obligations = isCompleted && ride.settlement?.transportObligations;

  return (
    <>
      {details.failure && <RefreshNotice details={details} />}
      {!isCompleted && <DriverCard ride={ride} />}
      {obligations && (
        <TripNote
          label={obligations.operator?.name ?? undefined}
          text={withoutLoneWord(
            'Hóa đơn cước do đơn vị vận tải phát hành. Biên nhận chuyến chưa phải hóa đơn điện tử.',
          )}
        />
      )}
      <TripNotes ride={ride} />
      {isCompleted && <TripRating ride={ride} details={details} />}

      <View style={detailsStyles.card}>
        <TripHeading
          isCompleted={isCompleted}
          badge={<RiderTripStatusBadge ride={ride} />}
          action={fromHistory && (isCompleted || isCancelled) && <RebookButton rideId={ride.id} />}
        />
        <Rows rows={metadataRows(ride, 'rider')} />
      </View>

      <View style={detailsStyles.card}>
        {hasDistance(ride) && (
          <View style={styles.distance}>
            <Text style={detailsStyles.eyebrow}>QUÃNG ĐƯỜNG</Text>
            <Text style={styles.distancePill}>{distanceText(ride)}</Text>
          </View>
        )}
        <RiderTripRoute rows={routeRows(ride)} />
        {ride.pickupChangedAt && <Text style={APP_TEXT.muted}>Điểm đón đã thay đổi</Text>}
      </View>

      {!isCancelled && (
        <View style={detailsStyles.card}>
          <Text style={detailsStyles.eyebrow}>CHI TIẾT THANH TOÁN</Text>
          <Rows rows={riderPaymentRows(ride)} />
          <RideVatNote />
          {isCompleted && <RideInvoiceRequestAction key={`${ride.id} ${account}`} rideId={ride.id} />}
        </View>
      )}
      <TripLinks ride={ride} role="rider" />
    </>
  );
}

/**
 * Stands above a ride that is already on the page: after a failed reading the rider keeps the last
 * known data and can try again.
 */
const RefreshNotice = ({ details: { refreshing, refresh } }: { details: TripDetails }) => (
  <View style={detailsStyles.card}>
    <AnnouncedText role="alert" style={APP_TEXT.body}>
      Chưa cập nhật được thông tin chuyến.
    </AnnouncedText>
    <Button variant="outline" title="Thử lại" loading={refreshing} onPress={refresh} />
  </View>
);

/**
 * Renders nothing as long as the ride has no driver, as with a reservation that nobody has taken.
 */
function DriverCard({ ride: { driver } }: { ride: Ride }) {
  const token = useAuthStore((state) => state.token);
  return (
    driver && (
      <View style={detailsStyles.card}>
        <RiderDriverIdentity driver={driver} token={token} />
      </View>
    )
  );
}

/**
 * The container wraps, which the half-width rows need. With normal text, the looks `short`, `code`
 * and `total` in this order give one line with two halves and below it the total at full width.
 */
const Rows = ({ rows }: { rows: TripRow[] }) => (
  <View style={styles.rows}>
    {rows.map((row, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: two fees may have the same label
      <RiderTripInfoRow key={index} {...row} />
    ))}
  </View>
);

const styles = StyleSheet.create({
  rows: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.md },
  distance: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: SPACING.xs,
  },
  distancePill: {
    ...APP_TEXT.muted,
    paddingHorizontal: 10,
    paddingVertical: 3,
    borderRadius: RADIUS.pill,
    overflow: 'hidden',
    fontWeight: '600',
    color: APP_UI.blue,
    backgroundColor: APP_UI.blueSoft,
  },
});
