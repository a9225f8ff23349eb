import { MapDim } from '@/maps/map/MapDim';
import { SearchRadar } from '@/maps/markers/SearchRadar';

/** Marks the pickup during the search for a driver. */
export const RiderSearchRadar = () => <SearchRadar />;

/** Darkens the map around the radar, and lets it brighten again. */
export const SearchingDim = ({ visible }: { visible: boolean }) => (
  <MapDim color="#000" opacity={visible ? 0.18 : 0} durationMs={180} />
);
