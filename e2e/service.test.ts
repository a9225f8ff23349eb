// The controls of the local service, which all other journeys rely on.

import type { Page } from '@playwright/test';
import { io } from 'socket.io-client';
import { expect, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { RIDER } from './phone.ts';

test('an answer that is cut never arrives, but the change is stored', async ({ rider, service }) => {
  const token = await openSignedIn(rider, service);
  await service.answer('PATCH', '/me', { cut: 'after' });

  expect(await request(rider, service, 'PATCH', '/me/', token, { name: 'Lê Thu Hà' })).toBe('no answer');
  expect(await request(rider, service, 'GET', '/me/', token)).toMatchObject({
    status: 200,
    body: { name: 'Lê Thu Hà' },
  });
  expect(await service.requests({ method: 'PATCH' })).toMatchObject([
    { path: '/me/', body: { name: 'Lê Thu Hà' }, status: null }, // the browser has not repeated it
  ]);

  await service.answer('PATCH', '/me', { cut: 'before' });
  expect(await request(rider, service, 'PATCH', '/me/', token, { name: 'Mai' })).toBe('no answer');
  expect(await request(rider, service, 'GET', '/me/', token)).toMatchObject({ body: { name: 'Lê Thu Hà' } });
});

test('planned answers are given in their order and after their delay, then the real answers return', async ({
  rider,
  service,
}) => {
  const token = await openSignedIn(rider, service);
  await service.answer('GET', '/me', { status: 503, headers: { 'Retry-After': '7' }, body: { error: 'Bận' } });
  await service.answer('GET', '/*', { delayMs: 600 });

  const refused = await request(rider, service, 'GET', '/me/', token);
  expect(refused).toEqual({ status: 503, retryAfter: '7', body: { error: 'Bận' } });
  const startedAt = Date.now();
  expect(await request(rider, service, 'GET', '/me/', token)).toMatchObject({ status: 200 });
  expect(Date.now() - startedAt).toBeGreaterThanOrEqual(600);
  expect(await request(rider, service, 'GET', '/me/', token)).toMatchObject({ status: 200 });
});

test('an event reaches the account, and apps reconnect after sockets were closed', async ({ service }) => {
  const { token } = await service.signIn('rider', RIDER);
  const socket = io(service.origin, {
    transports: ['websocket'],
    auth: { token, simulator: false, rideQualityVersion: 1 },
    reconnectionDelay: 50,
    reconnectionDelayMax: 100,
  });
  const events: unknown[] = [];
  socket.onAny((...event) => events.push(event));
  try {
    await expect.poll(() => socket.connected).toBe(true);
    await service.emit('rider', RIDER, 'ride:updated', { id: 'r1' });
    await expect.poll(() => events).toEqual([['ride:updated', { id: 'r1' }]]);

    await service.closeSockets();
    await expect.poll(() => socket.connected).toBe(false);
    await new Promise((done) => setTimeout(done, 400));
    expect(socket.connected).toBe(false);
    await service.openSockets();
    await expect.poll(() => socket.connected).toBe(true);

    await service.signIn('rider', RIDER); // on another device
    await expect.poll(() => events.at(-1)).toEqual(['session:replaced']);
  } finally {
    socket.close();
  }
});

async function openSignedIn(rider: Page, service: LocalService) {
  await rider.goto('/nothing.txt'); // on the app's origin, but without the app, which would send requests
  return (await service.signIn('rider', RIDER)).token;
}

/** Sends a request from the page, so that the browser's rules for other origins apply. */
function request(page: Page, service: LocalService, method: string, path: string, token: string, body?: unknown) {
  return page.evaluate(
    async ([address, options]) => {
      try {
        const response = await fetch(address, options);
        const retryAfter = response.headers.get('Retry-After');
        return { status: response.status, retryAfter, body: await response.json() };
      } catch {
        return 'no answer';
      }
    },
    [
      service.origin + path,
      {
        method,
        headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
        body: JSON.stringify(body),
      },
    ] as const,
  );
}
