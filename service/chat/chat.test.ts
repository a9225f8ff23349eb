/*
 * Plays the chat of one ride through the local service, with a rider and one or two drivers on
 * connected phones, and checks both the answers and the events they receive. `startTalk` brings
 * each test to the same point: a booked ride, accepted by the first driver, with its conversation
 * open. From there the tests use its helpers to write, to read and to move the ride along. The
 * play and clock routes stand in for what the other party or the passing of time would do. Phones
 * are closed after each test.
 */
import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { book, type ConnectedPhone, closePhones, connectPhone } from '../connectedPhones.ts';
import { serviceForTests } from '../testClient.ts';

const RIDER = '0901234567';
const BIKE_DRIVER = '0907654321';
const CAR_DRIVER = '0907654322';

const service = serviceForTests();

afterEach(closePhones);

/** Rider and driver of a running ride, with its conversation. */
async function startTalk() {
  const rider = await connectPhone(service, 'rider', RIDER);
  const driver = await connectPhone(service, 'driver', BIKE_DRIVER);
  const { id: rideId } = await book(rider);
  // The default object is replaced, not merged: a step that passes its own `more` has to name `as`
  // again. The check on the status makes a refused step fail the test right there.
  const play = async (step: string, more: object = { as: 'driver' }) => {
    const answer = await service.send('POST', `/__local/rides/${rideId}/play`, { step, ...more });
    expect(answer).toMatchObject({ status: 200 });
  };
  // The ride is accepted before the conversation is opened, because `conversationOfRide` copies
  // the driver from the ride when it makes the conversation.
  await play('accept', { as: 'driver', phone: BIKE_DRIVER });
  const { conversationId } = await rider.ok('POST', `/chat/rides/${rideId}/open`);
  const path = `/chat/conversations/${conversationId}`;
  // Hands back the whole answer, so that a test can check the status and error of a refused
  // message too.
  const say = (phone: ConnectedPhone, body: string) => phone.send('POST', `${path}/messages`, { body });
  const texts = async (phone: ConnectedPhone) =>
    (await phone.ok('GET', `${path}/messages`)).messages.map((message: { body: string }) => message.body);
  return { rider, driver, rideId, conversationId, path, play, say, texts };
}

test('a message reaches both apps, and is unread for the other party until they read it', async () => {
  const { rider, driver, rideId, conversationId, path, play, say } = await startTalk();
  const { body: message } = await say(rider, '  Tôi đứng ở cổng sau  ');
  expect(message).toMatchObject({ conversationId, senderRole: 'RIDER', kind: 'TEXT', body: 'Tôi đứng ở cổng sau' });
  // Both apps get the event, the sender's included, and its text is the trimmed one.
  for (const phone of [rider, driver]) {
    expect(await phone.nextEvent('chat:message')).toEqual({ conversationId, rideId, message });
  }
  // `announce` notifies only the side that did not write, so this is expected on the driver's
  // phone alone.
  expect(await driver.nextEvent('notification:new')).toMatchObject({
    type: 'CHAT_MESSAGE',
    rideId,
    body: message.body,
    data: { conversationId, rideId },
  });

  const unread = (phone: ConnectedPhone) => phone.ok('GET', `/chat/rides/${rideId}/unread`);
  const cursor = { id: message.id, createdAt: message.createdAt };
  expect(await unread(driver)).toEqual({
    conversationId,
    readThrough: null,
    unreadMessages: [cursor],
    missedCalls: [],
  });
  expect((await unread(rider)).unreadMessages).toEqual([]);
  expect(await driver.ok('POST', `${path}/read`, { messageId: message.id })).toEqual({ readThrough: cursor });

  await play('say', { as: 'rider', body: 'Nhanh giúp tôi nhé' });
  const { receipts } = await driver.ok('POST', '/chat/read-all', {});
  const latest = receipts.find((receipt: { rideId: string }) => receipt.rideId === rideId).readThrough;
  // `store` puts each message at least 1 ms after the one before it, so the strict comparison
  // holds even if both are written within the same millisecond.
  expect(latest.createdAt > cursor.createdAt).toBe(true);
  // Marking the older message as read must not move the position back: the answer is still the
  // later cursor.
  const backwards = await driver.ok('POST', `${path}/read`, { messageId: message.id });
  expect(backwards).toEqual({ readThrough: latest });
  expect((await unread(driver)).unreadMessages).toEqual([]);
});

