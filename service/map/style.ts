// How the map looks. Its colours are pale, so that the route and the pins stand out.
import type { LatLng } from '../../src/core/geo/geoMath.ts';
import { drawHouses } from './buildings.ts';
import { airport, districts, parks, waterways } from './ground.ts';
import { knownPlaces } from './places.ts';
import { type StreetClass, streets } from './streets.ts';

/**
 * Labels that lie on a coloured surface take that surface's colour as their halo, for example
 * `waterName` on `water` and `houseNumber` on `building`. If you change a fill here, its label's
 * halo follows. Main and local streets share `street` and `streetEdge`; only the trunk class has a
 * pair of its own.
 */
const COLOURS = {
  land: '#F3F1EC',
  water: '#B5D6E8',
  waterName: '#5B8DA8',
  park: '#D3E7CB',
  parkName: '#4E7F4B',
  airport: '#E4E5EA',
  runway: '#F7F7F9',
  building: '#E8E4DB',
  buildingEdge: '#DAD5CA',
  street: '#FFFFFF',
  trunk: '#FFEFC2',
  streetEdge: '#DBD6CB',
  trunkEdge: '#E8CF95',
  streetName: '#5A5F66',
  district: '#8A8578',
  houseNumber: '#98917F',
};

/**
 * The keys must equal the `kind` of the places, because `placeColour` compares them with that
 * property. A kind without an entry here is still drawn, in the colour of the street names.
 * `transport` also colours the airport's name.
 */
const PLACE_COLOURS = {
  sight: '#8A5FA8',
  shop: '#C2703D',
  health: '#C94C4C',
  school: '#7A7F45',
  transport: '#2F7FB5',
  park: '#4E8F4B',
};

/**
 * A font's name becomes the `{fontstack}` part of the glyph address, and so the folder that the
 * glyph route reads from. Two names in one list would be joined with a comma, which that route's
 * pattern does not accept, so each list holds one font.
 */
const REGULAR = ['Noto Sans Regular'];
const BOLD = ['Noto Sans Bold'];

/** Widths in pixels at each zoom. */
const STREET_WIDTHS: Record<StreetClass, [zoom: number, width: number][]> = {
  trunk: [
    [10, 1],
    [12, 2.2],
    [14, 5.5],
    [16, 13],
    [18, 44],
  ],
  main: [
    [11.5, 0.4],
    [13, 1.6],
    [14, 3.4],
    [16, 10],
    [18, 34],
  ],
  local: [
    [13.4, 0.4],
    [14, 1.2],
    [16, 6.5],
    [18, 22],
  ],
};
/**
 * The style goes through this list once for all edges and then again for all fills. At a crossing
 * the fill of one street therefore covers the edge of the other, and the two run into each other
 * without a line between them.
 */
const STREET_CLASSES = ['local', 'main', 'trunk'] as const; // in drawing order: later ones lie on top

/** Zoom from which a class shows its names. */
const NAMES_FROM: Record<StreetClass, number> = { trunk: 12.7, main: 14, local: 15.4 };

/**
 * Flattens the stops into the form zoom, value, zoom, value, which must rise by zoom. `add` raises
 * the values, not the zooms: a trunk street at zoom 14 is 5.5 wide, its edge 5.5 + 1.6 = 7.1, so
 * 0.8 pixels show on either side. Between stops the growth is exponential: at zoom 13 the trunk is
 * about 3.5 wide, not the 3.85 of a straight line. Outside the stops the nearest value holds.
 */
const byZoom = (stops: [zoom: number, value: number][], add = 0) => [
  'interpolate',
  ['exponential', 1.6],
  ['zoom'],
  ...stops.flatMap(([zoom, value]) => [zoom, value + add]),
];

/** A width in metres on the ground, at any zoom. */
const groundWidth = (metres: unknown) => [
  'interpolate',
  ['exponential', 2],
  ['zoom'],
  10,
  ['*', metres, 0.01332],
  20,
  ['*', metres, 13.64],
];

/**
 * Compares with the `class` property that `mapStyle` gives to the features of the `streets`
 * source. The edge, fill and name layers of a class all use this filter, so they cover the same
 * streets.
 */
const isClass = (streetClass: StreetClass) => ['==', ['get', 'class'], streetClass];
/**
 * `colour` may also be an expression that is worked out for each feature. The layer `place-names`
 * passes the result of `placeColour` in this way, with a cast because the parameter is typed as a
 * string.
 */
const text = (colour: string, halo: string) => ({
  'text-color': colour,
  'text-halo-color': halo,
  'text-halo-width': 1.4,
});

