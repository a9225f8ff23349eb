/*
 * Chooses which places stand below the address card and passes each press on to the object that
 * handles it. Airport terminals take precedence over everything else, then search results, and
 * without results the tabs with recent and favorite places appear. Terminals, recent places and
 * favorites go to `course`, search results go to `search`, and the phone's position goes to
 * `course.position`. The components hold no state of their own: the tab, the active row and the
 * edited favorite live in the picker's state.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { DESTINATION_PIN_COLOR, PICKUP_PIN_COLOR } from '@/rides/display/LocationPin';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { AppIcon, type IconName } from '@/ui/controls/AppIcon';
import { SmallActionPressable } from '@/ui/controls/SmallActionPressable';
import { UI_STYLES } from '@/ui/theme/accountStyles';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS } from '@/ui/theme/tokens';
import { type FavoriteDestination, favoriteKindLabel } from '../places/favoriteDestinations';
import type { RecentPlace } from '../places/recentPlaces';
import { PlaceRow } from './PlaceRow';
import type { PickerState } from './pickerModel';
import { isFavorite, otherRecentPlaces } from './rememberedPlaces';
import { type Picker, usePickerState } from './usePicker';
import type { PickerCourse } from './usePickerCourse';
import type { PickerPlaces } from './usePickerPlaces';
import type { PickerPosition } from './usePickerPosition';
import type { PickerSearch } from './usePickerSearch';

interface Props {
  picker: Picker;
  course: PickerCourse;
  places: PickerPlaces;
  search: PickerSearch;
}

/** What the rider can choose for the active row: search results, remembered places or the phone's position. */
export function PickerSuggestionList({ picker, course, places, search }: Props) {
  const isPickup = usePickerState(picker, ({ activeField }) => activeField === 'pickup');
  const edited = usePickerState(picker, (state) => state.editedFavorite);
  // Both destinations share one color, so only the pickup needs to be told apart.
  const pinColor = isPickup ? PICKUP_PIN_COLOR : DESTINATION_PIN_COLOR;

  // While there are terminals to choose from, they replace the whole list, including the search
  // results, the status and the banner of an edited favorite. The rider has to settle the terminal
  // before anything else here can be pressed.
  if (search.terminals.length > 0)
    return (
      <View>
        <Text role="heading" style={styles.heading}>
          Chọn đúng nhà ga
        </Text>
        {search.terminals.map((terminal) => (
          <PlaceRow
            key={terminal.id}
            icon="airplane"
            label={terminal.label}
            spokenLabel={`Chọn ${terminal.label}`}
            onPress={() => course.selectAirportTerminal(terminal)}
          />
        ))}
      </View>
    );

  // The remembered places give way only to actual results. During a search that has found nothing
  // yet, the status text and the tabs are therefore both visible, and a remembered place can still
  // be chosen.
  return (
    <View style={styles.list}>
      {edited && <EditedFavorite favorite={edited} onStop={places.stopEditingFavorite} />}
      <SearchStatus search={search} />
      {search.results.length === 0 && (
        <RememberedPlaces picker={picker} course={course} places={places} pinColor={pinColor} />
      )}
      {search.results.map((place) => (
        <PlaceRow
          key={place.placeId ?? place.label}
          icon="location"
          iconColor={pinColor}
          label={place.label}
          onPress={() => search.selectSuggestion(place)}
        />
      ))}
    </View>
  );
}

/**
 * A running search hides an earlier message, so the rider does not read an old outcome beside a
 * new search. An empty message counts as none and leaves no gap in the list.
 */
function SearchStatus({ search: { isSearching, message } }: { search: PickerSearch }) {
  if (!isSearching && !message) return null;
  return <AnnouncedText style={styles.status}>{isSearching ? 'Đang tìm địa chỉ…' : message}</AnnouncedText>;
}

/**
 * Tells the rider that the search is now for the favorite and not for the ride. It stays as long
 * as `editedFavorite` is set, and the ✕ is the way out without choosing an address.
 */
