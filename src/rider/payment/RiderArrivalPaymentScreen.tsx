import { useIsFocused } from '@react-navigation/native';
import type { NativeStackScreenProps } from '@react-navigation/native-stack';
import { useEffect, useEffectEvent, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { RiderRoutes, RiderTabRoutes } from '@/core/screen/routes';
import type { Ride } from '@/rides/record/ride';
import { riderLiked } from '@/rides/record/rideRating';
import { isOpenRideStatus, isRiderPaymentReady } from '@/rides/record/rideStatus';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { useRideStore } from '@/rides/store/rideStore';
import { LikeDislikeForm } from '@/rides/tripSheet/LikeDislikeForm';
import { tripSheetStyles } from '@/rides/tripSheet/tripSheetStyles';
import { Button } from '@/ui/controls/Button';
import { KeyboardForm } from '@/ui/forms/KeyboardForm';
import { useHeaderStatusBar } from '@/ui/headers/useHeaderStatusBar';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { FORM_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { RiderBottomMenu } from '../home/RiderBottomMenu';
import { NextRideBar } from './NextRideBar';
import { RiderRidePaymentSummary } from './RiderRidePaymentSummary';
import { useArrivalRide } from './useArrivalRide';
import { useCompletedRideIdleReturn } from './useCompletedRideIdleReturn';
import { useNextRide } from './useNextRide';
import { useRideRating } from './useRideRating';

/** Long enough to read what the ride cost. Whoever has begun to rate decides themselves when to go on. */
const IDLE_BEFORE_NEXT_RIDE_MS = 60_000;

type Props = NativeStackScreenProps<RiderRoutes, 'RiderArrivalPayment'>;

/** After the ride: what it cost, and whether the rider liked their driver. */
export function RiderArrivalPaymentScreen({ navigation, route }: Props) {
  const { rideId } = route.params;
  const leaveTo = (tab: keyof RiderTabRoutes) => {
    if (tab === 'RiderHistory') return; // where this page belongs
    forgetRide(rideId);
    // Back to the tabs that are there: new ones would draw the home again and open a reservation by itself.
    navigation.popTo(
      'RiderTabs',
      tab === 'NotificationInbox' ? { screen: tab, params: { tab: 'news' } } : { screen: tab },
    );
  };
  const nextRide = useNextRide(rideId);
  const onNextRide = () => {
    if (nextRide?.status === 'COMPLETED') navigation.replace('RiderArrivalPayment', { rideId: nextRide.id });
    else navigation.popTo('RiderBooking');
  };
  // The home forgets completed rides: what the next one cost comes first.
  const onHome = () => (nextRide?.status === 'COMPLETED' ? onNextRide() : leaveTo('RiderHome'));

  const isFocused = useIsFocused();
  const { ride, failure, take, retry } = useArrivalRide(rideId);
  const { submitRating, thanking } = useRideRating({ ride, take, onHome });
  const [submitting, setSubmitting] = useState(false);
  const [hasBegunRating, setBegunRating] = useState(false);
  const isRating = submitting || (hasBegunRating && ride !== null && riderLiked(ride) === null);
  const isIdlePossible = isFocused && ride?.status === 'COMPLETED' && (nextRide ? !isRating : !submitting && !thanking);
  const noteActivity = useCompletedRideIdleReturn(
    rideId,
    isIdlePossible,
    nextRide ? onNextRide : onHome,
    nextRide && nextRide.status !== 'RESERVED' ? IDLE_BEFORE_NEXT_RIDE_MS : undefined,
  );
  useHeaderStatusBar(false);

  // Nobody must take the total of this ride for the one that they have to pay now.
  const isNextTotalDue = isFocused && isRiderPaymentReady(nextRide) && !isRating && !thanking;
  const openNextTotal = useEffectEvent(onNextRide);
  useEffect(() => {
    if (isNextTotalDue) openNextTotal();
  }, [isNextTotalDue]);

  const leaveUnlessCompleted = useEffectEvent((status: Ride['status'] | undefined) => {
    if (isOpenRideStatus(status)) navigation.popTo('RiderBooking');
    else if (status === 'CANCELLED' || failure === 'gone') onHome();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: a ride that is gone has no status that could change
  useEffect(() => {
    if (isFocused) leaveUnlessCompleted(ride?.status);
  }, [isFocused, ride?.status, failure]);

  return (
    <View
      style={[styles.page, { paddingTop: useSafeAreaInsets().top }]}
      onStartShouldSetResponderCapture={() => {
        noteActivity();
        return false; // the touch belongs to what lies under the finger
      }}
    >
      <KeyboardForm contentContainerStyle={styles.content}>
        {ride?.status === 'COMPLETED' ? (
          <>
            <View style={styles.card}>
              <RiderRidePaymentSummary
                ride={ride}
                onDetailsPress={() => navigation.navigate('RiderTripDetails', { rideId })}
              />
            </View>
            <View style={styles.card}>
              <Text role="heading" style={tripSheetStyles.title}>
                Đánh giá tài xế
              </Text>
              <LikeDislikeForm
                key={rideId}
                presentation="rider"
                focusComment
                showRiderTags
                disabled={riderLiked(ride) !== null}
                initialLiked={riderLiked(ride)}
                initialComment={ride.rating?.comment}
                initialTags={ride.rating?.riderToDriverTags}
                submitLabel={riderLiked(ride) === null ? 'Đánh giá' : 'Đã đánh giá'}
                onSubmit={submitRating}
                onInteraction={() => {
                  noteActivity();
                  setBegunRating(true);
                }}
                onSubmittingChange={(isSubmitting) => {
                  noteActivity();
                  setSubmitting(isSubmitting);
                }}
              />
            </View>
          </>
        ) : (
          <View style={styles.waiting}>
            {failure === 'failed' ? (
              <Button title="Thử lại" variant="outline" onPress={() => void retry()} />
            ) : (
              <ActivityIndicator color={COLORS.primary} />
            )}
          </View>
        )}
      </KeyboardForm>
      {nextRide && <NextRideBar ride={nextRide} onPress={onNextRide} />}
      <RiderBottomMenu active="RiderHistory" onNavigate={(tab) => (tab === 'RiderHome' ? onHome() : leaveTo(tab))} />
    </View>
  );
}

/** The ride is over for the rider, and the next booking begins with nothing of it. */
function forgetRide(rideId: string) {
  const { activeRide, clear } = useRideStore.getState();
  if (activeRide?.id !== rideId) return;
  clear();
  useBookingStore.getState().reset();
}

const styles = StyleSheet.create({
  page: { flex: 1, ...APP_SURFACE.page },
  content: { ...FORM_CONTENT_STYLE, flexGrow: 1, gap: SPACING.md, paddingBottom: SPACING.lg },
  card: { ...APP_SURFACE.card, gap: SPACING.md, padding: SPACING.lg },
  waiting: { flexGrow: 1, justifyContent: 'center' },
});
