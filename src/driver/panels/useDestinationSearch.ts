import { useNavigation } from '@react-navigation/native';
import { useEffect, useRef, useState } from 'react';
import { Keyboard } from 'react-native';
import { getLastKnownCoords } from '@/maps/location/lastKnownLocation';
import { MapLookupError, mapLookupMessage } from '@/maps/places/mapLookupError';
import { type PlaceDetail, type PlaceSuggestion, resolvePlaceDetail, searchAddress } from '@/maps/places/placeSearch';
import { showAlert } from '@/platform/alert';

const TYPING_PAUSE_MS = 400;
const MIN_LENGTH = 2;

interface Answer {
  /** The search that this answers: its text, and how often the driver had asked for it again. */
  to: string;
  places: PlaceSuggestion[];
  feedback?: { message: string; failed: boolean };
}

/** One address search: what was typed, what it found, what the driver chose. */
export function useDestinationSearch() {
  const navigation = useNavigation();
  const [text, setText] = useState('');
  const [chosen, setChosen] = useState<PlaceDetail | null>(null);
  const [answer, setAnswer] = useState<Answer | null>(null);
  const [retries, setRetries] = useState(0);
  const [resolving, setResolving] = useState<PlaceSuggestion | null>(null);
  const choice = useRef<PlaceSuggestion>(null); // the newest choice counts, until the driver types again

  const wanted = text.trim();
  const selected = chosen?.label.trim() === wanted ? chosen : null;
  const search = wanted.length >= MIN_LENGTH && !selected ? `${retries} ${wanted}` : null;
  const current = search !== null && answer?.to === search ? answer : null; // drops the answer to an earlier text

  useEffect(() => {
    if (search === null) return;
    let isCurrent = true;
    const timer = setTimeout(async () => {
      const found = await findPlaces(wanted);
      if (isCurrent) setAnswer({ to: search, ...found });
    }, TYPING_PAUSE_MS);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [search, wanted]);

  const type = (next: string) => {
    choice.current = null;
    setResolving(null);
    setText(next);
  };

  const choose = async (place: PlaceSuggestion) => {
    choice.current = place;
    setResolving(place);
    const detail = await resolvePlaceDetail(place.placeId, place.label, place.sessionToken);
    if (choice.current !== place) return;
    setResolving(null);
    if (detail) {
      setChosen(detail);
      setText(detail.label);
    }
    if (!navigation.isFocused()) return;
    if (detail) Keyboard.dismiss();
    else showAlert('Không lấy được vị trí', 'Vui lòng thử chọn lại địa chỉ này.');
  };

  return {
    text,
    type,
    places: current?.places ?? [],
    choose,
    selected,
    searching: (search !== null && !current) || resolving !== null,
    feedback: current?.feedback,
    retry: () => setRetries((before) => before + 1),
  };
}

async function findPlaces(wanted: string): Promise<Omit<Answer, 'to'>> {
  try {
    const places = await searchAddress(wanted, getLastKnownCoords(), true);
    if (places.length > 0) return { places };
    return { places, feedback: { message: 'Không tìm thấy địa chỉ. Hãy thử từ khóa khác.', failed: false } };
  } catch (error) {
    const isCancelled = error instanceof MapLookupError && error.kind === 'cancelled';
    if (isCancelled) return { places: [] };
    return { places: [], feedback: { message: mapLookupMessage(error), failed: true } };
  }
}
