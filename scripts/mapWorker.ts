import { copyFileSync, mkdirSync } from 'node:fs';

/** The browser's map works in a file of its own, which must be of the installed version. */
export function copyMapWorker() {
  mkdirSync('public', { recursive: true });
  copyFileSync('node_modules/maplibre-gl/dist/maplibre-gl-worker.mjs', 'public/maplibre-gl-worker.mjs');
}