/** The style document of the map provider. `origin` is the address of this service. */
export const mapStyle = (origin: string) => ({
  version: 8,
  name: 'Zuvo',
  glyphs: `${origin}/glyphs/{fontstack}/{range}.pbf`,
  sources: {
    ground: source([
      ...parks.map(({ name, ring }) => area(ring, { kind: 'park', name })),
      area(airport.ring, { kind: 'airport', name: airport.name }),
      ...airport.runways.map((line) => path(line, { kind: 'runway' })),
      ...waterways.map(({ name, widthM, line }) => path(line, { kind: 'water', name, widthM })),
    ]),
    streets: source(streets.map((street) => path(street.line, { class: street.class, name: street.name }))),
    names: source([
      ...districts.map(({ name, at }) => spot(at, { kind: 'district', name })),
      ...knownPlaces.map(({ name, kind, at }) => spot(at, { kind, name })),
    ]),
    buildings: { type: 'geojson', data: `${origin}/buildings.json` },
  },
  layers: [
    { id: 'land', type: 'background', paint: { 'background-color': COLOURS.land } },
    groundFill('airport', COLOURS.airport),
    groundFill('park', COLOURS.park),
    groundLine('runway', { 'line-color': COLOURS.runway, 'line-width': groundWidth(60) }),
    groundLine('water', { 'line-color': COLOURS.water, 'line-width': groundWidth(['get', 'widthM']) }),
    {
      id: 'buildings',
      type: 'fill',
      source: 'buildings',
      minzoom: 15,
      paint: {
        'fill-color': COLOURS.building,
        'fill-outline-color': COLOURS.buildingEdge,
        'fill-opacity': byZoom([
          [15, 0],
          [15.6, 1],
        ]),
      },
    },
    ...STREET_CLASSES.map((streetClass) => ({
      ...streetLine('edge', streetClass),
      paint: {
        'line-color': streetClass === 'trunk' ? COLOURS.trunkEdge : COLOURS.streetEdge,
        'line-width': byZoom(STREET_WIDTHS[streetClass], 1.6),
      },
    })),
    ...STREET_CLASSES.map((streetClass) => ({
      ...streetLine('street', streetClass),
      paint: {
        'line-color': streetClass === 'trunk' ? COLOURS.trunk : COLOURS.street,
        'line-width': byZoom(STREET_WIDTHS[streetClass]),
      },
    })),
    {
      id: 'house-numbers',
      type: 'symbol',
      source: 'buildings',
      minzoom: 17.2,
      layout: { 'text-field': ['get', 'number'], 'text-font': REGULAR, 'text-size': 10 },
      paint: text(COLOURS.houseNumber, COLOURS.building),
    },
    {
      id: 'water-names',
      type: 'symbol',
      source: 'ground',
      filter: ['==', ['get', 'kind'], 'water'],
      layout: {
        'symbol-placement': 'line',
        'symbol-spacing': 500,
        'text-field': [
          'step',
          ['zoom'],
          ['case', ['>', ['get', 'widthM'], 200], ['get', 'name'], ''],
          13,
          ['get', 'name'],
        ],
        'text-font': REGULAR,
        'text-size': 12,
        'text-letter-spacing': 0.08,
      },
      paint: text(COLOURS.waterName, COLOURS.water),
    },
    ...STREET_CLASSES.toReversed().map((streetClass) => ({
      id: `names-${streetClass}`,
      type: 'symbol',
      source: 'streets',
      minzoom: NAMES_FROM[streetClass],
      filter: isClass(streetClass),
      layout: {
        'symbol-placement': 'line',
        'symbol-spacing': 320,
        'text-field': ['get', 'name'],
        'text-font': REGULAR,
        'text-size': byZoom([
          [13, 10.5],
          [16, 12.5],
          [18, 15],
        ]),
        'text-padding': 6,
      },
      paint: text(COLOURS.streetName, '#FFFFFF'),
    })),
    {
      id: 'places',
      type: 'circle',
      source: 'names',
      minzoom: 14.5,
      filter: ['!=', ['get', 'kind'], 'district'],
      paint: {
        'circle-radius': byZoom([
          [14.5, 2.5],
          [17, 5],
        ]),
        'circle-color': placeColour(),
        'circle-stroke-color': '#FFFFFF',
        'circle-stroke-width': 1.2,
      },
    },
    {
      id: 'place-names',
      type: 'symbol',
      source: 'names',
      minzoom: 14.5,
      filter: ['!=', ['get', 'kind'], 'district'],
      layout: {
        'text-field': ['get', 'name'],
        'text-font': REGULAR,
        'text-size': byZoom([
          [14.5, 10.5],
          [17, 12.5],
        ]),
        'text-anchor': 'top',
        'text-offset': [0, 0.55],
        'text-max-width': 8,
        'text-padding': 8,
      },
      paint: text(placeColour() as never, '#FFFFFF'),
    },
    {
      id: 'airport-name',
      type: 'symbol',
      source: 'ground',
      maxzoom: 14.5,
      filter: ['==', ['get', 'kind'], 'airport'],
      layout: { 'text-field': ['get', 'name'], 'text-font': BOLD, 'text-size': 11.5, 'text-max-width': 7 },
      paint: text(PLACE_COLOURS.transport, COLOURS.airport),
    },
    {
      id: 'districts',
      type: 'symbol',
      source: 'names',
      minzoom: 10.5,
      maxzoom: 14.2,
      filter: ['==', ['get', 'kind'], 'district'],
      layout: {
        'text-field': ['upcase', ['get', 'name']],
        'text-font': BOLD,
        'text-size': byZoom([
          [10.5, 10],
          [14, 14],
        ]),
        'text-letter-spacing': 0.1,
      },
      paint: text(COLOURS.district, COLOURS.land),
    },
  ],
});

