// Builds both apps for the browser. Warm, it takes about three seconds, so it always runs.
import { exportWeb } from './exportWeb.ts';

console.log('Building the apps for the browser …');
const seconds = exportWeb('dist/web');
console.log(`Built in ${seconds.toFixed(1)} s.`);
