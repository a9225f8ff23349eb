/*
 * Lets the rider rate the driver in a modal and shows the result at once. The ride supplies the
 * earlier rating that fills the modal; a submitted one goes to the server first, then into the
 * details on the screen, which are then read again. The wording switches between a first rating
 * and a change.
 */
import { useState } from 'react';
import { StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import { withoutLoneWord } from '@/core/text/lineBreaks';
import type { Ride } from '@/rides/record/ride';
import { type DriverRating, riderLiked, withRating } from '@/rides/record/rideRating';
import { rideService } from '@/rides/service/rideService';
import { AppIcon } from '@/ui/controls/AppIcon';
import { Button } from '@/ui/controls/Button';
import { APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { detailsStyles } from './detailsStyles';
import { LikeDislikeModal } from './LikeDislikeModal';
import type { TripDetails } from './useTripDetails';

/** The rider's rating of the driver. They may change it later. */
export function TripRating({ ride, details }: { ride: Ride; details: TripDetails }) {
  const begin = useFocusedRequestScope(ride.id);
  const [isOpen, setOpen] = useState(false);
  const { rating, driver } = ride;
  const liked = riderLiked(ride);
  // Compared with null because false is a rating too: a dislike must also lead to "Sửa đánh giá".
  const isRated = liked !== null;
  const { fontScale = 1 } = useWindowDimensions();

  // Nothing is sent if begin gives no check for this request. If the server call fails, the steps
  // after it are skipped: the modal stays open and the rejected promise goes back to it.
  const submit = async (given: DriverRating) => {
    const isCurrent = begin();
    if (!isCurrent) return;
    await rideService.rateDriver(ride.id, given);
    // Asked again after the wait, since the request may no longer be current by then; its result
    // must not change the page in that case.
    if (!isCurrent()) return;
    setOpen(false);
    details.take(withRating(ride, given));
    void details.readAgain();
  };

  return (
    <View style={[detailsStyles.card, styles.row]}>
      <AppIcon name="star-outline" container="soft" />
      <Text style={[styles.title, { flexBasis: 100 * fontScale }]}>{withoutLoneWord('Trải nghiệm chuyến đi')}</Text>
      <Button variant="outline" title={isRated ? 'Sửa đánh giá' : 'Đánh giá'} onPress={() => setOpen(true)} />
      <LikeDislikeModal
        visible={isOpen}
        onClose={() => setOpen(false)}
        presentation="rider"
        title={isRated ? 'Sửa đánh giá' : 'Đánh giá tài xế'}
        subtitle={driver?.name ? `Tài xế ${driver.name}` : undefined}
        showRiderTags
        initialLiked={liked}
        initialComment={rating?.comment}
        initialTags={rating?.riderToDriverTags}
        submitLabel={isRated ? 'Lưu thay đổi' : 'Gửi đánh giá'}
        onSubmit={submit}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center' },
  title: { ...APP_TEXT.body, flexGrow: 1, fontWeight: '500', color: APP_UI.ink },
});