/**
 * Stays undefined until the first call of `buildingData` and is then kept as long as the process
 * runs. All callers get the same object, so none of them may change it.
 */
let buildings: object | undefined;

/** The houses of the centre. They are made at the first request. */
export function buildingData(): object {
  // `drawHouses` runs only while nothing is stored. The property `number` is what the layer
  // `house-numbers` reads as its text, so the two names must stay equal.
  buildings ??= featureCollection(drawHouses().map(({ number, corners }) => area(corners, { number })));
  return buildings;
}

/**
 * Builds a `match` expression: the input, then pairs of label and result, then the fallback.
 * `flat` turns the entries into 'sight', '#8A5FA8', 'shop', '#C2703D' and so on. The fallback has
 * to stand last and without a label, otherwise the map rejects the expression.
 */
function placeColour() {
  return ['match', ['get', 'kind'], ...Object.entries(PLACE_COLOURS).flat(), COLOURS.streetName];
}

/**
 * The `ground` source mixes parks, the airport, runways and water, so the filter picks out one
 * kind. The kind is also the layer's id, and ids must be unique in a style: a second layer for the
 * same kind needs another id.
 */
function groundFill(kind: string, colour: string) {
  return {
    id: kind,
    type: 'fill',
    source: 'ground',
    filter: ['==', ['get', 'kind'], kind],
    paint: { 'fill-color': colour },
  };
}

/**
 * Works like `groundFill`, but takes the whole paint, because the runways have one fixed width in
 * metres while each waterway brings its own `widthM`.
 */
function groundLine(kind: string, paint: object) {
  // A round cap reaches half the line's width beyond its end. A runway 60 m wide would look 30 m
  // longer at both ends, so it is cut off straight. Waterways keep round ends, which fill the
  // notch where two lines meet at an angle.
  const layout = { 'line-join': 'round', 'line-cap': kind === 'runway' ? 'butt' : 'round' };
  return { id: kind, type: 'line', source: 'ground', filter: ['==', ['get', 'kind'], kind], layout, paint };
}

/**
 * Holds what the edge and the fill of a class have in common; the caller adds the paint. The layer
 * starts at the first zoom in `STREET_WIDTHS`, 13.4 for local streets. Without that limit the
 * first width would also hold at all lower zooms, and the small streets would cover the city as
 * thin lines.
 */
function streetLine(part: string, streetClass: StreetClass) {
  return {
    id: `${part}-${streetClass}`,
    type: 'line',
    source: 'streets',
    minzoom: STREET_WIDTHS[streetClass][0][0],
    filter: isClass(streetClass),
    layout: { 'line-cap': 'round', 'line-join': 'round' },
  };
}

/**
 * This and the helpers below are constants, so they exist only once the module has run to its end.
 * That is enough for `mapStyle` and `buildingData`, which use them when called, but a constant
 * further up could not call them while the module loads.
 */
const featureCollection = (features: object[]) => ({ type: 'FeatureCollection', features });
/**
 * Puts the features into the style document itself. The houses are the exception: the style gives
 * only their address, and the map loads them separately.
 */
const source = (features: object[]) => ({ type: 'geojson', data: featureCollection(features) });

/**
 * GeoJSON wants the longitude first, the reverse of the usual way of writing a position. Five
 * decimals are about one metre and keep the documents small: lat 10.776889, lng 106.700806 becomes
 * [106.70081, 10.77689]. `toFixed` returns text, so `Number` turns it back.
 */
const coordinates = ({ lat, lng }: LatLng) => [lng, lat].map((degrees) => Number(degrees.toFixed(5)));

/**
 * The filters and the `get` expressions of the layers can read only what is put into `properties`.
 */
const feature = (geometry: object, properties: object) => ({ type: 'Feature', properties, geometry });
const spot = (at: LatLng, properties: object) => feature({ type: 'Point', coordinates: coordinates(at) }, properties);
const path = (line: LatLng[], properties: object) =>
  feature({ type: 'LineString', coordinates: line.map(coordinates) }, properties);
/**
 * A GeoJSON ring must end where it began, so the first corner is added again: four corners become
 * five positions. The outer list would also take holes, but here it has just the one ring. The
 * ring must not be empty, because `coordinates` fails without a point.
 */
const area = (ring: LatLng[], properties: object) =>
  feature({ type: 'Polygon', coordinates: [[...ring, ring[0]].map(coordinates)] }, properties);
