// How much the apps cost beside an empty one that is built with the same tools: `npm run bench`.
// Only the ratios tell something: a machine has good and bad days, and both pages share them.
import type { AddressInfo } from 'node:net';
import { chromium } from '@playwright/test';
import { LocalService } from '../e2e/localService.ts';
import { appPages } from '../service/base/appPages.ts';
import { openFirstScreen } from './bench/firstScreen.ts';
import { phoneCodeSize } from './bench/phoneCode.ts';
import { ensureChromium } from './chromium.ts';
import { exportWeb } from './exportWeb.ts';

const EMPTY_APP = 'scripts/bench/EmptyApp.tsx';
const ROUNDS = 11;

interface Measure {
  name: string;
  unit: 'ms' | 'kB';
  /** The most that the app may cost, as a multiple of the empty one. */
  aim: number;
  /** Sizes are the same each time. */
  once?: boolean;
  empty(): number | Promise<number>;
  app(): number | Promise<number>;
}

console.log('Building …');
exportWeb('dist/web');
exportWeb('dist/bench/web', EMPTY_APP);
const emptyPages = appPages({}, 'dist/bench/web').listen(0, '127.0.0.1');
const service = await LocalService.start(Number(process.env.PORT ?? 4000));
const browser = await chromium.launch({ executablePath: ensureChromium() });

const { token, profile } = await service.signIn('rider', '0901234567');
const session = { auth_token: token, auth_profile: JSON.stringify(profile) };
const emptyAddress = `http://localhost:${(emptyPages.address() as AddressInfo).port}`;

const openEmpty = () => openFirstScreen(browser, { address: emptyAddress, text: 'Zuvo' });
const openSignedOut = () => openFirstScreen(browser, { address: service.riderApp, text: 'Tiếp tục' });
const openHome = () => openFirstScreen(browser, { address: service.riderApp, text: 'Đăng xuất', stored: session });
const ms = (open: typeof openEmpty) => async () => (await open()).ms;
const kB = (open: typeof openEmpty) => async () => (await open()).kB;
const emptyPhoneCode = phoneCodeSize('rider', EMPTY_APP);

const measures: Measure[] = [
  { name: 'first screen, signed out', unit: 'ms', aim: 2, empty: ms(openEmpty), app: ms(openSignedOut) },
  { name: 'first screen, home', unit: 'ms', aim: 2.5, empty: ms(openEmpty), app: ms(openHome) },
  { name: 'loaded until signed out', unit: 'kB', aim: 3, once: true, empty: kB(openEmpty), app: kB(openSignedOut) },
  { name: 'loaded until home', unit: 'kB', aim: 3, once: true, empty: kB(openEmpty), app: kB(openHome) },
  {
    name: 'phone code, rider',
    unit: 'kB',
    aim: 4,
    once: true,
    empty: () => emptyPhoneCode,
    app: () => phoneCodeSize('rider'),
  },
  {
    name: 'phone code, driver',
    unit: 'kB',
    aim: 4,
    once: true,
    empty: () => emptyPhoneCode,
    app: () => phoneCodeSize('driver'),
  },
];

try {
  const rows: Record<string, object> = {};
  for (const measure of measures) {
    const { empty, app } = await compare(measure);
    const show = (value: number) => `${Math.round(value)} ${measure.unit}`;
    rows[measure.name] = {
      'empty app': show(empty),
      'our app': show(app),
      ratio: (app / empty).toFixed(2),
      aim: `≤ ${measure.aim}`,
    };
  }
  console.table(rows);
} finally {
  await browser.close();
  emptyPages.close();
  service.stop();
}

/** Medians of both, taken in turns. The first round only warms up. */
async function compare({ empty, app, once }: Measure) {
  if (once) return { empty: await empty(), app: await app() };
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
