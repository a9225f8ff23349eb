import type { LngLat } from '@/platform/map';

const area = (name: string, color: string, ring: LngLat[]) => ({
  source: { type: 'geojson', data: { type: 'Polygon', coordinates: [ring] } },
  layer: { id: name, type: 'fill', source: name, paint: { 'fill-color': color } },
});

const streets: LngLat[][] = [
  [
    [106.6935, 10.7716],
    [106.698, 10.7725],
    [106.7046, 10.7702],
  ],
  [
    [106.698, 10.7725],
    [106.7009, 10.7745],
    [106.7032, 10.7767],
    [106.7062, 10.7795],
  ],
  [
    [106.6961, 10.7785],
    [106.7009, 10.7745],
    [106.7049, 10.7712],
  ],
  [
    [106.699, 10.7805],
    [106.7032, 10.7767],
    [106.7064, 10.7739],
  ],
];

const park = area('park', '#cfe8cf', [
  [106.6925, 10.7695],
  [106.697, 10.7708],
  [106.6962, 10.7717],
  [106.6915, 10.7705],
  [106.6925, 10.7695],
]);
const river = area('river', '#b8d8f0', [
  [106.7062, 10.766],
  [106.7078, 10.7745],
  [106.7095, 10.784],
  [106.7125, 10.784],
  [106.7108, 10.7745],
  [106.7095, 10.766],
  [106.7062, 10.766],
]);

/** A few streets, the river and a park around Bến Thành, drawn without any provider. */
export const CITY = {
  version: 8,
  sources: {
    park: park.source,
    river: river.source,
    streets: { type: 'geojson', data: { type: 'MultiLineString', coordinates: streets } },
  },
  layers: [
    { id: 'ground', type: 'background', paint: { 'background-color': '#f2f1ed' } },
    park.layer,
    river.layer,
    { id: 'streets', type: 'line', source: 'streets', paint: { 'line-color': '#ffffff', 'line-width': 7 } },
  ],
};
