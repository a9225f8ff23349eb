/*
 * Puts together the rider's booking sheet: vehicle list, remarks, trip controls and the button at
 * the bottom. Data flows down a chain of hooks, from catalog to estimates to vouchers to
 * `useBookRide`, and the results are handed to the controls as props. The computed sheet heights
 * decide between two layouts, one where everything scrolls together and one where only the vehicle
 * list does. The same `action` goes to the hooks and most controls, so that they share one busy
 * state.
 */
import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { type ReactNode, useRef } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import type { RiderRoutes } from '@/core/screen/routes';
import { useHardwareBack } from '@/core/screen/useHardwareBack';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { Button } from '@/ui/controls/Button';
import { type ChosenInView, type ListRef, useChosenInView } from '@/ui/controls/useChosenInView';
import { useLargeText } from '@/ui/forms/FormRow';
import { SPACING } from '@/ui/theme/tokens';
import { NoteControl } from '../bookingControls/NoteControl';
import { CapacityWarning, PassengerControl } from '../bookingControls/PassengerControl';
import { PaymentControl } from '../bookingControls/PaymentControl';
import { ScheduleControl } from '../bookingControls/ScheduleControl';
import { usePickupTime } from '../bookingControls/usePickupTime';
import { useReferralBalance } from '../bookingControls/useReferralBalance';
import { VoucherControl } from '../bookingControls/VoucherControl';
import { openDraftLocationEditor, returnToPlaces } from '../tripMap/draftLocationEditor';
import { useAppliedVouchers } from '../vouchers/useAppliedVouchers';
import { BookButton } from './BookButton';
import { BookingHindrances, SurgeRemark } from './BookingRemarks';
import { BookingVehicleList } from './BookingVehicleList';
import { ScreenTopBar } from './ScreenTopBar';
import { SlidingSheet } from './SlidingSheet';
import { bookingSheetHeights, ROW_GAP } from './sheetHeights';
import type { BookingAction } from './useBookingAction';
import { useBookingCatalog } from './useBookingCatalog';
import { useBookingEstimates } from './useBookingEstimates';
import type { BookingToast } from './useBookingToast';
import { useBookRide } from './useBookRide';
import { useDraftPlaces } from './useDraftPlaces';
import type { SheetLayout } from './useSheetLayout';
import type { ShownRide } from './useShownRide';
import { isCarBooking } from './vehicleChoice';

/**
 * The form reads only `searchStopped` from `shown`, to word the book button. `sheet` feeds the
 * height calculation as well as the sheet and the top bar.
 */
interface BookingFormProps {
  shown: ShownRide;
  sheet: SheetLayout;
  action: BookingAction;
  toast: BookingToast;
}

/** The booking form. Each hook uses the results of those above it. */
export function BookingForm({ shown, sheet, action, toast }: BookingFormProps) {
  useDraftPlaces();
  const catalog = useBookingCatalog(action);
  const estimates = useBookingEstimates(catalog, action);
  const vouchers = useAppliedVouchers(estimates, toast);
  // Read once here and given to both `useBookRide` and the payment control, so that booking and
  // display work with the same result.
  const wallet = useReferralBalance();
  const pickupTime = usePickupTime();
  // Called even while a place is missing, because React needs the same hooks in the same order at
  // each render. Only the button below is swapped.
  const booking = useBookRide({ catalog, estimates, vouchers, wallet, pickupTime, action, toast });

  // The drop-off is asked for first. With both places missing this gives 'dropoff'; once that is
  // set, it gives 'pickup', and with both set null, which brings the book button.
  const missingPlace = useBookingStore(({ pickup, dropoff }) => (!dropoff ? 'dropoff' : !pickup ? 'pickup' : null));
  const vehicleType = useBookingStore((draft) => draft.vehicleType);
  // `listMaxHeight` limits the vehicle list alone, while the remaining heights go to the sheet.
  // They depend on the number of vehicles, so they are worked out again when the catalog changes.
  const { listMaxHeight, ...heights } = bookingSheetHeights(sheet, {
    vehicleCount: catalog.vehicles.length,
    isCar: isCarBooking(catalog.selected, vehicleType),
    expanded: sheet.expanded,
  });
  // No limit for the list means that it is laid out in full and the sheet body does the scrolling.
  const scrollsAsOne = listMaxHeight === null;
  const body: ListRef = useRef(null);
  const list: ListRef = useRef(null);
  // Must get the container that really scrolls in the present layout, otherwise the chosen vehicle
  // would be looked for in one that stands still. The key is undefined while no vehicle is
  // selected.
  const inView = useChosenInView(scrollsAsOne ? body : list, catalog.selected?.key, ROW_GAP);
  // Used in one of two places: under the vehicle list when only the list scrolls, or in the pinned
  // area above the bottom row when all scrolls together. The capacity warning moves in the same
  // way. The pinned area may take half of the sheet's maximum height, so 600 leaves it at most
  // 300, and it scrolls beyond that.
  const hindrances = <BookingHindrances action={action} catalog={catalog} estimates={estimates} vouchers={vouchers} />;

  return (
    <>
      <BackToPlaces sheet={sheet} action={action} />
      <SlidingSheet sheet={sheet} heights={heights}>
        <SheetBody ref={body} scroller={inView.scroller} scrolls={scrollsAsOne}>
          <BookingVehicleList
            action={action}
            catalog={catalog}
            estimates={estimates}
            vouchers={vouchers}
            maxHeight={listMaxHeight}
            list={list}
            inView={inView}
          />
          {!scrollsAsOne && hindrances}
          <SurgeRemark estimates={estimates} />
          <View style={styles.controls}>
            <PassengerControl action={action} catalog={catalog} />
            {!scrollsAsOne && <CapacityWarning catalog={catalog} />}
            <View style={[styles.row, useLargeText() && styles.wrapped]}>
              <PaymentControl action={action} estimates={estimates} wallet={wallet} />
              <VoucherControl action={action} catalog={catalog} estimates={estimates} vouchers={vouchers} />
              <NoteControl action={action} />
            </View>
          </View>
        </SheetBody>
        {scrollsAsOne && ( // always in view: below all vehicles, nobody would see why the button is disabled
          <ScrollView bounces={false} style={[styles.pinned, { maxHeight: heights.maxHeight / 2 }]}>
            {hindrances}
            <View style={styles.warning}>
              <CapacityWarning catalog={catalog} />
            </View>
          </ScrollView>
        )}
        <View style={[styles.row, styles.last]}>
          <ScheduleControl action={action} isMissed={pickupTime.isMissed} />
          {missingPlace ? (
            <MissingPlaceButton place={missingPlace} action={action} />
          ) : (
            <BookButton booking={booking} busy={action.busy} again={shown.searchStopped} />
          )}
        </View>
      </SlidingSheet>
    </>
  );
}

