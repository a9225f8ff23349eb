/*
 * Lays out the search stage of the picker, with the address card in a fixed header, the places to
 * choose from below it and a button to the map laid over both. The remembered places and the
 * search are set up once at the top and handed down, so a search submitted in the card shows its
 * results in the list. Header, destination button and map button take only `picker` and read the
 * parts of its state that they need through `usePickerState`. Until the phone's first position is
 * settled, a spinner stands in for the whole screen.
 */
import { ActivityIndicator, Pressable, StyleSheet, Text, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { goRiderHome } from '@/rides/record/riderRoutes';
import { AppIcon } from '@/ui/controls/AppIcon';
import { KeyboardForm } from '@/ui/forms/KeyboardForm';
import { HeaderBackButton } from '@/ui/headers/HeaderBackButton';
import { HeaderTitleRow } from '@/ui/headers/HeaderTitleRow';
import { useHeaderStatusBar } from '@/ui/headers/useHeaderStatusBar';
import { AdaptiveScreen } from '@/ui/theme/AdaptiveScreen';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { useResponsiveLayout } from '@/ui/theme/responsiveLayout';
import { COLORS, SHADOW } from '@/ui/theme/tokens';
import { PickerAddressCard } from './PickerAddressCard';
import { PickerSuggestionList } from './PickerSuggestionList';
import { canChooseOnMap, hasTwoDestinations } from './pickerModel';
import { type Picker, usePickerState } from './usePicker';
import type { PickerCourse } from './usePickerCourse';
import { usePickerPlaces } from './usePickerPlaces';
import { usePickerSearch } from './usePickerSearch';

interface Props {
  picker: Picker;
  course: PickerCourse;
}

/** The points of the ride, and the places that the rider can choose for them. */
export function PickerSearchStep({ picker, course }: Props) {
  const isAwaitingFirstFix = usePickerState(picker, (state) => state.isAwaitingFirstFix);
  const places = usePickerPlaces(picker);
  // Needs `places` from the line above, so the two hooks keep this order. The card and the list
  // must get this same `search`: a second call would give each its own.
  const search = usePickerSearch(picker, course, places);
  const { formWidth } = useResponsiveLayout(); // as wide as the lists below
  useHeaderStatusBar(false);

  // Stands after all the hooks, since React needs the same hooks in the same order on each render.
  // The search and the places are therefore already set up while the spinner shows.
  if (isAwaitingFirstFix)
    return (
      <View style={styles.waiting}>
        <ActivityIndicator aria-label="Đang lấy vị trí…" size="large" color={COLORS.primary} />
      </View>
    );

  return (
    <AdaptiveScreen>
      <KeyboardForm
        fixedHeader={
          <SafeAreaView edges={['top']} style={[styles.top, { width: formWidth }]}>
            <Header picker={picker} />
            <PickerAddressCard
              picker={picker}
              isLocating={course.position.locating}
              isBusy={search.isBusy || course.isAwaitingPickup}
              onSubmit={search.onSubmitSearch}
            />
          </SafeAreaView>
        }
        overlay={<MapButton picker={picker} />}
      >
        <PickerSuggestionList picker={picker} course={course} places={places} search={search} />
      </KeyboardForm>
    </AdaptiveScreen>
  );
}

function Header({ picker }: Pick<Props, 'picker'>) {
  const { mode, navigation } = picker;
  // A picker opened from a booking goes back to that booking. Otherwise the rider is sent to the
  // home screen, whatever lies below on the navigation stack.
  const back = (
    <HeaderBackButton onPress={() => (mode.isFromBooking ? navigation.goBack() : goRiderHome(navigation))} />
  );
  // When one point of a running ride is being changed, the title names that point and the
  // destination button is left out, so the header offers no way to add or remove a destination.
  if (mode.change) {
    const title = mode.change.field === 'dropoff' ? 'Đổi điểm đến' : 'Đổi điểm đón';
    return <HeaderTitleRow title={title} titleColor={COLORS.text} left={back} />;
  }
  return (
    <View style={styles.header}>
      {back}
      <DestinationButton picker={picker} />
    </View>
  );
}

/** Adds a second destination. If there are two, removes the active one. */
function DestinationButton({ picker }: Pick<Props, 'picker'>) {
  const { removeActiveDestination, addAnotherDestination } = picker.fields;
  const hasTwo = usePickerState(picker, hasTwoDestinations);
  const activeField = usePickerState(picker, (state) => state.activeField);
  const isEditingFavorite = usePickerState(picker, (state) => state.editedFavorite !== null);
  // An address searched for a favorite does not belong to a row of the ride, so there is no
  // destination to add or remove meanwhile. The check comes after the hooks so that their order
  // stays the same.
  if (isEditingFavorite) return null;

  // Removal acts on the active row, and the pickup cannot be removed. With one destination the
  // button adds instead, so it stays enabled even while the pickup is active.
  const isDisabled = hasTwo && activeField === 'pickup';
  const title = hasTwo ? 'Xoá điểm đến' : 'Thêm điểm đến';
  // The visible text does not say which destination goes, so the spoken label adds its number:
  // with the intermediate destination active it reads "Xoá điểm đến 1", with the final one "Xoá
  // điểm đến 2".
  const label = hasTwo ? `${title} ${activeField === 'intermediateDestination' ? 1 : 2}` : title;
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-disabled={isDisabled}
      disabled={isDisabled}
      hitSlop={4}
      onPress={hasTwo ? removeActiveDestination : addAnotherDestination}
      style={[styles.destinationButton, isDisabled && styles.disabled]}
    >
      <AppIcon name={hasTwo ? 'remove-circle-outline' : 'add-circle-outline'} size={20} />
      <Text style={styles.destinationText}>{title}</Text>
    </Pressable>
  );
}

