// Tapped notifications open their subject, and sounds and badges follow the server.
import type { Page } from '@playwright/test';
import type { DeviceNotification } from '@/platform/notifications';
import { expect, startSignedIn, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { button, DRIVER, press, RIDER, tapNotification } from './phone.ts';
import { openRide, startRideTogether } from './rides.ts';
import { home } from './signIn.ts';

interface Conversation {
  id: string;
  rideId: string;
}

async function conversations(phone: Page, service: LocalService) {
  const token = await phone.evaluate(() => localStorage.auth_token);
  return (await service.call('GET', '/chat/conversations', undefined, token)) as Conversation[];
}

/** The push message for a chat message of the other party. */
function aMessage(id: string, { id: conversationId, rideId }: Conversation): DeviceNotification {
  const data = { notificationType: 'CHAT_MESSAGE', conversationId, rideId, peerName: 'Minh Anh' };
  return { id, title: 'Minh Anh', body: 'Tôi đang tới.', data };
}

const reads = async (service: LocalService, { id }: Conversation) =>
  (await service.requests({ path: `/chat/conversations/${id}/messages` })).length;

const openedChat = (phone: Page) => phone.getByText('Tôi thấy bạn rồi.');

for (const [role, phoneNumber] of [
  ['rider', RIDER],
  ['driver', DRIVER],
] as const) {
  test(`a ${role} taps a message with the app closed, in the background and open: its chat opens`, async ({
    rider,
    driver,
    service,
  }) => {
    const phone = role === 'rider' ? rider : driver;
    await startSignedIn(phone, service, role, phoneNumber);
    const [conversation] = await conversations(phone, service);
    const launchResponse = { notification: aMessage('push-1', conversation), action: 'default' };
    await phone.addInitScript(
      (settings) => {
        window.__testDevice = settings;
      },
      { launchResponse },
    );
    await phone.goto('/');
    await expect(openedChat(phone)).toBeVisible();

    for (const appState of ['background', 'active'] as const) {
      await press(phone, 'Quay lại');
      await expect(home(phone)).toBeVisible();
      await tapNotification(phone, aMessage(`push-${appState}`, conversation), appState);
      await expect(openedChat(phone)).toBeVisible();
    }
  });
}

test('a message of another ride opens its chat above the open one, and "back" returns to that', async ({
  rider,
  service,
}) => {
  await startSignedIn(rider, service, 'rider', RIDER);
  const [latest, earlier] = await conversations(rider, service);
  await rider.goto('/');
  await expect(home(rider)).toBeVisible();
  await expect.poll(() => service.requests({ path: '/notifications/unread-count' })).not.toHaveLength(0);

  await tapNotification(rider, aMessage('push-1', latest));
  await expect.poll(() => reads(service, latest)).toBeGreaterThan(0);
  await tapNotification(rider, aMessage('push-2', earlier));
  await expect.poll(() => reads(service, earlier)).toBeGreaterThan(0);
  const before = await reads(service, latest);
  await rider.getByRole('button', { name: 'Quay lại' }).last().click();
  await expect.poll(() => reads(service, latest)).toBeGreaterThan(before);
});

test('a message of the open chat does not open the chat again: one press leads back to the ride', async ({
  rider,
  driver,
  service,
}) => {
  const ride = await startRideTogether(rider, driver, service);
  await openRide(rider);
  await press(rider, /^Nhắn tin cho/);
  await expect(rider.getByPlaceholder('Nhập tin nhắn…')).toBeVisible();
  const conversation = (await conversations(rider, service)).find(({ rideId }) => rideId === ride) as Conversation;
  const before = await reads(service, conversation);
  await tapNotification(rider, aMessage('push-1', conversation), 'background');
  await expect.poll(() => reads(service, conversation)).toBeGreaterThan(before);
  await press(rider, 'Quay lại');
  await expect(button(rider, /^Nhắn tin cho/)).toBeVisible();
});
