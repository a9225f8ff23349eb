/*
 * Turns the text in the query box into airport terminals or provider suggestions, and a chosen
 * suggestion into a place with a position. Typed text is first matched against the airport; other
 * text is searched for after a pause or at once by the search key. Findings carry the subject they
 * belong to, so a late answer cannot appear under another query. A chosen place goes to the edited
 * favourite if there is one, otherwise to the active field of the course.
 */
import { useIsFocused } from '@react-navigation/native';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { Keyboard } from 'react-native';
import { extractApiError } from '@/core/api/apiErrors';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { airportSearchTerminals, tanSonNhatSearchIntent } from '../places/airportTerminals';
import { MapLookupError, mapLookupMessage } from '../places/mapLookupError';
import { NO_PLACE_FOUND, type PlaceSuggestion, resolvePlaceDetail, searchAddress } from '../places/placeSearch';
import { searchBias } from '../places/vietnamArea';
import { type Picker, usePickerState } from './usePicker';
import type { PickerCourse } from './usePickerCourse';
import type { PickerPlaces } from './usePickerPlaces';

export type PickerSearch = ReturnType<typeof usePickerSearch>;

/**
 * Counted after trimming, so " a " has length 1 and starts no search.
 */
const MIN_LENGTH = 2;
const TYPING_PAUSE_MS = 400;
const NO_POSITION = 'Chưa lấy được vị trí. Thử chọn lại địa chỉ.';

/** What is known about one query. */
interface Findings {
  subject: string;
  /** Null until the provider has answered. */
  places: PlaceSuggestion[] | null;
  message: string | null;
  isBusy: boolean;
}

