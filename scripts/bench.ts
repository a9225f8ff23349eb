// Compares what the apps cost a phone with minimal pages that are built with the same tools: `npm run bench`.
// Only the ratios matter, because the speed of a machine varies and affects both pages alike.
import type { AddressInfo } from 'node:net';
import { chromium } from '@playwright/test';
import { LocalService } from '../e2e/localService.ts';
import { appPages, appSettings } from '../service/base/appPages.ts';
import { openLiveRide } from './bench/liveRidePage.ts';
import { phoneCodeSize } from './bench/phoneCode.ts';
import { ensureChromium } from './chromium.ts';
import { exportWeb } from './exportWeb.ts';

const ROUNDS = 11;

console.log('Building …');
exportWeb('dist/bench/live', 'scripts/bench/LiveRide.tsx');
const emptyCode = phoneCodeSize('rider', 'scripts/bench/EmptyApp.tsx');

const service = await LocalService.start(Number(process.env.PORT ?? 4000));
const pages = appPages(appSettings('rider', service.port), 'dist/bench/live').listen(0, '127.0.0.1');
const browser = await chromium.launch({
  executablePath: ensureChromium(),
  args: [
    '--use-gl=swiftshader', // for the map
    '--enable-unsafe-swiftshader',
    // Without these flags, compiled code would be counted as memory of the rides.
    '--js-flags=--no-opt --no-maglev --no-sparkplug --no-flush-bytecode',
  ],
});

try {
  const address = `http://localhost:${(pages.address() as AddressInfo).port}`;
  const { token } = await service.signIn('rider', '0901234567');
  // The marker of this page subscribes to the positions directly.
  const bareMap = await openLiveRide(browser, service, { address, token, bare: true });
  const liveRide = await openLiveRide(browser, service, { address, token });

  printLine('', 'the least', 'ours', 'ratio', 'aim');
  for (const variant of ['rider', 'driver'] as const) {
    print(`phone code, ${variant}`, 'kB', emptyCode, phoneCodeSize(variant));
  }
  const work = await inTurns(bareMap.workMs, liveRide.workMs);
  print('1,000 driver positions', 'ms', work.least, work.ours, 2);
  print('a driver position', 'commits', 1, await liveRide.commitsPerPosition(), 1);
  // Compares the page with itself a hundred rides earlier. Before that, the first fifty fill the browser's caches.
  await liveRide.takeRides(50);
  const memory = await liveRide.memoryKb();
  await liveRide.takeRides(100);
  print('memory after 150 rides', 'kB', memory, await liveRide.memoryKb(), 1.05);
} finally {
  await browser.close();
  pages.close();
  service.stop();
}

/** Measures both pages in turn. Returns the medians, without the first round, which only warms up. */
async function inTurns(least: () => Promise<number>, ours: () => Promise<number>) {
  const leasts: number[] = [];
  const all: number[] = [];
  for (let round = 0; round <= ROUNDS; round += 1) {
    leasts.push(await least());
    all.push(await ours());
  }
  return { least: median(leasts.slice(1)), ours: median(all.slice(1)) };
}

function median(values: number[]) {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)];
}

/** `aim` is the highest ratio that `ours` should have to `least`. */
function print(name: string, unit: 'ms' | 'kB' | 'commits', least: number, ours: number, aim?: number) {
  const cost = (value: number) => `${Number(value.toFixed(unit === 'commits' ? 1 : 0))} ${unit}`;
  printLine(name, cost(least), cost(ours), (ours / least).toFixed(2), aim ? `≤ ${aim}` : '');
}

function printLine(name: string, ...cells: string[]) {
  console.log(name.padEnd(26) + cells.map((cell) => cell.padStart(11)).join(''));
}