function EditedFavorite({ favorite, onStop }: { favorite: FavoriteDestination; onStop: () => void }) {
  return (
    <View style={styles.banner}>
      <Text style={styles.bannerText}>Tìm địa chỉ mới cho {favoriteKindLabel(favorite.kind)}</Text>
      <Pressable role="button" aria-label="Dừng chỉnh sửa" hitSlop={8} onPress={onStop} style={styles.action}>
        <Text style={styles.bannerText}>✕</Text>
      </Pressable>
    </View>
  );
}

/**
 * The pin color is handed down so that the active row's own address has the same color here as the
 * search results have in the parent.
 */
interface RememberedPlacesProps extends Pick<Props, 'picker' | 'course' | 'places'> {
  pinColor: string;
}

function RememberedPlaces({ picker, course, places, pinColor }: RememberedPlacesProps) {
  // Search results unmount this component. Because the tab is kept in the picker's state, the
  // rider finds the same tab again once the results are gone.
  const tab = usePickerState(picker, (state) => state.tab);
  return (
    <View>
      <View role="tablist" style={UI_STYLES.tabs}>
        <Tab title="Gần đây" isSelected={tab === 'recent'} onPress={() => picker.showTab('recent')} />
        <Tab title="Yêu thích" isSelected={tab === 'favorite'} onPress={() => picker.showTab('favorite')} />
      </View>
      {tab === 'recent' ? (
        <RecentPlaces picker={picker} course={course} places={places} pinColor={pinColor} />
      ) : (
        <Favorites course={course} places={places} />
      )}
    </View>
  );
}

function Tab({ title, isSelected, onPress }: { title: string; isSelected: boolean; onPress: () => void }) {
  return (
    <Pressable
      role="tab"
      aria-selected={isSelected}
      onPress={onPress}
      style={[UI_STYLES.tab, isSelected && UI_STYLES.tabSelected]}
    >
      <Text style={[UI_STYLES.tabText, isSelected && UI_STYLES.tabTextSelected]}>{title}</Text>
    </Pressable>
  );
}

/**
 * Lists up to three kinds of rows in a fixed order: the phone's position, the address that the
 * active row already holds, and the remembered places.
 */
function RecentPlaces({ picker, course, places, pinColor }: RememberedPlacesProps) {
  const { position } = course;
  const activeField = usePickerState(picker, (state) => state.activeField);
  // Null while the row is empty. A point can also be set without an address, and then it gets no
  // row of its own because there is nothing to show as its label.
  const current = usePickerState(picker, ({ points }) => points[activeField]);
  const offersCurrentLocation = usePickerState(picker, (state) => state.offersCurrentLocation);
  const hasFailed = usePickerState(picker, (state) => state.hasLocationFailed);
  // Pickups and destinations are remembered separately, and both destinations draw on the same
  // list. The current point is passed along because it has its own row above these.
  const recent = otherRecentPlaces(
    activeField === 'pickup' ? places.recentPickups : places.recentDestinations,
    current,
  );
  // The phone's position can only become the pickup, so it is not offered while a destination is
  // active.
  const offersPosition = activeField === 'pickup' && offersCurrentLocation;
  // The text appears only if none of the three kinds has a row. A pickup without any history but
  // with the phone's position on offer shows that single row instead.
  if (!offersPosition && !current?.address && recent.length === 0)
    return <Text style={styles.status}>Chưa có địa điểm gần đây.</Text>;

  // The current point has an address but needs a `label` to be applied like the other choices, so
  // the address is copied into it. The remembered places are keyed by their coordinates, so no two
  // of them may share the same point.
  return (
    <View>
      {offersPosition && (
        <PlaceRow
          icon="locate"
          label="Vị trí hiện tại"
          detail={locationText(position, hasFailed)}
          spokenLabel="Dùng vị trí hiện tại làm điểm đón"
          disabled={position.locating}
          onPress={position.useCurrentLocationAsPickup}
        />
      )}
      {current?.address ? (
        <PlaceRow
          icon="location"
          iconColor={pinColor}
          label={current.address}
          onPress={() => course.applyActiveAddressChoice({ ...current, label: current.address })}
        />
      ) : null}
      {recent.map((place) => (
        <PlaceRow
          key={`${place.lat},${place.lng}`}
          icon="time-outline"
          iconColor={COLORS.muted}
          label={place.label}
          onPress={() => course.applyActiveAddressChoice(place)}
          action={<SaveAsFavorite place={place} places={places} />}
        />
      ))}
    </View>
  );
}

