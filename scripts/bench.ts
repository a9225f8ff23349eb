// How much the apps cost, beside pages that are built with the same tools and do next to nothing: `npm run bench`.
// Only the ratios tell something: a machine has good and bad days, and both pages share them.
import type { Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { chromium } from '@playwright/test';
import { LocalService } from '../e2e/localService.ts';
import { appPages, appSettings } from '../service/base/appPages.ts';
import { openFirstScreen } from './bench/firstScreen.ts';
import { openLiveRide } from './bench/liveRidePage.ts';
import { phoneCodeSize } from './bench/phoneCode.ts';
import { ensureChromium } from './chromium.ts';
import { exportWeb } from './exportWeb.ts';

const EMPTY_APP = 'scripts/bench/EmptyApp.tsx';
const ROUNDS = 11;

/** One line of the table: what a page costs that does the least, and what ours does. */
interface Measure {
  name: string;
  unit: 'ms' | 'kB' | 'commits';
  /** The most that ours should cost, as a multiple of the other; missing where nothing can be done about it. */
  aim?: number;
  least(): Promise<number>;
  ours(): Promise<number>;
}

console.log('Building …');
exportWeb('dist/web');
exportWeb('dist/bench/empty', EMPTY_APP);
exportWeb('dist/bench/tab', 'scripts/bench/EmptyTab.tsx');
exportWeb('dist/bench/live', 'scripts/bench/LiveRide.tsx');
const emptyCode = phoneCodeSize('rider', EMPTY_APP);

const service = await LocalService.start(Number(process.env.PORT ?? 4000));
const [emptyPages, tabPages, livePages] = ['empty', 'tab', 'live'].map((page) =>
  appPages(appSettings('rider', service.port), `dist/bench/${page}`).listen(0, '127.0.0.1'),
);
const addressOf = (pages: Server) => `http://localhost:${(pages.address() as AddressInfo).port}`;
const browser = await chromium.launch({ executablePath: ensureChromium() });
const rideBrowser = await chromium.launch({
  executablePath: ensureChromium(),
  args: [
    '--use-gl=swiftshader', // for the map
    '--enable-unsafe-swiftshader',
    '--js-flags=--no-opt --no-maglev --no-sparkplug --no-flush-bytecode', // compiled code would pass for the rides' memory
  ],
});

const { token, profile } = await service.signIn('rider', '0901234567');
const session = { auth_token: token, auth_profile: JSON.stringify(profile) };

const empty = () => openFirstScreen(browser, addressOf(emptyPages));
const emptyTab = () => openFirstScreen(browser, addressOf(tabPages));
const signedOut = () => openFirstScreen(browser, service.riderApp);
const home = () => openFirstScreen(browser, service.riderApp, session);

type Opening = typeof empty;
const time = (name: string, aim: number | undefined, least: Opening, ours: Opening): Measure => ({
  name,
  unit: 'ms',
  aim,
  least: async () => (await least()).ms,
  ours: async () => (await ours()).ms,
});
const bytes = (name: string, ours: Opening): Measure => ({
  name,
  unit: 'kB',
  aim: 3,
  least: async () => (await empty()).kB,
  ours: async () => (await ours()).kB,
});
const phoneCode = (variant: 'rider' | 'driver'): Measure => ({
  name: `phone code, ${variant}`,
  unit: 'kB',
  aim: 4,
  least: async () => emptyCode,
  ours: async () => phoneCodeSize(variant),
});

const starts: Measure[] = [
  time('libraries, one empty tab', undefined, empty, emptyTab),
  // Beside that tab.
  time('first screen, signed out', 1.25, emptyTab, signedOut),
  time('first screen, home', 1.35, emptyTab, home),
  // Beside the empty app.
  bytes('first screen, signed out', signedOut),
  bytes('first screen, home', home),
  phoneCode('rider'),
  phoneCode('driver'),
];

/** The rider's home opens their ride by itself: these come last. */
const rides = async (): Promise<Measure[]> => {
  const barePage = await openLiveRide(rideBrowser, service, { address: addressOf(livePages), token, bare: true });
  const liveRide = await openLiveRide(rideBrowser, service, { address: addressOf(livePages), token });
  return [
    // Beside a map whose marker hears of the positions itself.
    { name: '1,000 driver positions', unit: 'ms', aim: 2, least: barePage.workMs, ours: liveRide.workMs },
    { name: 'a driver position', unit: 'commits', aim: 1, least: async () => 1, ours: liveRide.commitsPerPosition },
    // Beside itself, a hundred rides earlier: during the first fifty the browser's own caches grow.
    {
      name: 'memory after 150 rides',
      unit: 'kB',
      aim: 1.05,
      least: () => liveRide.takeRides(50).then(liveRide.memoryKb),
      ours: () => liveRide.takeRides(100).then(liveRide.memoryKb),
    },
  ];
};

try {
  printLine('', 'the least', 'ours', 'ratio', 'aim');
  for (const measure of starts) await take(measure);
  for (const measure of await rides()) await take(measure);
} finally {
  await Promise.all([browser.close(), rideBrowser.close()]);
  for (const pages of [emptyPages, tabPages, livePages]) pages.close();
  service.stop();
}

async function take(measure: Measure) {
  const { least, ours } = await compare(measure);
  const cost = (value: number) => `${Number(value.toFixed(measure.unit === 'commits' ? 1 : 0))} ${measure.unit}`;
  const aim = measure.aim ? `≤ ${measure.aim}` : '';
  printLine(measure.name, cost(least), cost(ours), (ours / least).toFixed(2), aim);
}

/** Only times differ from one look to the next: medians of both, taken in turns after a round that only warms up. */
async function compare({ unit, least, ours }: Measure) {
  if (unit !== 'ms') return { least: await least(), ours: await ours() };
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

function printLine(name: string, ...cells: string[]) {
  console.log(name.padEnd(26) + cells.map((cell) => cell.padStart(11)).join(''));
}
