import { compactMapAddress } from '@/core/text/format';
import { GoongMarker } from '@/maps/markers/GoongMarker';
import { labelSideTowardTripCenter } from '@/maps/markers/markerLabels';
import type { Ride } from '@/rides/record/ride';
import { mapStops, type RelayMapStop, relayMapStops } from '@/rides/record/rideStops';

type Stop = Omit<RelayMapStop, 'number'> & { number?: number };

/** Numbered through both rides, when this one would follow another. */
export const tripStops = (ride: Ride, runningRide: Ride | null): Stop[] =>
  runningRide ? relayMapStops(runningRide, ride) : mapStops(ride);

interface Props {
  ride: Ride;
  /** The ride that this one would follow. */
  runningRide: Ride | null;
}

/** Where the driver would have to stop, with the addresses. */
export function RideMarkers({ ride, runningRide }: Props) {
  const stops = tripStops(ride, runningRide);
  const points = stops.map(({ coordinate }) => coordinate);
  return stops.map((stop) => {
    const { id, kind, coordinate, title, address, destinationNumber, number } = stop;
    return (
      <GoongMarker
        key={id}
        id={id}
        kind={kind}
        coordinate={coordinate}
        title={title}
        destinationNumber={destinationNumber ?? undefined}
        label={compactMapAddress(address)}
        labelSide={labelSideTowardTripCenter(
          coordinate,
          points,
          kind === 'pickup' || stop.intermediate ? 'right' : 'left',
        )}
        labelPeer={number === undefined ? otherEnd(stops, stop) : null}
        badge={number === undefined ? null : { number }}
      />
    );
  });
}

/** Of a trip's pickup and drop-off, whose labels must not cover each other. */
const otherEnd = (stops: Stop[], { kind, intermediate }: Stop) =>
  intermediate ? null : stops.find((stop) => !stop.intermediate && stop.kind !== kind)?.coordinate;
