/*
 * Leads from typed text to a drawn route with its turns. Each change of the text starts a search
 * that fills the list of suggestions; choosing one resolves it to a destination, and
 * useRoutePreview turns that into a route. The route then feeds the line on the map, the camera
 * and the panel of steps. Failures of both lookups end in explain, which sets the one message
 * under the input.
 */
import { useEffect, useRef, useState } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import type { LatLng } from '@/core/geo/geoMath';
import { formatDistance } from '@/core/text/format';
import { GoongMap } from '@/maps/map/GoongMap';
import type { GoongMapHandle } from '@/maps/map/mapTypes';
import { GoongRouteLine } from '@/maps/markers/GoongRouteLine';
import { MapLookupError, mapLookupMessage } from '@/maps/places/mapLookupError';
import { type PlaceSuggestion, resolvePlaceDetail, searchAddress } from '@/maps/places/placeSearch';
import { useRoutePreview } from '@/maps/routing/useRoutePreview';
import { MapMarker } from '@/platform/map';
import { Input } from '@/ui/forms/Input';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS } from '@/ui/theme/tokens';
import { GalleryNavigator } from '../GalleryNavigator';

/**
 * Serves as the start of the route, as the point passed to the search and as one end of the area
 * the camera fits, so moving it moves all three.
 */
const BEN_THANH = { lat: 10.7725, lng: 106.698 };

/** From the market to any address: search, route and turns, by the map provider of the build. */
export default function DirectionsPage() {
  return <GalleryNavigator title="Tìm đường" screen={Directions} />;
}

function Directions() {
  const map = useRef<GoongMapHandle>(null);
  const [found, setFound] = useState<PlaceSuggestion[]>([]);
  const [message, setMessage] = useState('');
  const [destination, setDestination] = useState<LatLng | null>(null);
  const route = useRoutePreview({
    targetKey: 'gallery',
    origin: BEN_THANH,
    destination,
    vehicleType: 'BIKE',
  });

  useEffect(() => {
    // Runs once the destination is known and again when the route changes. Without a route it fits
    // the two ends; with one it fits the bends too, which may reach outside the box between the
    // ends. With no destination the camera is left alone.
    if (destination) map.current?.fitToCoordinates([BEN_THANH, destination, ...(route?.coordinates ?? [])]);
  }, [destination, route]);

  const explain = (error: unknown) => {
    // A search starts on each change of the text, so an earlier one may end as cancelled. That is
    // no news for the user and must not put a message over the newer search.
    const isOvertaken = error instanceof MapLookupError && error.kind === 'cancelled';
    if (!isOvertaken) setMessage(mapLookupMessage(error));
  };
  const search = (text: string) => {
    setMessage('');
    // The old suggestions stay until the new ones arrive, and also when the search fails. Explain
    // is the second argument of then, so it handles only a rejected lookup.
    searchAddress(text, BEN_THANH, true).then(setFound, explain);
  };
  const choose = async ({ placeId, label, sessionToken }: PlaceSuggestion) => {
    // Emptied before the lookup starts, so a suggestion cannot be tapped a second time while it is
    // being resolved.
    setFound([]);
    // The session token goes back just as it came with the suggestion. If the lookup fails, the
    // former destination and its route stay on the map.
    await resolvePlaceDetail(placeId, label, sessionToken, true).then(setDestination, explain);
  };

  // The marker takes longitude first, unlike the lat and lng objects used elsewhere here. Minutes
  // are rounded, so 7.6 reads as 8. A step's key adds the start latitude because the same
  // instruction can occur twice on one route.
  return (
    <View style={styles.page}>
      <View style={styles.search}>
        <Input placeholder="Bạn muốn đến đâu?" onChangeText={search} />
        {message !== '' && <Text style={styles.message}>{message}</Text>}
        {found.map((place) => (
          <Pressable key={place.placeId} role="button" onPress={() => choose(place)} style={styles.place}>
            <Text numberOfLines={2} style={APP_TEXT.body}>
              {place.label}
            </Text>
          </Pressable>
        ))}
      </View>
      <GoongMap ref={map} style={styles.map}>
        {route && <GoongRouteLine id="route" coordinates={route.coordinates} />}
        {destination && (
          <MapMarker id="destination" at={[destination.lng, destination.lat]} anchor={{ x: 0.5, y: 0.5 }}>
            <View style={styles.pin} />
          </MapMarker>
        )}
      </GoongMap>
      {route && (
        <ScrollView style={styles.route} contentContainerStyle={styles.steps}>
          <Text style={APP_TEXT.heading}>
            {formatDistance(route.distanceKm)} · {Math.round(route.durationMin)} phút
            {route.isFallback && ' (đường thẳng)'}
          </Text>
          {route.steps?.map((step) => (
            <Text key={`${step.instruction} ${step.start.lat}`} style={APP_TEXT.body}>
              {step.instruction}
            </Text>
          ))}
        </ScrollView>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  search: { padding: 12, gap: 4 },
  message: { ...APP_TEXT.body, color: COLORS.danger },
  place: { paddingVertical: 10, borderBottomWidth: 1, borderBottomColor: COLORS.borderSubtle },
  map: { flex: 1 },
  pin: {
    width: 18,
    height: 18,
    borderRadius: 9,
    borderWidth: 4,
    borderColor: COLORS.onPrimary,
    backgroundColor: COLORS.pinOrigin,
  },
  route: { flexGrow: 0, maxHeight: 190 },
  steps: { padding: 12, gap: 6 },
});
