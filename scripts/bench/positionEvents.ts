// What the driver's position costs on a live ride.
import type { Browser } from '@playwright/test';
import type { LocalService } from '../../e2e/localService.ts';

const RIDER = '0901234567';
const EVENTS = 60;
const FRAME_MS = 17;

interface PageToOpen {
  address: string;
  token: string;
  bare?: boolean;
}

export async function openLiveRide(browser: Browser, service: LocalService, { address, token, bare }: PageToOpen) {
  const page = await browser.newPage();
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Performance.enable');
  await page.goto(`${address}/?token=${token}${bare ? '&bare' : ''}`);
  const place = page.locator('#place');

  async function sendPosition(lat: number) {
    const position = { rideId: 'live', lat, lng: 106.7, observedAt: new Date().toISOString() };
    await service.emit('rider', RIDER, 'ride:driverLocation', position);
  }
  while ((await place.textContent()) === 'Đang chờ') await sendPosition(10.7); // until the socket is connected

  const metric = async (wanted: string) => {
    const { metrics } = await devtools.send('Performance.getMetrics');
    return metrics.find(({ name }) => name === wanted)?.value ?? Number.NaN;
  };

  return {
    /** How long the page works for 1,000 positions, each with a frame of its own. */
    async workMs() {
      const before = await metric('TaskDuration');
      for (let event = 1; event <= EVENTS; event++) {
        await sendPosition(10.7 + event / 1_000);
        await new Promise((resolve) => setTimeout(resolve, FRAME_MS));
      }
      return ((await metric('TaskDuration')) - before) * (1_000_000 / EVENTS);
    },

    /** Positions as fast as the page takes them. */
    async receive(count: number) {
      await page.evaluate(`receivePositions(${count})`);
    },

    async memoryKb() {
      await devtools.send('HeapProfiler.collectGarbage');
      return (await metric('JSHeapUsedSize')) / 1_000;
    },
  };
}
