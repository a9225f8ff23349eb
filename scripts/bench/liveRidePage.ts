// Measures what a live ride costs the rider's phone: the work for the driver's positions, and the memory of many rides.
import type { Browser } from '@playwright/test';
import type { LocalService } from '../../e2e/localService.ts';
import type { BenchControls } from './LiveRide.tsx';

declare global {
  interface Window {
    bench: BenchControls;
    /** How often React has changed the page. */
    commits: number;
  }
}

const RIDER = '0901234567';
const EVENTS = 60;
const FRAME_MS = 17;
const GLIDE_MS = 1_200; // from one position to the next, and a little more
const START = { lat: 10.7725, lng: 106.698 };

interface PageToOpen {
  address: string;
  token: string;
  bare?: boolean;
}

export async function openLiveRide(browser: Browser, service: LocalService, { address, token, bare }: PageToOpen) {
  const page = await browser.newPage({ viewport: { width: 412, height: 915 } });
  await page.addInitScript(countCommits);
  const devtools = await page.context().newCDPSession(page);
  // Counts the page's own work only, not the time in which a busy machine lets it wait.
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
  await page.goto(`${address}/?token=${token}${bare ? '&bare' : ''}`);

  const metric = async (wanted: string) => {
    const { metrics } = await devtools.send('Performance.getMetrics');
    return metrics.find(({ name }) => name === wanted)?.value ?? Number.NaN;
  };

  const vehicle = page.locator('[style*="markers/driver"]');
  let rideId = '';
  let sent = 0;
  async function sendPosition() {
    sent += 1;
    const lat = START.lat + (sent % 50) / 10_000; // 11 m further north
    await service.emit('rider', RIDER, 'ride:driverLocation', { rideId, ...START, lat });
  }
  async function book() {
    rideId = await page.evaluate(() => window.bench.book());
    await service.play('rides', rideId, { as: 'driver', step: 'accept' });
  }
  /** Sends a position and waits until the map shows the driver there. */
  async function showDriver() {
    await sendPosition();
    await vehicle.waitFor({ state: 'attached' });
    await page.waitForTimeout(GLIDE_MS);
  }

  await page.evaluate(() => window.bench.connect());
  if (!bare) await book();
  await showDriver();

  return {
    /** How long the page works for 1,000 positions, each in a frame of its own. */
    async workMs() {
      const before = await metric('TaskDuration');
      for (let event = 0; event < EVENTS; event += 1) {
        await sendPosition();
        await page.waitForTimeout(FRAME_MS);
      }
      return ((await metric('TaskDuration')) - before) * (1_000_000 / EVENTS);
    },

    /** How often React changes the page for one position, including the movement of the marker. */
    async commitsPerPosition() {
      const positions = 5;
      const before = await page.evaluate(() => window.commits);
      for (let event = 0; event < positions; event += 1) {
        await sendPosition();
        await page.waitForTimeout(GLIDE_MS);
      }
      return ((await page.evaluate(() => window.commits)) - before) / positions;
    },

    /** Books rides one after the other, shows each driver on the map, and cancels the ride. */
    async takeRides(count: number) {
      for (let ride = 0; ride < count; ride += 1) {
        await page.evaluate(() => window.bench.cancel());
        await book();
        await sendPosition();
        await vehicle.waitFor({ state: 'attached' });
      }
    },

    async memoryKb() {
      await devtools.send('HeapProfiler.collectGarbage');
      return (await metric('JSHeapUsedSize')) / 1_000;
    },
  };
}

/** Runs in the page before its code. Poses as React's developer tools, which React tells of every change. */
function countCommits() {
  window.commits = 0;
  const onCommitFiberRoot = () => {
    window.commits += 1;
  };
  const ignore = () => {};
  const tools = { supportsFiber: true, inject: () => 1, onCommitFiberRoot, onCommitFiberUnmount: ignore };
  Object.assign(window, { __REACT_DEVTOOLS_GLOBAL_HOOK__: { ...tools, onPostCommitFiberRoot: ignore } });
}