function MapButton({ picker }: Pick<Props, 'picker'>) {
  // The mode is not part of the picker's state, so the selector passes it along with the state.
  const isOffered = usePickerState(picker, (state) => canChooseOnMap(picker.mode, state));
  if (!isOffered) return null;
  // The wrapper spans the full width to center the button. With `box-none` it takes no touches
  // itself, so the list rows to the left and right of the button can still be pressed.
  return (
    <View pointerEvents="box-none" style={styles.mapButtonPlace}>
      <Pressable
        role="button"
        aria-label="Chọn trên bản đồ"
        onPress={picker.steps.openChooseOnMap}
        style={({ pressed }) => [styles.mapButton, pressed && styles.mapButtonPressed]}
      >
        <AppIcon name="map" size={20} color={COLORS.primaryPressed} />
        <Text style={styles.mapButtonText}>Chọn trên bản đồ</Text>
      </Pressable>
    </View>
  );
}

/**
 * `mapButton` has a radius of half its least height, 24 of 48, which gives it round ends.
 * `destinationButton` is at least 44 high, and its `hitSlop` of 4 on each side makes that 52 for
 * touches.
 */
const styles = StyleSheet.create({
  waiting: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: COLORS.pageBackground },
  top: { alignSelf: 'center' },
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    minHeight: 56,
    paddingHorizontal: 16,
  },
  destinationButton: { flexDirection: 'row', alignItems: 'center', gap: 6, minHeight: 44 },
  destinationText: { ...APP_TEXT.body, fontWeight: '500', color: COLORS.primary },
  disabled: { opacity: 0.4 },
  mapButtonPlace: { position: 'absolute', left: 0, right: 0, bottom: 16, alignItems: 'center' },
  mapButton: {
    ...SHADOW.sheet,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 48,
    paddingHorizontal: 20,
    borderRadius: 24,
    borderWidth: 1,
    borderColor: COLORS.border,
    backgroundColor: COLORS.background,
  },
  mapButtonPressed: { backgroundColor: COLORS.primaryLight },
  mapButtonText: { ...APP_TEXT.body, fontWeight: '500', color: COLORS.primaryPressed },
});
