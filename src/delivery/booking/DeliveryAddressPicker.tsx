/*
 * Draws the address picker as a modal page with two states, which depend on `picker.pin`. Without
 * a pin the page has the search input and the suggestions; with one it has a map, the address and
 * the button that confirms it. The query, the results, the pin and the lookups belong to the
 * `picker` object, and the components here only show them and pass on what the rider does. The map
 * reports the start and the end of a drag, and confirming is blocked between the two.
 */
import { type ComponentRef, useRef, useState } from 'react';
import { ActivityIndicator, ScrollView, StyleSheet, Text, type TextInput, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { GoongMap } from '@/maps/map/GoongMap';
import { PinOverMap } from '@/maps/picker/PinOverMap';
import { PlaceRow } from '@/maps/picker/PlaceRow';
import { NO_PLACE_FOUND } from '@/maps/places/placeSearch';
import { useKeyboardHeight } from '@/platform/keyboard';
import { AnnouncedText, useAnnouncement } from '@/ui/controls/AnnouncedText';
import { AppModal } from '@/ui/controls/AppModal';
import { Button } from '@/ui/controls/Button';
import { ClearTextButton } from '@/ui/controls/ClearTextButton';
import { Input } from '@/ui/forms/Input';
import { useHeaderStatusBar } from '@/ui/headers/useHeaderStatusBar';
import { COLORS } from '@/ui/theme/tokens';
import { deliveryStyles } from '../parts/deliveryStyles';
import { ErrorText } from '../parts/ErrorText';
import type { AddressPicker } from './useAddressPicker';

interface Props {
  label: string;
  picker: AddressPicker;
}

/** The search and the map, shown over the whole form while the rider chooses an address. */
export function DeliveryAddressPicker({ label, picker }: Props) {
  return (
    <AppModal aria-label={label} visible={picker.isOpen} animationType="slide" onRequestClose={picker.close}>
      <PickerPage label={label} picker={picker} />
    </AppModal>
  );
}

function PickerPage({ label, picker }: Props) {
  const { top, right, bottom, left } = useSafeAreaInsets();
  // a modal is a separate window, so it has to make room for the keyboard itself
  const keyboardHeight = useKeyboardHeight();
  const { pin, error, isSearching, isLookingUp } = picker;
  // The spinner says nothing to a screen reader, so the start of a search is announced as text.
  useAnnouncement(isSearching ? 'Đang tìm địa chỉ…' : '');
  useHeaderStatusBar(false);
  const edges = {
    paddingTop: top,
    paddingRight: right,
    paddingBottom: bottom + keyboardHeight,
    paddingLeft: left,
  };

  // The address is the key of `PinMap`, so a pin with another address mounts a new map that starts
  // at that place. Without the key, the map would keep the region it was first opened with.
  return (
    <View style={[deliveryStyles.root, edges]}>
      <View style={styles.head}>
        <View style={styles.titleRow}>
          <Text role="heading" aria-level={1} style={[deliveryStyles.title, styles.title]}>
            {label}
          </Text>
          <Button variant="neutral" title="Đóng" onPress={picker.close} />
        </View>
        {pin ? (
          <Button variant="outline" title="Tìm địa chỉ khác" disabled={isLookingUp} onPress={picker.chooseOther} />
        ) : (
          <SearchInput label={label} picker={picker} />
        )}
        <ErrorText text={error} />
        {picker.hasFoundNothing && <AnnouncedText style={deliveryStyles.muted}>{NO_PLACE_FOUND}</AnnouncedText>}
        {(isSearching || isLookingUp) && <ActivityIndicator color={COLORS.primary} />}
      </View>
      {pin ? <PinMap key={pin.address} picker={picker} pin={pin} /> : <Suggestions picker={picker} />}
    </View>
  );
}

function SearchInput({ label, picker }: Props) {
  const input = useRef<ComponentRef<typeof TextInput>>(null);
  // Pressing the clear button can take the focus from the input; it is given back so that the
  // rider can go on typing.
  const clear = () => {
    picker.changeQuery('');
    input.current?.focus();
  };
  return (
    <Input
      ref={input}
      aria-label="Tìm địa chỉ"
      placeholder="Tìm địa chỉ"
      value={picker.query}
      onChangeText={picker.changeQuery}
      autoFocus
      autoCorrect={false}
      autoComplete="off"
      returnKeyType="search"
      onSubmitEditing={picker.submitQuery}
      wrapperStyle={styles.search}
      rightAccessory={
        picker.query !== '' && (
          <ClearTextButton accessibilityLabel={`Xóa ${label.toLowerCase()} đã nhập`} onPress={clear} />
        )
      }
    />
  );
}

/**
 * By default, the first tap in a scroll view only closes an open keyboard. "handled" lets that tap
 * choose a row. A result without a place id has its label as its key and can be pressed too.
 */
const Suggestions = ({ picker }: Pick<Props, 'picker'>) => (
  <ScrollView keyboardShouldPersistTaps="handled">
    {picker.places.map((place) => (
      <PlaceRow
        key={place.placeId ?? place.label}
        icon="location"
        label={place.label}
        onPress={() => picker.pick(place)}
      />
    ))}
  </ScrollView>
);

/**
 * One degree of latitude is about 111 km, so this is about 670 m from north to south.
 */
const SPAN = 0.006; // degrees; shows the streets around the pin

/**
 * The pin stands still over the middle of the map while the map moves under it, so the centre of
 * the region is the chosen place. `startDrag` and `endDrag` tell the picker about each movement by
 * the rider, and the button stays disabled in between.
 */
function PinMap({ picker, pin }: Pick<Props, 'picker'> & { pin: NonNullable<AddressPicker['pin']> }) {
  // The tip of the pin is at half of this height: 200 for a map that is 400 high. It is 0 until
  // the first layout.
  const [height, setHeight] = useState(0);
  // Set once the map is presented. Until then no pin is drawn, and the start of a movement does
  // not count as a drag.
  const [isShown, setShown] = useState(false);
  // Computed on the first render only, so a later change of the coordinates does not hand the map
  // a new initial region.
  const [firstRegion] = useState(() => ({
    latitude: pin.lat,
    longitude: pin.lng,
    latitudeDelta: SPAN,
    longitudeDelta: SPAN,
  }));

  return (
    <>
      <View style={styles.map} onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}>
        <GoongMap
          initialRegion={firstRegion}
          keepsNorthUp
          retryInPlace
          onPresentationReady={() => setShown(true)}
          onRegionChangeStart={({ isUserInteraction }) => isShown && isUserInteraction && picker.startDrag()}
          onRegionChangeComplete={({ latitude, longitude }, { isUserInteraction }) =>
            picker.endDrag({ lat: latitude, lng: longitude }, isUserInteraction)
          }
        />
        {isShown && (
          <PinOverMap field="dropoff" number={null} tipTop={height / 2} hint="Kéo bản đồ để chỉnh vị trí ghim." />
        )}
      </View>
      <View style={styles.foot}>
        <AnnouncedText style={deliveryStyles.body}>{pin.address}</AnnouncedText>
        <Button
          modern
          title="Xác nhận địa chỉ"
          loading={picker.isLookingUp}
          disabled={picker.isDragging}
          onPress={picker.confirm}
        />
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  head: { gap: 10, paddingHorizontal: 16, paddingTop: 12, paddingBottom: 10 },
  titleRow: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  title: { flex: 1 },
  search: { marginBottom: 0 },
  map: { flex: 1 },
  foot: { gap: 10, paddingHorizontal: 16, paddingVertical: 12 },
});