test('a photo or place that is sent twice with one key is stored once, and only pictures are accepted', async () => {
  const { rider, driver, path } = await startTalk();
  const jpeg = readFileSync('service/pictures/meeting-point.jpg');
  const upload = async (content: Buffer<ArrayBuffer>, key: string) => {
    const form = new FormData();
    // The key goes in ahead of the file, as the images route demands.
    form.append('clientRequestId', key);
    form.append('file', new Blob([content], { type: 'image/jpeg' }), 'chat.jpg');
    const headers = { Authorization: `Bearer ${rider.token}` };
    const answer = await fetch(`${service.origin}${path}/images`, { method: 'POST', body: form, headers });
    return { status: answer.status, body: await answer.json() };
  };
  const key = randomUUID();
  const { body: photo } = await upload(jpeg, key);
  expect(photo).toMatchObject({ kind: 'IMAGE', clientRequestId: key });
  expect((await upload(jpeg, key)).body).toEqual(photo);
  // The key has to be a new one. With the known key `sendOnce` would answer with the stored photo.
  expect(await upload(Buffer.from('no picture'), randomUUID())).toMatchObject({
    status: 400,
    body: { error: 'Ảnh phải có dạng JPEG hoặc PNG.' },
  });

  const location = { latitude: 10.77, longitude: 106.69, accuracy: 12, sampledAt: new Date().toISOString() };
  const place = { location, clientRequestId: randomUUID() };
  const sent = await rider.ok('POST', `${path}/locations`, place);
  expect(await rider.ok('POST', `${path}/locations`, place)).toEqual(sent);
  const { accuracy: _, ...unmeasured } = location;
  // The key is already known here, but the schema of the body refuses a place without `accuracy`
  // before `sendOnce` can look for it.
  expect((await rider.send('POST', `${path}/locations`, { ...place, location: unmeasured })).status).toBe(400);
  // Exactly two messages, so neither the repeated requests nor the refused ones have stored
  // anything.
  expect((await driver.ok('GET', `${path}/messages`)).messages).toEqual([photo, sent]);

  const shown = await fetch(`${service.origin}${path}/messages/${photo.id}/image`, {
    headers: { Authorization: `Bearer ${driver.token}` },
  });
  expect(Buffer.from(await shown.arrayBuffer()).equals(jpeg)).toBe(true);
  // This driver never had the ride, so `conversationOf` answers as if the conversation did not
  // exist.
  const stranger = await connectPhone(service, 'driver', CAR_DRIVER);
  expect((await stranger.send('GET', `${path}/messages/${photo.id}/image`)).status).toBe(404);
});

