import { copyFileSync, mkdirSync } from 'node:fs';

/** The browser's map loads its worker from this file, which must have the same version as the installed package. */
export function copyMapWorker() {
  mkdirSync('public', { recursive: true });
  copyFileSync('node_modules/maplibre-gl/dist/maplibre-gl-worker.mjs', 'public/maplibre-gl-worker.mjs');
}
