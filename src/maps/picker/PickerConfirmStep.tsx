import { useRef, useState } from 'react';
import { ActivityIndicator, Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { DESTINATION_PIN_COLOR, LOCATION_PIN_SIZE, LocationPin, PICKUP_PIN_COLOR } from '@/rides/display/LocationPin';
import { destinationNumber } from '@/rides/record/rideStops';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { AppIcon } from '@/ui/controls/AppIcon';
import { Button } from '@/ui/controls/Button';
import { BookingTopBar } from '@/ui/headers/BookingTopBar';
import { useHeaderStatusBar } from '@/ui/headers/useHeaderStatusBar';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { useResponsiveLayout } from '@/ui/theme/responsiveLayout';
import { COLORS, SHADOW } from '@/ui/theme/tokens';
import { latitudeUnderVisualFocus, visualFocusTopFraction } from '../camera/cameraGeometry';
import { GoongMap } from '../map/GoongMap';
import { MapSheetActions } from '../map/MapSheetActions';
import { mapSheetFrame } from '../map/mapSheetFrame';
import type { GoongMapHandle } from '../map/mapTypes';
import { hasTwoDestinations, type PickerField, type PickerPin } from './pickerModel';
import { useBookingEstimatePrefetch } from './useBookingEstimatePrefetch';
import { type Picker, routeToBook, usePickerState } from './usePicker';
import { isPinConfirmable, type PickerHandOff } from './usePickerHandOff';
import { regionAround, usePickerPin } from './usePickerPin';
import type { PickerSteps } from './usePickerSteps';

interface Props {
  picker: Picker;
  steps: PickerSteps;
  handOff: PickerHandOff;
  pin: PickerPin;
}

const TOP_BAR = 56;
const SIDE_PANEL_MARGIN = 16;

/** The map on which the rider places the pickup or a destination exactly. */
export function PickerConfirmStep({ picker, steps, handOff, pin }: Props) {
  const map = useRef<GoongMapHandle>(null);
  const dropPrices = useFetchedAhead(picker, pin);
  const dragging = usePickerPin(picker, steps, map, dropPrices);
  const view = useMapView();
  const [firstRegion] = useState(() => regionAround(pin));
  const [isMapShown, setMapShown] = useState(false);
  const [isCentered, setCentered] = useState(false);
  const number = usePickerState(picker, (state) => numberOf(pin.field, hasTwoDestinations(state)));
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
        {isMapShown && (
          <View pointerEvents="none" style={[styles.pin, { top: view.pinTop - LOCATION_PIN_SIZE }]}>
            <View style={styles.pinTip}>
              <View style={styles.stemEdge} />
              <LocationPin kind={pin.field === 'pickup' ? 'pickup' : 'dropoff'} number={number} />
            </View>
            <Text style={styles.hint}>Kéo bản đồ để chỉnh vị trí</Text>
          </View>
        )}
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
          onBack={() => steps.returnToSearch(pin.field)}
        />
      </View>
      <View
        style={[styles.sheet, view.sheet, view.floating && styles.floating]}
        onLayout={({ nativeEvent }) => view.setSheetHeight(nativeEvent.layout.height)}
      >
        <ScrollView bounces={false} contentContainerStyle={[styles.content, { paddingBottom: view.sheetPadding }]}>
          <View style={styles.grabber} />
          <AddressChip pin={pin} onEdit={() => steps.returnToSearch(pin.field)} />
          {!pin.isSettling && pin.address.trim() === '' && (
            <Button modern variant="outline" title="Thử lại địa chỉ" onPress={steps.resolveAddress} />
          )}
          <Button
            modern
            title={handOff.change.loading ? 'Đang xử lý…' : `Xác nhận ${nameOf(pin.field, number)}`}
            disabled={!isPinConfirmable(pin) || handOff.change.busy}
            onPress={handOff.confirmPin}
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

/** Prices for the place under the pin, as soon as it has an address. */
function useFetchedAhead(picker: Picker, pin: PickerPin): () => void {
  const { mode } = picker;
  const route = { ...routeToBook(picker), [pin.field]: pin };
  const scheduledAt = useBookingStore((draft) => draft.scheduledAt);
  const isBooking = !mode.shortcut && !mode.change && !picker.get().editedFavorite;
  const drop = useBookingEstimatePrefetch({
    enabled: isBooking && !pin.isSettling && pin.address.trim() !== '',
    ...route,
    scheduledAt: mode.isFromBooking ? scheduledAt?.toISOString() : undefined,
  });
  return mode.change ? () => undefined : drop;
}

/** What sheet and top bar leave of the map, and where in it the pin stands. */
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

const ADDRESS_LINES = 3;
const CHIP_PADDING = 10;

function AddressChip({ pin, onEdit }: { pin: PickerPin; onEdit: () => void }) {
  const { fontScale } = useResponsiveLayout();
  const address = pin.address || (pin.isSettling ? 'Đang lấy địa chỉ…' : 'Chưa có địa chỉ');
  // A sheet that grew and shrank with the address would move the map under the pin.
  const minHeight = 2 * CHIP_PADDING + ADDRESS_LINES * APP_TEXT.body.lineHeight * fontScale;
  return (
    <Pressable role="button" aria-label={`${address}. Sửa`} onPress={onEdit} style={[styles.chip, { minHeight }]}>
      <AppIcon name="location" color={pin.field === 'pickup' ? PICKUP_PIN_COLOR : DESTINATION_PIN_COLOR} size={22} />
      <Text aria-live="polite" numberOfLines={ADDRESS_LINES} style={[styles.address, !pin.address && styles.unnamed]}>
        {address}
      </Text>
      {pin.isSettling ? (
        <ActivityIndicator size="small" color={COLORS.primary} style={styles.beside} />
      ) : (
        <Text style={[styles.edit, styles.beside]}>Sửa</Text>
      )}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.surface },
  map: { position: 'absolute', top: 0, right: 0, bottom: 0 },
  pin: { position: 'absolute', left: 0, right: 0, alignItems: 'center' },
  pinTip: { alignItems: 'center', transformOrigin: 'bottom', transform: [{ scale: 1.6 }] },
  /** Keeps the stem apart from the dot of the phone's position, which often lies right below. */
  stemEdge: {
    position: 'absolute',
    bottom: -1,
    width: 4,
    height: LOCATION_PIN_SIZE / 2,
    borderRadius: 2,
    backgroundColor: COLORS.background,
  },
  hint: {
    ...APP_TEXT.muted,
    ...SHADOW.card,
    marginTop: 20, // below the place itself
    paddingHorizontal: 12,
    paddingVertical: 4,
    borderRadius: 14,
    overflow: 'hidden',
    color: COLORS.text,
    backgroundColor: COLORS.background,
  },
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
  chip: {
    ...APP_SURFACE.softCard,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 12,
    paddingVertical: CHIP_PADDING,
  },
  address: { ...APP_TEXT.body, flex: 1 },
  unnamed: { color: COLORS.muted },
  edit: { ...APP_TEXT.body, fontWeight: '500', color: COLORS.primary },
  beside: { minWidth: 32 },
});
