// The map provider: its style and letters under /map-tiles, directions, addresses and searches under /map.
import { existsSync, readFileSync } from 'node:fs';
import { z } from 'zod';
import type { Resource } from './base/routes.ts';
import { addressNear } from './map/addresses.ts';
import { directions } from './map/directions.ts';
import { placeById, searchPlaces } from './map/search.ts';
import { buildingData, mapStyle } from './map/style.ts';

/**
 * The handlers do not read the key, but each strict query has to name it, because a strict object
 * refuses parameters that it does not list.
 */
const api_key = z.string().min(1);
/**
 * Reads latitude and longitude from one parameter: "10.77,106.7" becomes { lat: 10.77, lng: 106.7
 * }. The pattern runs first, so `split` finds exactly two parts and `Number` never gets text that
 * is not a number. Spaces and exponents are refused.
 */
const point = z
  .string()
  .regex(/^-?\d+(\.\d+)?,-?\d+(\.\d+)?$/)
  .transform((text) => {
    const [lat, lng] = text.split(',').map(Number);
    return { lat, lng };
  });
const way = { api_key, origin: point, destination: point };

/**
 * In seconds: a changed style, house or letter may take five minutes to show up in a client that
 * has loaded the old one.
 */
const CACHING = 'public, max-age=300';

export const mapProvider: Resource = {
  routes({ anyone }) {
    anyone.get('/map/v2/direction', { query: z.strictObject({ ...way, vehicle: z.literal('bike') }) }, ({ query }) =>
      directions(query.origin, query.destination, 'bike'),
    );
    anyone.get('/map/Direction', { query: z.strictObject({ ...way, vehicle: z.literal('car') }) }, ({ query }) =>
      directions(query.origin, query.destination, 'car'),
    );

    anyone.get('/map/Geocode', { query: z.strictObject({ api_key, latlng: point }) }, ({ query }) => {
      const address = addressNear(query.latlng);
      return address
        ? { status: 'OK', results: [{ formatted_address: address }] }
        : { status: 'ZERO_RESULTS', results: [] };
    });

    // Query values arrive as text, so the numbers are coerced before they are checked. Only
    // `input`, `location` and `limit` reach the search, but a request that lacks one of the others
    // is refused.
    const search = z.strictObject({
      api_key,
      input: z.string().min(2),
      location: point,
      limit: z.coerce.number().int().positive(),
      radius: z.coerce.number().positive(),
      more_compound: z.literal('true'),
      sessiontoken: z.string().min(1),
    });
    anyone.get('/map/Place/AutoComplete', { query: search }, ({ query }) => {
      const found = searchPlaces(query.input, query.location, query.limit);
      // `place_id` is what the client sends back to the detail route, where `placeById` resolves
      // it without any memory of this search.
      const predictions = found.map(({ id, address }) => ({ description: address, place_id: id }));
      return { status: found.length > 0 ? 'OK' : 'ZERO_RESULTS', predictions };
    });

    const detail = z.strictObject({ api_key, place_id: z.string().min(1), sessiontoken: z.string().min(1).optional() });
    anyone.get('/map/Place/Detail', { query: detail }, ({ query }) => {
      const place = placeById(query.place_id);
      if (!place) return { status: 'ZERO_RESULTS' };
      const { name, address, at } = place;
      return { status: 'OK', result: { name, formatted_address: address, geometry: { location: at } } };
    });

    anyone.get('/map-tiles/assets/goong_map_web.json', { query: z.strictObject({ api_key }) }, ({ request, reply }) => {
      reply.header('Cache-Control', CACHING);
      // The style is built for each request, because its glyph and building addresses must lead
      // back to the host that the client used.
      return mapStyle(`http://${request.host}/map-tiles`);
    });
    anyone.get('/map-tiles/buildings.json', {}, ({ reply }) => {
      reply.header('Cache-Control', CACHING);
      return buildingData();
    });
    anyone.get('/map-tiles/glyphs/:stack/:file', {}, ({ params, reply }) => {
      reply.type('application/x-protobuf').header('Cache-Control', CACHING);
      // A name such as "Noto Sans Regular/0-255.pbf" fits the pattern below. A name with dots or
      // further slashes in the folder part does not, so no path outside the glyph folder is read.
      // That folder is found relative to the directory in which the process was started.
      const file = `${params.stack}/${params.file}`;
      const path = `service/map/glyphs/${file}`;
      // Letters that no name here needs are answered with an empty file, because an error would stop the map.
      return /^[\w ]+\/\d+-\d+\.pbf$/.test(file) && existsSync(path) ? readFileSync(path) : '';
    });
  },
};
