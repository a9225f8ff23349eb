import { useLayoutEffect } from 'react';
import { Keyboard, StyleSheet, Text, View } from 'react-native';
import { compactMapAddress, formatCurrency, formatDistance } from '@/core/text/format';
import { withWholeUnits } from '@/core/text/lineBreaks';
import { closeAlertsForOffer } from '@/driver/dispatch/offersCloseAlerts';
import { TripRouteAddresses } from '@/rides/display/TripRouteAddresses';
import { useRideNoticeStore } from '@/rides/live/rideNoticeStore';
import { readNumber } from '@/rides/record/priceSummary';
import type { Ride } from '@/rides/record/ride';
import { rideCustomerPaysTotal } from '@/rides/record/ridePrices';
import { formatScheduledTime } from '@/rides/schedule/scheduleTexts';
import { ridePaymentMethodLabel } from '@/rides/tripSheet/ridePaymentMethodLabel';
import { useAnnouncement } from '@/ui/controls/AnnouncedText';
import { AppIcon } from '@/ui/controls/AppIcon';
import { APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { COLORS, FONT_WEIGHT, RADIUS } from '@/ui/theme/tokens';
import { useRideGuide } from '../map/RideGuide';
import { type OpenedRide, useOpenedRideState } from '../screen/openedRide';
import { shownSecondsLeft } from '../steps/offerView';
import { useOfferCountdown } from '../steps/useOfferCountdown';
import { rideSheetTitle } from './rideSheetTitle';

interface OfferProps {
  opened: OpenedRide;
  ride: Ride;
}

/** Where the ride would lead, and what else the driver should know about it. */
export function OfferCard({ ride }: { ride: Ride }) {
  const compensation = readNumber(ride.driverCancelCompensation);
  useLayoutEffect(() => {
    Keyboard.dismiss();
    closeAlertsForOffer();
    useRideNoticeStore.getState().onNextRide();
  }, []);

  return (
    <>
      <TripRouteAddresses ride={ride} showIcons={false} />
      <WayLine ride={ride} />
      {compensation > 0 && (
        <Text style={APP_TEXT.muted}>
          {`Bù tài xế huỷ trước: +${formatCurrency(compensation)} · khách không trả thêm`}
        </Text>
      )}
      {ride.longDistance && <LongDistanceBadge label="Chuyến đường dài" />}
      <RiderNote ride={ride} numberOfLines={2} />
    </>
  );
}

/** The time and the money, on which drivers decide. They stay beside the buttons, however long the addresses are. */
export function OfferTerms({ opened, ride }: OfferProps) {
  const payment = `Khách trả: ${formatCurrency(rideCustomerPaysTotal(ride))} · ${ridePaymentMethodLabel(ride) || 'Tiền mặt'}`;
  useOfferAnnouncement(opened, ride, payment);
  return (
    <View>
      <SecondsLeft opened={opened} />
      <Text style={styles.money}>{payment}</Text>
    </View>
  );
}

/** The page opens by itself and only for seconds, so screen readers announce it. The countdown is said once. */
function useOfferAnnouncement(opened: OpenedRide, ride: Ride, payment: string) {
  const isRelay = useOpenedRideState(opened, ({ runningRideId }) => runningRideId !== null);
  const offerId = useOpenedRideState(opened, ({ offer }) => offer.id);
  const seconds = shownSecondsLeft(opened);
  const title = rideSheetTitle(ride, { isRelay, isHeldBehind: false });
  const time = seconds === null ? pickupTimeText(ride) : timeLeftText(seconds);
  const words = [title, time, payment, `Điểm đón: ${compactMapAddress(ride.pickupAddress)}`].filter(Boolean).join('. ');
  useAnnouncement(words, `${ride.id} ${offerId}`);
}

/** A component of its own, because it is drawn again every second. */
function SecondsLeft({ opened }: { opened: OpenedRide }) {
  const seconds = useOfferCountdown(opened);
  return seconds ? <Text style={styles.seconds}>{timeLeftText(seconds)}</Text> : null; // at 0 the driver's answer is on its way
}

const timeLeftText = (seconds: number) => `Còn ${seconds} giây để nhận`;

const pickupTimeText = ({ scheduledAt }: Ride) =>
  scheduledAt ? `Đón lúc ${formatScheduledTime(new Date(scheduledAt))}` : '';

function WayLine({ ride }: { ride: Ride }) {
  const { pickupMinutes } = useRideGuide();
  const distance = `Quãng đường: ${formatDistance(ride.distanceKm)}`;
  const lead = ride.scheduledAt
    ? `${pickupTimeText(ride)} · `
    : pickupMinutes > 0
      ? `Dự kiến đến đón sau ${Math.max(1, Math.round(pickupMinutes))} phút · `
      : '';
  return <Text style={APP_TEXT.body}>{withWholeUnits(lead + distance)}</Text>;
}

/** Draws nothing if the rider has written no note. */
export function RiderNote({ ride, numberOfLines }: { ride: Ride; numberOfLines: number }) {
  const note = ride.riderNote?.trim();
  if (!note) return null;
  return (
    <View style={styles.note}>
      <AppIcon name="chatbubble-ellipses-outline" size={16} color={APP_UI.muted} style={styles.noteIcon} />
      <Text numberOfLines={numberOfLines} style={styles.noteText}>
        {note}
      </Text>
    </View>
  );
}

export const LongDistanceBadge = ({ label }: { label: string }) => (
  <View style={styles.badge}>
    <Text style={styles.badgeText}>{label}</Text>
  </View>
);

const styles = StyleSheet.create({
  seconds: { ...APP_TEXT.heading, color: COLORS.danger, fontVariant: ['tabular-nums'] },
  money: { ...APP_TEXT.heading, fontSize: 18, lineHeight: 26 },
  note: { flexDirection: 'row', gap: 6 },
  noteIcon: { marginTop: 3 }, // level with the first line
  noteText: { ...APP_TEXT.body, flex: 1 },
  badge: {
    alignSelf: 'flex-start',
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: RADIUS.pill,
    backgroundColor: COLORS.warningBg,
  },
  badgeText: { ...APP_TEXT.muted, fontWeight: FONT_WEIGHT.medium, color: COLORS.warningText },
});