/** The search behind the query box. */
export function usePickerSearch(picker: Picker, course: PickerCourse, places: PickerPlaces) {
  const { get, navigation } = picker;
  const query = usePickerState(picker, (state) => state.query);
  const isTyped = usePickerState(picker, (state) => state.isQueryTyped);
  const activeField = usePickerState(picker, (state) => state.activeField);
  const editedFavorite = usePickerState(picker, (state) => state.editedFavorite);
  const pickup = usePickerState(picker, ({ points }) => points.pickup);
  // The pickup in the picker comes first, then the one in the booking draft. The draft is read
  // without subscribing, so a change there alone causes no render.
  const near = searchBias(pickup ?? useBookingStore.getState().pickup);

  const wanted = query.trim();
  const isLongEnough = wanted.length >= MIN_LENGTH;
  const terminals = isTyped && !editedFavorite ? airportSearchTerminals(wanted) : [];
  // Terminals take the place of a provider search: "tsn t2" lists T2, T1, T3 and sends no request,
  // while "sân b" matches no terminal and is searched for.
  const isSearch = isTyped && isLongEnough && terminals.length === 0;
  const isFocused = useIsFocused();

  // Once the query or the row changes, earlier findings no longer count. A space alone changes nothing.
  const subject = JSON.stringify([wanted, activeField, editedFavorite?.id]);
  const [findings, setFindings] = useState<Findings>(nothingAbout(subject));
  // Findings about another subject count as empty during this very render, without waiting for a
  // state update.
  const current = findings.subject === subject ? findings : nothingAbout(subject);
  // Places already found for the same subject stay visible while busy. For a new subject this also
  // stores that subject, which `learn` needs before it accepts any change.
  const begin = () => setFindings({ ...current, message: null, isBusy: true });
  const learn = (change: Partial<Findings>) =>
    setFindings((now) => (now.subject === subject ? { ...now, ...change } : now));

  const newest = useRef<object>(null); // answers of older searches are ignored
  const waiting = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Stops a search that is still waiting for the typing pause and makes a running one ignore its
  // answer. The request itself is not aborted.
  const outdate = () => {
    clearTimeout(waiting.current);
    newest.current = null;
  };

  /** Null if the search has failed, a newer one has begun or the rider has left the screen. */
  const search = async (): Promise<PlaceSuggestion[] | null> => {
    // An empty object serves as a unique token: a later search or `outdate` replaces it, and the
    // comparison below then fails.
    const own = {};
    newest.current = own;
    const isCurrent = () => newest.current === own && navigation.isFocused();
    begin();
    try {
      const found = await searchAddress(wanted, near, true);
      if (!isCurrent()) return null;
      learn({ places: found, isBusy: false });
      return found;
    } catch (error) {
      if (isCurrent()) learn({ message: messageOf(error), isBusy: false });
      return null;
    }
  };

  const searchNow = useEffectEvent(search);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another query or another place nearby needs a new search
  useEffect(() => {
    if (!isSearch || !isFocused) return;
    waiting.current = setTimeout(() => searchNow(), TYPING_PAUSE_MS);
    // Cleanup runs on each change of a dependency, on loss of focus and on unmount, so each
    // keystroke that changes the subject restarts the 400 ms.
    return outdate;
  }, [isSearch, isFocused, subject, near.lat, near.lng]);

  const selection = useRef<{ place: PlaceSuggestion; isCurrent: () => boolean }>(null);

  const selectSuggestion = async (place: PlaceSuggestion) => {
    // A second press on the same suggestion is ignored while its lookup is current. Suggestions
    // are compared by identity, so an equal one from a newer search counts as different.
    const isRepeated = selection.current?.place === place && selection.current.isCurrent();
    if (!navigation.isFocused() || picker.isLeaving() || isRepeated) return;
    // Without this, the next position fix would overwrite the pickup that the rider is choosing.
    if (get().activeField === 'pickup') picker.stopFollowingDevice();
    if (course.offerAirportChoices(place.label)) return;

    // A search that answered later would set `isBusy` to false while the place is still being
    // resolved.
    outdate();
    const isCurrent = picker.beginAction();
    const own = { place, isCurrent };
    selection.current = own;
    begin();
    try {
      const detail = await resolvePlaceDetail(place.placeId, place.label, place.sessionToken, true);
      if (!isCurrent()) return;
      if (!detail) learn({ message: NO_POSITION });
      else if (get().editedFavorite) {
        Keyboard.dismiss();
        await places.replaceEditedFavorite(detail, isCurrent);
      } else course.applyActiveAddressChoice(detail);
    } catch (error) {
      const hasNoPosition = error instanceof MapLookupError && error.kind === 'not_found';
      if (isCurrent()) learn({ message: hasNoPosition ? NO_POSITION : messageOf(error) });
    } finally {
      // This also runs after the early returns above. If another selection has begun meanwhile, it
      // owns the ref and the busy state, so this one must leave both alone.
      if (selection.current === own) {
        selection.current = null;
        learn({ isBusy: false });
      }
    }
  };

  const submission = useRef<() => boolean>(null); // set while the first result is searched for

  /** The keyboard's search key takes the first result. */
  const onSubmitSearch = async () => {
    if (picker.isLeaving() || !isLongEnough || !navigation.isFocused() || submission.current?.()) return;
    const airport = editedFavorite ? null : tanSonNhatSearchIntent(wanted);
    Keyboard.dismiss();
    // Cancels the pending timer; otherwise the same query would be sent a second time after the
    // typing pause.
    outdate();
    // The named terminal is sorted first, so "tsn t2" selects T2 at once.
    if (airport?.terminalId) return course.selectAirportTerminal(airportSearchTerminals(wanted)[0]);
    // Text such as "san bay" names no single terminal, so none is chosen for the rider.
    if (airport) return picker.typeQuery(query);

    const isCurrent = picker.sinceNow();
    submission.current = isCurrent;
    const found = await search();
    submission.current = null;
    // Null means that the search has failed or is outdated, and a failure has set its own message.
    // An empty list is a real answer and gets the message below.
    if (!found || !isCurrent()) return;
    if (found.length > 0) selectSuggestion(found[0]);
    else learn({ message: 'Không tìm thấy địa chỉ. Thử địa chỉ khác hoặc chọn trên bản đồ.' });
  };

  const results = (isSearch && current.places) || [];
  // The second part covers the typing pause: the stored findings still belong to the previous
  // subject, so the box shows as busy before the request starts.
  const isBusy = current.isBusy || (isSearch && findings.subject !== subject);
  return {
    terminals,
    results,
    isSearching: isBusy && isTyped && results.length === 0,
    isBusy,
    message: current.message ?? (isSearch && current.places?.length === 0 ? NO_PLACE_FOUND : null),
    selectSuggestion,
    onSubmitSearch,
  };
}

const nothingAbout = (subject: string): Findings => ({ subject, places: null, message: null, isBusy: false });

/** Null for a cancelled search. */
function messageOf(error: unknown): string | null {
  if (!(error instanceof MapLookupError)) return extractApiError(error, 'Chưa lấy được địa chỉ. Vui lòng thử lại.');
  return error.kind === 'cancelled' ? null : mapLookupMessage(error);
}