test('a block stops both sides until each has removed theirs, and ends with the ride', async () => {
  const { rider, driver, path, play, say } = await startTalk();
  const block = (phone: ConnectedPhone, blocked: boolean) => phone.ok('POST', `${path}/contact-block`, { blocked });
  expect(await block(rider, true)).toMatchObject({ blockedByMe: true, blockedByPeer: false, contactRevision: 1 });
  expect(await driver.nextEvent('chat:contactUpdated')).toMatchObject({ blockedByMe: false, blockedByPeer: true });
  // Each real change of a block raises the revision by one: the rider's block makes it 1, this one
  // 2, the rider's removal below 3, and the driver's removal 4.
  await block(driver, true);
  expect((await say(rider, 'Alo')).status).toBe(409);

  const { items } = await rider.ok('GET', '/chat/blocked-contacts');
  expect(items).toEqual([{ peerId: expect.any(String), peerPhoneMask: '090****321' }]);
  await rider.ok('DELETE', `/chat/blocked-contacts/${items[0].peerId}`);
  // The rider's own block is gone, so the reason is now the driver's block. `whyNoContact` checks
  // the account's own block first.
  expect((await say(rider, 'Alo')).body.error).toBe('Liên hệ trong chuyến này đang bị chặn.');
  expect(await block(driver, false)).toMatchObject({ contactBlocked: false, contactRevision: 4 });
  expect((await say(rider, 'Alo')).status).toBe(200);

  await block(driver, true);
  // Forgets the events received so far. The 'Alo' that went through also raised
  // `chat:conversationUpdated`, but without a `closedAt`.
  rider.events.length = 0;
  // The driver's new block made the revision 5. Closing the conversation clears it and makes the
  // revision 6.
  for (const step of ['arrive', 'start', 'dropoff']) await play(step);
  expect(await rider.nextEvent('chat:conversationUpdated')).toMatchObject({
    closedAt: expect.any(String),
    contactRevision: 6,
  });
  // No block is left, yet `canSend` is false, because it depends on the conversation being open
  // and not on blocks.
  expect(await rider.ok('GET', `${path}/messages`)).toMatchObject({ canSend: false, contactBlocked: false });
  expect((await say(rider, 'Cảm ơn')).status).toBe(409);
});

test('a former driver can still read their part of the chat, and the next driver sees only their own', async () => {
  const { rider, driver, rideId, play, say, texts } = await startTalk();
  await say(rider, 'Tới nhanh nhé');
  // The driver gives up the ride, which goes on without one. The conversation stays open for the
  // rider, but there is nobody to write to.
  await play('cancel');
  expect((await say(rider, 'Còn ai không?')).body.error).toBe('Chuyến đi chưa có tài xế.');

  const next = await connectPhone(service, 'driver', CAR_DRIVER);
  await play('accept', { as: 'driver', phone: CAR_DRIVER });
  await next.ok('POST', `/chat/rides/${rideId}/open`);
  await say(rider, 'Chào bác tài mới');
  // Every message keeps the id of the driver at the time of writing. The rider sees them all, and
  // each driver only those with their own id.
  expect(await texts(rider)).toEqual(['Tới nhanh nhé', 'Chào bác tài mới']);
  expect(await texts(next)).toEqual(['Chào bác tài mới']);
  expect(await texts(driver)).toEqual(['Tới nhanh nhé']);
  // For the former driver the conversation closed when they lost the ride, although it is open for
  // the others.
  expect((await say(driver, 'Tôi quay lại')).status).toBe(409);
});

test('a message to a party whose app is closed gets a simulated answer', async () => {
  const { rider, driver, path, play, say } = await startTalk();
  const senders = async () => {
    await say(rider, 'Bạn tới đâu rồi?');
    // Moves the clock a minute ahead, so that a simulated answer would be due before the messages
    // are read.
    await service.send('POST', '/__local/clock', { aheadMs: 60_000 });
    const { messages } = await rider.ok('GET', `${path}/messages`);
    return messages.map(({ senderRole }: { senderRole: string }) => senderRole);
  };
  // The driver's phone is still connected, so no answer is made up. After the logout below, the
  // second message gets one.
  expect(await senders()).toEqual(['RIDER']);
  await driver.ok('POST', '/auth/logout');
  expect(await senders()).toEqual(['RIDER', 'RIDER', 'DRIVER']);

  await say(rider, 'Bạn ơi?');
  await play('cancel');
  // Another driver takes over while the answer to 'Bạn ơi?' is still outstanding. It must not turn
  // up in the new driver's talk, so the rider's message stays the last.
  await play('accept', { as: 'driver', phone: CAR_DRIVER });
  await service.send('POST', '/__local/clock', { aheadMs: 60_000 });
  const { messages } = await rider.ok('GET', `${path}/messages`);
  expect(messages.at(-1)).toMatchObject({ senderRole: 'RIDER', body: 'Bạn ơi?' });
});
