/** A line needs two points; with fewer there is nothing to draw. */
export function lineData(points: [longitude: number, latitude: number][]): GeoJSON.FeatureCollection {
  const line: GeoJSON.Feature = {
    type: 'Feature',
    properties: {},
    geometry: { type: 'LineString', coordinates: points },
  };
  return { type: 'FeatureCollection', features: points.length >= 2 ? [line] : [] };
}
