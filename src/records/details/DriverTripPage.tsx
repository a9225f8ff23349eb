/*
 * Lays out a ride for its driver as one card between the notes and the links. `tripDetailsRows`
 * supplies the texts as lists of `TripRow`, and `Rows` turns each list into `InfoRow`s. The page
 * keeps no state of its own, so it follows whatever ride its parent passes in.
 */
import { StyleSheet, Text, View } from 'react-native';
import { RideVatNote } from '@/rides/display/RideVatNote';
import { StatusBadge } from '@/rides/display/StatusBadge';
import type { Ride } from '@/rides/record/ride';
import { rideActivityLabel } from '@/rides/schedule/rideStatusTexts';
import { APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';
import { detailsStyles } from './detailsStyles';
import { InfoRow } from './InfoRow';
import { TripHeading } from './TripHeading';
import { TripLinks } from './TripLinks';
import { TripNotes } from './TripNotes';
import { driverMoneyRows, metadataRows, routeRows, type TripRow } from './tripDetailsRows';

export function DriverTripPage({ ride }: { ride: Ride }) {
  // Kept in a variable because its length also decides on the whole section: without rows, the
  // border and the VAT note go too.
  const money = driverMoneyRows(ride);
  return (
    <>
      <TripNotes ride={ride} />
      <View style={detailsStyles.card}>
        <TripHeading
          isCompleted={ride.status === 'COMPLETED'}
          badge={<StatusBadge status={ride.status} label={rideActivityLabel(ride, 'driver') ?? undefined} />}
        />
        <Rows rows={metadataRows(ride, 'driver')} />
        <View style={styles.section}>
          <Rows rows={routeRows(ride)} />
          {ride.pickupChangedAt && <Text style={APP_TEXT.muted}>Điểm đón đã thay đổi</Text>}
        </View>
        {money.length > 0 && (
          <View style={styles.section}>
            <Rows rows={money} />
            <RideVatNote />
          </View>
        )}
      </View>
      <TripLinks ride={ride} role="driver" />
    </>
  );
}

/**
 * Returns the bare list without a wrapper, so that the rows of the route and the money are direct
 * children of `section` and its `gap` spaces them.
 */
const Rows = ({ rows }: { rows: TripRow[] }) =>
  // biome-ignore lint/suspicious/noArrayIndexKey: two fees may have the same label
  rows.map((row, index) => <InfoRow key={index} {...row} />);

const styles = StyleSheet.create({
  section: { gap: SPACING.md, paddingTop: SPACING.md, borderTopWidth: 1, borderTopColor: APP_UI.border },
});
