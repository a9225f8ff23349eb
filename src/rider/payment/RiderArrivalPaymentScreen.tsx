/*
 * Shows a ride that has ended, with its cost and a form to rate the driver, above the rider's tab
 * menu. The status of the ride drives the page: a completed ride draws the two cards, a ride that
 * is under way or cancelled makes the page leave, and otherwise the loading or failed state is
 * drawn. The ride comes from useArrivalRide, and useRideRating puts the rated ride back through
 * the same take, so the form locks itself after a rating. Touches and form events feed the idle
 * timer, which ends in onHome.
 */
import { useIsFocused } from '@react-navigation/native';
import type { NativeStackScreenProps } from '@react-navigation/native-stack';
import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { RiderRoutes, RiderTabRoutes } from '@/core/screen/routes';
import { useHardwareBack } from '@/core/screen/useHardwareBack';
import { riderLiked } from '@/rides/record/rideRating';
import { isOpenRideStatus } from '@/rides/record/rideStatus';
import { LikeDislikeForm } from '@/rides/tripSheet/LikeDislikeForm';
import { tripSheetStyles } from '@/rides/tripSheet/tripSheetStyles';
import { LoadingOrFailed } from '@/ui/controls/LoadingOrFailed';
import { KeyboardForm } from '@/ui/forms/KeyboardForm';
import { useHeaderStatusBar } from '@/ui/headers/useHeaderStatusBar';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { FORM_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { SPACING } from '@/ui/theme/tokens';
import { RiderBottomMenu } from '../home/RiderBottomMenu';
import { RiderRidePaymentSummary } from './RiderRidePaymentSummary';
import { useArrivalRide } from './useArrivalRide';
import { useCompletedRideIdleReturn } from './useCompletedRideIdleReturn';
import { useRideRating } from './useRideRating';

type Props = NativeStackScreenProps<RiderRoutes, 'RiderArrivalPayment'>;

/** After the ride: what it cost, and whether the rider liked their driver. */
export function RiderArrivalPaymentScreen({ navigation, route }: Props) {
  const { rideId } = route.params;
  const leaveTo = (tab: keyof RiderTabRoutes) => {
    if (tab === 'RiderHistory') return; // this page counts as part of that tab
    // Return to the existing tabs: new ones would draw the home again, and it would open a reservation by itself.
    navigation.popTo(
      'RiderTabs',
      tab === 'NotificationInbox' ? { screen: tab, params: { tab: 'news' } } : { screen: tab },
    );
  };
  const onHome = () => leaveTo('RiderHome');

  const isFocused = useIsFocused();
  const { ride, loading, failure, take, retry } = useArrivalRide(rideId);
  const { submitRating, thanking } = useRideRating({ ride, take, onHome });
  const [submitting, setSubmitting] = useState(false);
  // The timer may run only while it would interrupt nothing. A rating on its way, the open
  // thank-you dialog or another screen in front switches it off; the time of the last activity is
  // kept meanwhile.
  const isIdlePossible = isFocused && ride?.status === 'COMPLETED' && !submitting && !thanking;
  const noteActivity = useCompletedRideIdleReturn(rideId, isIdlePossible, onHome);
  useHardwareBack(true, onHome);
  useHeaderStatusBar(false);

  const isUnderWay = isOpenRideStatus(ride?.status);
  // Once a ride is at hand, its status alone decides, so a later failed read does not close the
  // page. Without a ride, only 'gone' leaves; 'failed' stays here and offers the retry button.
  const isGone = ride ? ride.status === 'CANCELLED' : failure === 'gone';
  // As an effect event this sees the newest isUnderWay and navigation. Were it a plain function in
  // the dependencies, the effect would run again on each render.
  const leave = useEffectEvent(() => (isUnderWay ? navigation.popTo('RiderBooking') : onHome()));
  useEffect(() => {
    // A page covered by another screen must not navigate. Because isFocused is also a dependency,
    // the check is made again when the rider comes back, and the page leaves then.
    if (isFocused && (isUnderWay || isGone)) leave();
  }, [isFocused, isUnderWay, isGone]);

  return (
    <View
      style={[styles.page, { paddingTop: useSafeAreaInsets().top }]}
      onStartShouldSetResponderCapture={() => {
        // The capture phase runs from the outside in, so the touch is noted even if a button or
        // field below claims it.
        noteActivity();
        return false; // the touch still goes to what lies under the finger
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
                onInteraction={noteActivity}
                onSubmittingChange={(isSubmitting) => {
                  // A change in either direction counts as activity, so the idle time starts anew
                  // after a slow request instead of including it.
                  noteActivity();
                  setSubmitting(isSubmitting);
                }}
              />
            </View>
          </>
        ) : (
          <LoadingOrFailed failed={failure === 'failed'} retrying={loading} onRetry={retry} />
        )}
      </KeyboardForm>
      <RiderBottomMenu active="RiderHistory" onNavigate={leaveTo} />
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, ...APP_SURFACE.page },
  content: { ...FORM_CONTENT_STYLE, flexGrow: 1, gap: SPACING.md, paddingBottom: SPACING.lg },
  card: { ...APP_SURFACE.card, gap: SPACING.md, padding: SPACING.lg },
});
