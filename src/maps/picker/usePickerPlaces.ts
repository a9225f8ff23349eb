/*
 * Holds the recent pickups, recent destinations and favourites in React state, together with the
 * actions that save or edit a favourite. Gaining focus starts three independent reads, and each
 * fills its own list when it resolves. Saving or replacing a favourite puts the list returned by
 * the storage function straight into state, so no further read is needed. Which favourite is being
 * edited is kept by the picker, not here.
 */
import { useIsFocused } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { showAlert } from '@/platform/alert';
import {
  type FavoriteDestination,
  type FavoriteKind,
  favoriteKindLabel,
  getFavoriteDestinations,
  MAX_FAVORITE_DESTINATIONS,
  saveFavoriteDestination,
  updateFavoriteDestination,
} from '../places/favoriteDestinations';
import { getRecentDestinations, getRecentPickups, type RecentPlace } from '../places/recentPlaces';
import type { LabelledPlace } from '../places/storedPlaces';
import type { Picker } from './usePicker';

export type PickerPlaces = ReturnType<typeof usePickerPlaces>;

/** The recent and favourite places, read again each time that the search comes into view. */
export function usePickerPlaces(picker: Picker) {
  const { mode, get } = picker;
  const isFocused = useIsFocused();
  const [recentPickups, setRecentPickups] = useState<RecentPlace[]>([]);
  const [recentDestinations, setRecentDestinations] = useState<RecentPlace[]>([]);
  const [favorites, setFavorites] = useState<FavoriteDestination[]>([]);

  useEffect(() => {
    // The effect also runs when focus is lost. It then returns early and leaves the lists as they
    // were.
    if (!isFocused) return;
    getRecentPickups().then(setRecentPickups);
    getRecentDestinations().then(setRecentDestinations);
    getFavoriteDestinations().then(setFavorites);
  }, [isFocused]);

  const save = async (kind: FavoriteKind, place: LabelledPlace) => {
    try {
      setFavorites(await saveFavoriteDestination(kind, place));
    } catch (error) {
      // Saving throws this message when ten favourites would remain beside the new one. A new home
      // still fits into a full list that holds a home: the old one is dropped first, so nine
      // remain.
      if (error instanceof Error && error.message === 'FAVORITES_FULL')
        showAlert('Danh sách đã đầy', `Bạn chỉ có thể lưu tối đa ${MAX_FAVORITE_DESTINATIONS} điểm đến yêu thích.`);
      else showAlert('Không lưu được', 'Vui lòng thử lại.');
    }
  };

  return {
    recentPickups,
    recentDestinations,
    favorites,

    saveRecentAsFavorite(place: RecentPlace) {
      const choice = (kind: FavoriteKind) => ({ text: favoriteKindLabel(kind), onPress: () => save(kind, place) });
      showAlert('', `Lưu địa điểm yêu thích\n${place.label}`, {
        buttons: [choice('home'), choice('work'), choice('leisure'), { text: 'Hủy', style: 'cancel' }],
      });
    },

    editFavorite(favorite: FavoriteDestination) {
      picker.beginAction();
      picker.editFavorite(favorite, mode.change?.field ?? 'dropoff');
    },

    /** `beginAction` ends a lookup for the favourite. Otherwise its place would become a point of the trip. */
    stopEditingFavorite() {
      picker.beginAction();
      picker.stopEditingFavorite();
    },

    /** Gives the edited favourite its new place. */
    async replaceEditedFavorite(place: LabelledPlace, isCurrent: () => boolean) {
      const { editedFavorite } = get();
      if (!editedFavorite) return;
      // The id was read before this wait, so the write goes to the favourite that was being edited
      // when the place was chosen.
      const updated = await updateFavoriteDestination(editedFavorite.id, place);
      // The new place is already stored by now. An outdated call only skips the screen update, and
      // the next focus reads the stored list.
      if (!isCurrent()) return;
      setFavorites(updated);
      picker.showEditedFavorite();
    },
  };
}
