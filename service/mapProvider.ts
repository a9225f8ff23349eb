// The map provider: its style and letters under /map-tiles, its searches and directions under /map.
import { existsSync, readFileSync } from 'node:fs';
import { z } from 'zod';
import type { Resource } from './base/routes.ts';
import { buildingData, mapStyle } from './map/style.ts';

const key = { api_key: z.string().min(1) };
const CACHING = 'public, max-age=3600';

export const mapProvider: Resource = {
  routes({ anyone }) {
    anyone.get('/map-tiles/assets/goong_map_web.json', { query: z.strictObject(key) }, ({ request, reply }) => {
      reply.header('Cache-Control', CACHING);
      return mapStyle(`http://${request.host}/map-tiles`);
    });
    anyone.get('/map-tiles/buildings.json', {}, ({ reply }) => {
      reply.header('Cache-Control', CACHING);
      return buildingData();
    });
    anyone.get('/map-tiles/glyphs/:stack/:file', {}, ({ params, reply }) => {
      reply.type('application/x-protobuf').header('Cache-Control', CACHING);
      const path = `service/map/glyphs/${params.stack}/${params.file}`;
      // Letters that no text here needs: an empty file keeps the map drawing.
      return /^[\w ]+\/\d+-\d+\.pbf$/.test(`${params.stack}/${params.file}`) && existsSync(path)
        ? readFileSync(path)
        : '';
    });
  },
};
