// Renders the pictures of the apps from their drawings in assets/artwork: `npm run artwork`.
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, parse, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { chromium } from '@playwright/test';
import { ensureChromium } from './chromium.ts';

interface Picture {
  drawing: string;
  width: number;
  height: number;
  background?: string;
  transform?: string;
}

const BLUE = '#0068FF';
const NAVY = '#07367E';

const vehicle = { width: 456, height: 288 };
const marker = { width: 152, height: 240 };
const logo = { width: 495, height: 300 };
const icon = { width: 1024, height: 1024 };
const launcherMark = { ...icon, transform: 'scale(0.78)' }; // smaller, because phones cut a circle out of the icon
const splash = { width: 1080, height: 1080 };
const portrait = { width: 512, height: 512 };
const cover = { width: 1200, height: 900 };
const homePicture = { width: 222, height: 222 };
const documentSample = { width: 960, height: 640 };

/** Sample photos of documents and vehicles for drivers. Each drawing of the folder makes one photo. */
const SAMPLES = 'assets/artwork/samples';
const samplePhotos = readdirSync(SAMPLES)
  .filter((file) => file.endsWith('.svg'))
  .map((file): [string, Picture] => {
    const { name } = parse(file);
    const [, width, height] = /viewBox="0 0 (\d+) (\d+)"/.exec(readFileSync(`${SAMPLES}/${file}`, 'utf8')) ?? [];
    const size = { width: Number(width) * 0.75, height: Number(height) * 0.75 };
    return [`../service/pictures/dossier/${name}.jpg`, { drawing: `samples/${name}`, ...size }];
  });

const pictures: Record<string, Picture> = {
  'brand/logo-blue.webp': { drawing: 'logo-blue', ...logo },
  'brand/logo-white.webp': { drawing: 'logo-white', ...logo },
  'brand/logo-driver-blue.webp': { drawing: 'logo-driver-blue', ...logo },
  'brand/logo-driver-white.webp': { drawing: 'logo-driver-white', ...logo },
  'brand/splash-native.png': { drawing: 'splash-rider', ...splash },
  'brand/splash-driver.png': { drawing: 'splash-driver', ...splash },
  'icons/rider.png': { drawing: 'app-icon-rider', ...icon, background: BLUE },
  'icons/driver.png': { drawing: 'app-icon-driver', ...icon, background: NAVY },
  'icons/rider-foreground.png': { drawing: 'app-icon-rider', ...launcherMark },
  'icons/driver-foreground.png': { drawing: 'app-icon-driver', ...launcherMark },
  'icons/notification.png': { drawing: 'notification', width: 96, height: 96 },
  'vehicles/booking-bike-manual.png': { drawing: 'motorbike', ...vehicle },
  'vehicles/booking-bike-scooter.png': { drawing: 'scooter', ...vehicle },
  'vehicles/booking-car-4.png': { drawing: 'car-4', ...vehicle },
  'vehicles/booking-car-6.png': { drawing: 'car-6', ...vehicle },
  'vehicles/car-pro-angled-blue-v3.png': { drawing: 'car-4', ...vehicle, transform: 'scaleX(-1)' },
  'markers/driver-bike.png': { drawing: 'marker-bike', ...marker },
  'markers/driver-bike-scooter.png': { drawing: 'marker-scooter', ...marker },
  'markers/driver-car.png': { drawing: 'marker-car', ...marker },
  'driver/simulator-selfie.png': { drawing: 'portrait-driver', width: 480, height: 480 }, // test builds send it as the selfie
  'driver-dossier/cccd-front.webp': { drawing: 'samples/cccd-front', ...documentSample },
  'driver-dossier/cccd-back.webp': { drawing: 'samples/cccd-back', ...documentSample },
  'driver-dossier/bank-account-qr.webp': { drawing: 'bank-account-qr', ...documentSample },
  'home/bike.webp': { drawing: 'home-bike', ...homePicture },
  'home/car.webp': { drawing: 'home-car', ...homePicture },
  'home/scheduled.webp': { drawing: 'home-scheduled', ...homePicture },
  'home/banner.webp': { drawing: 'home-banner', width: 1080, height: 360 },
  // Pictures of the local service: portraits of its accounts, covers of the sign-in pages, a photo for the chat.
  '../service/pictures/portrait-rider.png': { drawing: 'portrait-rider', ...portrait },
  '../service/pictures/portrait-driver.png': { drawing: 'portrait-driver', ...portrait },
  '../service/pictures/cover-rider.png': { drawing: 'cover-rider', ...cover },
  '../service/pictures/cover-driver.png': { drawing: 'cover-driver', ...cover },
  '../service/pictures/meeting-point.jpg': { drawing: 'meeting-point', ...cover },
  ...Object.fromEntries(samplePhotos),
};

const browser = await chromium.launch({
  executablePath: ensureChromium(),
  args: ['--allow-file-access-from-files'], // some drawings include others
});
const page = await browser.newPage();
await page.goto(pathToFileURL(resolve('assets/artwork/logo-blue.svg')).href); // gives the page a file origin

for (const [file, { drawing, width, height, background, transform }] of Object.entries(pictures)) {
  const path = resolve('assets', file);
  mkdirSync(dirname(path), { recursive: true });
  await page.setViewportSize({ width, height });
  await page.goto(pathToFileURL(resolve('assets/artwork', `${drawing}.svg`)).href);
  await page.evaluate(
    ([colour, change]) => {
      const { style } = document.documentElement;
      if (colour) style.background = colour;
      if (change) style.transform = change;
    },
    [background, transform] as const,
  );
  if (path.endsWith('.webp')) writeFileSync(path, await webp(await page.screenshot({ omitBackground: true })));
  else await page.screenshot({ path, omitBackground: !path.endsWith('.jpg') });
  console.log(file);
}
await browser.close();

/** Converts a picture to the much smaller WebP, because the first screens wait for it. Screenshots cannot be WebP. */
async function webp(png: Buffer): Promise<Buffer> {
  const encoded = await page.evaluate(async (data) => {
    const picture = new Image();
    picture.src = `data:image/png;base64,${data}`;
    await picture.decode();
    const canvas = document.createElementNS('http://www.w3.org/1999/xhtml', 'canvas') as HTMLCanvasElement;
    canvas.width = picture.width;
    canvas.height = picture.height;
    canvas.getContext('2d')?.drawImage(picture, 0, 0);
    return canvas.toDataURL('image/webp', 0.8);
  }, png.toString('base64'));
  return Buffer.from(encoded.slice(encoded.indexOf(',') + 1), 'base64');
}
