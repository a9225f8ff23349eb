import { useRef, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { pausePresses } from '@/platform/pressPause';
import { destinationNumber } from '@/rides/record/rideStops';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { Button } from '@/ui/controls/Button';
import { BookingTopBar } from '@/ui/headers/BookingTopBar';
import { useHeaderStatusBar } from '@/ui/headers/useHeaderStatusBar';
import { useResponsiveLayout } from '@/ui/theme/responsiveLayout';
import { COLORS, SHADOW } from '@/ui/theme/tokens';
import { latitudeUnderVisualFocus, visualFocusTopFraction } from '../camera/cameraGeometry';
import { GoongMap } from '../map/GoongMap';
import { MapSheetActions } from '../map/MapSheetActions';
import { mapSheetFrame } from '../map/mapSheetFrame';
import type { GoongMapHandle } from '../map/mapTypes';
import { routeToBook } from './openedPicker';
import { PinAddress } from './PinAddress';
import { PinOverMap } from './PinOverMap';
import { hasTwoDestinations, isPinConfirmable, type PickerField, type PickerPin } from './pickerModel';
import { useBookingEstimatePrefetch } from './useBookingEstimatePrefetch';
import { type Picker, usePickerState } from './usePicker';
import type { PickerCourse } from './usePickerCourse';
import { regionAround, usePickerPin } from './usePickerPin';

interface Props {
  picker: Picker;
  course: PickerCourse;
  pin: PickerPin;
}

const TOP_BAR = 56;
const SIDE_PANEL_MARGIN = 16;

/** The map on which the rider places the pickup or a destination exactly. */
export function PickerConfirmStep({ picker, course, pin }: Props) {
  const { steps } = picker;
  const map = useRef<GoongMapHandle>(null);
  const dropPrices = usePrefetchedPrices(picker, pin);
  const dragging = usePickerPin(picker, map, dropPrices);
  const view = useMapView();
  const [firstRegion] = useState(() => regionAround(pin));
  const [isMapShown, setMapShown] = useState(false);
  const [isCentered, setCentered] = useState(false);
  const number = usePickerState(picker, (state) => numberOf(pin.field, hasTwoDestinations(state)));
  const returnToSearch = () => {
    steps.returnToSearch(pin.field);
    // the search has its back button in the same place, and a second tap there would lose the chosen points
    pausePresses();
  };
  useHeaderStatusBar(false);

  return (
    <View style={styles.screen}>
      <View
        style={[styles.map, { left: view.mapLeft }]}
        onLayout={({ nativeEvent }) => view.setMapHeight(nativeEvent.layout.height)}
      >
        <GoongMap
          ref={map}
          initialRegion={firstRegion}
          showsUserLocation
          keepsNorthUp
          contentInsetTop={view.insetTop}
          contentInsetBottom={view.insetBottom}
          onPresentationReady={() => setMapShown(true)}
          onCurrentLocationCenteredChange={setCentered}
          onRegionChangeStart={({ isUserInteraction }) => isUserInteraction && dragging.onDragStart()}
          onRegionChangeComplete={({ latitude, longitude, latitudeDelta }, { isUserInteraction }) =>
            dragging.onMapRest(
              { lat: view.latitudeUnderPin(latitude, latitudeDelta), lng: longitude },
              isUserInteraction,
            )
          }
        />
        {isMapShown && <PinOverMap field={pin.field} number={number} tipTop={view.pinTop} />}
      </View>

      <MapSheetActions
        sheetHeight={view.sheetTop}
        locateVisible={isMapShown && !isCentered}
        onLocate={dragging.onLocate}
      />
      <View style={[styles.topBar, { top: view.safeTop + 7 }]}>
        <BookingTopBar
          presentation="rider"
          showBrand={false}
          backLabel={`‹ Sửa ${nameOf(pin.field, pin.field === 'dropoff' ? null : number)}`}
          onBack={returnToSearch}
        />
      </View>
      <View
        style={[styles.sheet, view.sheet, view.floating && styles.floating]}
        onLayout={({ nativeEvent }) => view.setSheetHeight(nativeEvent.layout.height)}
      >
        <ScrollView bounces={false} contentContainerStyle={[styles.content, { paddingBottom: view.sheetPadding }]}>
          <View style={styles.grabber} />
          <PinAddress pin={pin} onEdit={returnToSearch} />
          {!pin.isSettling && pin.address.trim() === '' && (
            <Button modern variant="outline" title="Thử lại địa chỉ" onPress={steps.resolveAddress} />
          )}
          <Button
            modern
            title={course.change.loading ? 'Đang xử lý…' : `Xác nhận ${nameOf(pin.field, number)}`}
            disabled={!isPinConfirmable(pin) || course.change.busy}
            onPress={course.confirmPin}
          />
        </ScrollView>
      </View>
    </View>
  );
}

const numberOf = (field: PickerField, hasTwo: boolean) =>
  field === 'pickup' ? null : destinationNumber(hasTwo, field);

const nameOf = (field: PickerField, number: number | null) =>
  field === 'pickup' ? 'điểm đón' : ['điểm đến', number].filter(Boolean).join(' ');

/** Fetches the prices for the place under the pin as soon as it has an address. Returns a function that drops them. */
function usePrefetchedPrices(picker: Picker, pin: PickerPin): () => void {
  const { mode } = picker;
  const route = { ...routeToBook(picker), [pin.field]: pin };
  const scheduledAt = useBookingStore((draft) => draft.scheduledAt);
  const isBooking = !mode.shortcut && !mode.change && !picker.get().editedFavorite;
  const drop = useBookingEstimatePrefetch({
    enabled: isBooking && !pin.isSettling && pin.address.trim() !== '',
    ...route,
    scheduledAt: scheduledAt?.toISOString(),
  });
  return mode.change ? () => undefined : drop;
}

/** The part of the map between top bar and sheet, and where the pin stands in it. */
function useMapView() {
  const layout = useResponsiveLayout();
  const insets = useSafeAreaInsets();
  const [mapHeight, setMapHeight] = useState(0);
  const [sheetHeight, setSheetHeight] = useState(200);
  const frame = mapSheetFrame(layout, insets, { top: insets.top + TOP_BAR });
  const sheetTop = sheetHeight + frame.bottom;
  const insetTop = layout.sidePanel ? insets.top + SIDE_PANEL_MARGIN : 0;
  const insetBottom = layout.sidePanel ? insets.bottom + SIDE_PANEL_MARGIN : sheetTop;
  return {
    mapLeft: layout.mapLeft,
    safeTop: insets.top,
    insetTop,
    insetBottom,
    sheetTop,
    floating: frame.floating,
    sheet: { left: frame.left, width: frame.width, bottom: frame.bottom, maxHeight: frame.maxHeight },
    sheetPadding: 16 + (frame.floating ? 0 : insets.bottom),
    pinTop: mapHeight * visualFocusTopFraction(mapHeight, insetTop, insetBottom),
    latitudeUnderPin: (latitude: number, span: number) =>
      latitudeUnderVisualFocus(latitude, span, mapHeight, insetTop, insetBottom),
    setMapHeight,
    setSheetHeight,
  };
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.surface },
  map: { position: 'absolute', top: 0, right: 0, bottom: 0 },
  topBar: { position: 'absolute', left: 16, zIndex: 25 },
  sheet: {
    ...SHADOW.sheet,
    position: 'absolute',
    borderTopLeftRadius: 20,
    borderTopRightRadius: 20,
    backgroundColor: COLORS.background,
  },
  floating: { borderRadius: 20 },
  content: { paddingHorizontal: 16, gap: 12 },
  grabber: {
    alignSelf: 'center',
    width: 40,
    height: 4,
    marginTop: 8,
    borderRadius: 2,
    backgroundColor: COLORS.borderStrong,
  },
});