interface SheetBodyProps {
  ref: ListRef;
  scroller: ChosenInView['scroller'];
  /**
   * False switches off scrolling of the outer container and drops its `onScroll`, so that only the
   * inner list reports offsets. The override has to stand after the spread of `scroller`, or the
   * spread would put the handler back.
   */
  scrolls: boolean;
  children: ReactNode;
}

/**
 * On small screens and with large text, list and controls scroll together; otherwise only the list scrolls. The book
 * button always stays in view. Both layouts use the same container, so that open dialogs and typed texts survive when
 * the phone is turned.
 */
const SheetBody = ({ ref, scroller, scrolls, children }: SheetBodyProps) => (
  <ScrollView
    ref={ref}
    {...scroller} // always set: browsers report layouts only to handlers that were there from the start
    onScroll={scrolls ? scroller.onScroll : undefined}
    bounces={false}
    scrollEnabled={scrolls}
    style={styles.body}
    contentContainerStyle={!scrolls && styles.fitted}
    keyboardShouldPersistTaps="handled"
  >
    {children}
  </ScrollView>
);

/**
 * Takes the place of the book button while a place is missing: a voucher link opens the form without a drop-off, and
 * without the permission for the position there is no pickup.
 */
function MissingPlaceButton({ place, action }: { place: 'pickup' | 'dropoff'; action: BookingAction }) {
  const navigation = useNavigation<NativeStackNavigationProp<RiderRoutes, 'RiderBooking'>>();
  return (
    <Button
      modern
      title={place === 'dropoff' ? 'Bạn muốn đi đâu?' : 'Nhập điểm đón'}
      loading={action.busy}
      onPress={() => openDraftLocationEditor(navigation, action, place)}
      style={styles.missingPlace}
    />
  );
}

/**
 * Gives the top bar and the phone's own back button one shared handler, so both return to the
 * places in the same way. A running action disables the button on screen and is passed to
 * `useHardwareBack` too.
 */
function BackToPlaces({ sheet, action }: Pick<BookingFormProps, 'sheet' | 'action'>) {
  const navigation = useNavigation<NativeStackNavigationProp<RiderRoutes, 'RiderBooking'>>();
  // The route may have been opened without params; the empty object then leaves
  // `locationEditField` undefined.
  const { locationEditField } = useRoute<RouteProp<RiderRoutes, 'RiderBooking'>>().params ?? {};
  const onBack = () => returnToPlaces(navigation, action, locationEditField);
  useHardwareBack(!action.busy, onBack);
  return <ScreenTopBar sheet={sheet} backLabel="Về chỉnh điểm đi và điểm đến" disabled={action.busy} onBack={onBack} />;
}

/**
 * `body` does not grow beyond its content but gives way when height is short, whereas `pinned`
 * keeps its height. That is how the remarks and the bottom row stay visible above and beside a
 * long list of vehicles. `fitted` lets the content shrink along with the body when only the inner
 * list scrolls.
 */
const styles = StyleSheet.create({
  body: { flexGrow: 0, flexShrink: 1 },
  fitted: { flexShrink: 1 },
  controls: { gap: SPACING.sm, paddingHorizontal: SPACING.lg, paddingTop: SPACING.sm },
  pinned: { flexGrow: 0, flexShrink: 0 },
  warning: { paddingHorizontal: SPACING.lg },
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  last: { paddingHorizontal: SPACING.lg, paddingTop: SPACING.sm, paddingBottom: SPACING.lg },
  missingPlace: { flex: 1 },
  wrapped: { flexWrap: 'wrap' },
});
