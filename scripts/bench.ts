// How much the apps cost beside an empty one that is built with the same tools: `npm run bench`.
// Only the ratios tell something: a machine has good and bad days, and both pages share them.
import type { AddressInfo } from 'node:net';
import { chromium } from '@playwright/test';
import { LocalService } from '../e2e/localService.ts';
import { appPages, appSettings } from '../service/base/appPages.ts';
import { openFirstScreen } from './bench/firstScreen.ts';
import { phoneCodeSize } from './bench/phoneCode.ts';
import { openLiveRide } from './bench/positionEvents.ts';
import { ensureChromium } from './chromium.ts';
import { exportWeb } from './exportWeb.ts';

const EMPTY_APP = 'scripts/bench/EmptyApp.tsx';
const ROUNDS = 11;

/** One line of the table: what the empty app costs, and what ours does. */
interface Measure {
  name: string;
  unit: 'ms' | 'kB';
  /** The most that our app should cost, as a multiple of the empty one. */
  aim: number;
  empty(): Promise<number>;
  app(): Promise<number>;
}

console.log('Building …');
exportWeb('dist/web');
exportWeb('dist/bench/web', EMPTY_APP);
exportWeb('dist/bench/live', 'scripts/bench/LiveRide.tsx');
const emptyCode = phoneCodeSize('rider', EMPTY_APP);

const service = await LocalService.start(Number(process.env.PORT ?? 4000));
const emptyPages = appPages({}, 'dist/bench/web').listen(0, '127.0.0.1');
const livePages = appPages(appSettings('rider', service.port), 'dist/bench/live').listen(0, '127.0.0.1');
const browser = await chromium.launch({ executablePath: ensureChromium() });

const { token, profile } = await service.signIn('rider', '0901234567');
const session = { auth_token: token, auth_profile: JSON.stringify(profile) };

const openEmpty = () => openFirstScreen(browser, `http://localhost:${(emptyPages.address() as AddressInfo).port}`);
const openSignedOut = () => openFirstScreen(browser, service.riderApp);
const openHome = () => openFirstScreen(browser, service.riderApp, session);

const firstScreen = (name: string, aim: number, open: typeof openEmpty): Measure[] => [
  { name, unit: 'ms', aim, empty: async () => (await openEmpty()).ms, app: async () => (await open()).ms },
  { name, unit: 'kB', aim: 3, empty: async () => (await openEmpty()).kB, app: async () => (await open()).kB },
];
const phoneCode = (variant: 'rider' | 'driver'): Measure => ({
  name: `phone code, ${variant}`,
  unit: 'kB',
  aim: 4,
  empty: async () => emptyCode,
  app: async () => phoneCodeSize(variant),
});

const liveAddress = `http://localhost:${(livePages.address() as AddressInfo).port}`;
const barePage = await openLiveRide(browser, service, { address: liveAddress, token, bare: true });
const liveRide = await openLiveRide(browser, service, { address: liveAddress, token });

const measures: Measure[] = [
  ...firstScreen('first screen, signed out', 2, openSignedOut),
  ...firstScreen('first screen, home', 2.5, openHome),
  phoneCode('rider'),
  phoneCode('driver'),
  // Beside a page that only writes the same text; and the memory of the live ride beside its own before.
  { name: '1,000 driver positions', unit: 'ms', aim: 2, empty: barePage.workMs, app: liveRide.workMs },
  {
    name: '100,000 driver positions',
    unit: 'kB',
    aim: 1.1,
    empty: liveRide.memoryKb,
    app: () => liveRide.receive(100_000).then(liveRide.memoryKb),
  },
];

try {
  printLine('', 'empty app', 'our app', 'ratio', 'aim');
  for (const measure of measures) {
    const { empty, app } = await compare(measure);
    const cost = (value: number) => `${Math.round(value)} ${measure.unit}`;
    printLine(measure.name, cost(empty), cost(app), (app / empty).toFixed(2), `≤ ${measure.aim.toFixed(1)}`);
  }
} finally {
  await browser.close();
  emptyPages.close();
  livePages.close();
  service.stop();
}

/** Sizes are the same each time. Times are medians of both, taken in turns after a round that only warms up. */
async function compare({ unit, empty, app }: Measure) {
  if (unit === 'kB') return { empty: await empty(), app: await app() };
  const empties: number[] = [];
  const apps: number[] = [];
  for (let round = 0; round <= ROUNDS; round += 1) {
    empties.push(await empty());
    apps.push(await app());
  }
  return { empty: median(empties.slice(1)), app: median(apps.slice(1)) };
}

function median(values: number[]) {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)];
}

function printLine(name: string, ...cells: string[]) {
  console.log(name.padEnd(26) + cells.map((cell) => cell.padStart(11)).join(''));
}
