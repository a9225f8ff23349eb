// Builds both apps for the browser. If little has changed, this takes about three seconds.
import { exportWeb } from './exportWeb.ts';

console.log('Building the apps for the browser …');
const seconds = exportWeb('dist/web');
console.log(`Built in ${seconds.toFixed(1)} s.`);