/**
 * The order of the checks matters, as several can hold at once. If an earlier attempt failed and
 * the position is now recovering, the row says "Đang cải thiện vị trí…" and not "Thử lại". Only
 * `locating` also disables the row, so it can be pressed in the other cases.
 */
function locationText({ locating, recovering }: PickerPosition, hasFailed: PickerState['hasLocationFailed']): string {
  if (locating) return 'Đang lấy vị trí…';
  if (recovering) return 'Đang cải thiện vị trí…';
  return hasFailed ? 'Thử lại' : 'Dùng GPS làm điểm đón';
}

/**
 * Goes into the row's `action`, beside the pressable place and not inside it, so saving a place
 * does not choose it. The filled icon marks a place that is already a favorite, and a press calls
 * the same method either way.
 */
function SaveAsFavorite({ place, places }: { place: RecentPlace; places: PickerPlaces }) {
  return (
    <SmallActionPressable
      role="button"
      aria-label="Lưu địa điểm yêu thích"
      hitSlop={4}
      onPress={() => places.saveRecentAsFavorite(place)}
      style={styles.action}
    >
      <AppIcon name={isFavorite(place, places.favorites) ? 'bookmark' : 'bookmark-outline'} size={20} />
    </SmallActionPressable>
  );
}

/**
 * Keyed by any string, so a kind without an entry is possible and falls back to the heart below.
 */
const KIND_ICONS: Record<string, IconName> = { home: 'home', work: 'briefcase' };

/**
 * A press on the row uses the favorite for the active row, while the button beside it starts a
 * search for a new address of that favorite.
 */
function Favorites({ course, places }: Pick<Props, 'course' | 'places'>) {
  if (places.favorites.length === 0) return <Text style={styles.status}>Chưa có địa điểm yêu thích.</Text>;
  return places.favorites.map((favorite) => (
    <PlaceRow
      key={favorite.id}
      icon={KIND_ICONS[favorite.kind] ?? 'heart'}
      title={favoriteKindLabel(favorite.kind)}
      label={favorite.label}
      onPress={() => course.applyActiveAddressChoice(favorite)}
      action={
        <SmallActionPressable
          role="button"
          aria-label={`Chỉnh sửa ${favoriteKindLabel(favorite.kind)}`}
          hitSlop={4}
          onPress={() => places.editFavorite(favorite)}
          style={styles.action}
        >
          <AppIcon name="create-outline" size={20} />
        </SmallActionPressable>
      }
    />
  ));
}

/**
 * `action` is a 44 by 44 touch area shared by the row buttons and the banner's ✕, which is why the
 * banner has no padding on the right. `bannerText` may shrink, so a long text wraps and does not
 * push the ✕ out.
 */
const styles = StyleSheet.create({
  heading: { ...APP_TEXT.heading, paddingHorizontal: 16, paddingTop: 16, paddingBottom: 4 },
  list: { paddingTop: 8 },
  status: { ...APP_TEXT.body, color: COLORS.muted, paddingHorizontal: 16, paddingVertical: 12 },
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    marginHorizontal: 16,
    marginVertical: 4,
    paddingLeft: 14,
    borderRadius: 14,
    backgroundColor: COLORS.primaryLight,
  },
  bannerText: { ...APP_TEXT.body, flexShrink: 1, fontWeight: '500', color: COLORS.primaryPressed },
  action: { width: 44, minHeight: 44, alignItems: 'center', justifyContent: 'center' },
});
