/*
 * Plays whole calls over HTTP and the event connection, from the first ring to the line left in
 * the chat. Each test begins with `startRide`, since a call needs a ride that has a driver; the
 * helpers it returns act on that ride. Requests go out either through a connected phone, as an app
 * sends them, or through `/__local`, which plays a party, moves the clock or closes connections.
 * Time limits are therefore reached without waiting.
 */
import { randomUUID } from 'node:crypto';
import { book, type ConnectedPhone, closePhones, connectPhone } from '../connectedPhones.ts';
import { serviceForTests } from '../testClient.ts';

const RIDER = '0901234567';
const DRIVER = '0907654321';

const service = serviceForTests();

afterEach(closePhones);

/** Rider and driver of a running ride. */
async function startRide() {
  const rider = await connectPhone(service, 'rider', RIDER);
  const driver = await connectPhone(service, 'driver', DRIVER);
  const { id: rideId } = await book(rider);
  // This goes through the service, not through a phone, so a test can act for a party whose app
  // does nothing.
  const play = (as: 'rider' | 'driver', step: string, more = {}) =>
    service.send('POST', `/__local/rides/${rideId}/play`, { as, step, ...more });
  // The ride must go to the driver whose phone is connected above, or the events of a call would
  // miss that phone.
  await play('driver', 'accept', { phone: DRIVER });

  // Each start gets a fresh id unless a test passes one to repeat a request. `send` keeps the
  // status, so refusals can be checked.
  const start = (phone: ConnectedPhone, id: string = randomUUID()) => phone.send('POST', '/calls/', { rideId, id });
  const running = async (phone: ConnectedPhone) => (await phone.ok('GET', '/calls/active')).call;
  // Steps add up: the disconnection test passes 14 seconds and then 1 to reach the limit of 15.
  const pass = (seconds: number) => service.send('POST', '/__local/clock', { aheadMs: seconds * 1_000 });
  async function lastMessage() {
    const { conversationId } = await rider.ok('POST', `/chat/rides/${rideId}/open`);
    return (await rider.ok('GET', `/chat/conversations/${conversationId}/messages`)).messages.at(-1);
  }
  return { rider, driver, rideId, play, start, running, pass, lastMessage };
}

/**
 * The two answers differ in shape: `accept` gives the call itself, `join` puts it under `call`,
 * beside the address and token of the room.
 */
const step = (phone: ConnectedPhone, id: string, name: 'accept' | 'join') =>
  phone.ok('POST', `/calls/${id}/${name}`, {});
const end = (phone: ConnectedPhone, id: string, failed = false) => phone.ok('POST', `/calls/${id}/end`, { failed });

test('a call rings at the other party, connects once both are in the room, and leaves its length in the chat', async () => {
  const { rider, driver, start, running, pass, lastMessage } = await startRide();
  const { body: call } = await start(rider);
  expect(call).toMatchObject({ status: 'RINGING', callerRole: 'RIDER', connectedAt: null, endedAt: null });
  // A known id is looked up before the check for a running call, so the repeated request is not
  // refused with 409.
  expect((await start(rider, call.id)).body.id).toBe(call.id); // sent again
  expect(await driver.nextEvent('call:updated')).toMatchObject({ id: call.id, status: 'RINGING' });

  expect(await rider.send('POST', `/calls/${call.id}/accept`, {})).toMatchObject({ status: 403 });
  expect((await step(driver, call.id, 'accept')).status).toBe('CONNECTING');
  // One side in the room is not enough; the status changes when `joined` holds both.
  expect((await step(rider, call.id, 'join')).call.status).toBe('CONNECTING');
  const { call: connected, url, token } = await step(driver, call.id, 'join');
  expect(connected.status).toBe('ACTIVE');
  expect([url, token].every(Boolean)).toBe(true);
  expect(await running(rider)).toMatchObject({ id: call.id, status: 'ACTIVE' });

  await pass(65);
  await end(rider, call.id);
  // The second end finds the call over and changes nothing, yet is answered as a success.
  await end(driver, call.id); // both press at once
  expect(await running(driver)).toBeNull();
  expect(await lastMessage()).toMatchObject({ id: `call-${call.id}`, senderRole: 'SYSTEM' });
  // The clock moved 65 seconds, which is 1:05; the pattern leaves up to four seconds for the
  // test's own running time.
  expect((await lastMessage()).body).toMatch(/^Cuộc gọi đã kết thúc · 1:0[5-9]$/);
});

// The driver calls in all three cases. The chat line is the same each time, but a declined call
// does not count as missed, because the rider has seen it.
test.each([
  ['by the caller', 'driver', 'CANCELLED', 1],
  ['by the one who is called', 'rider', 'DECLINED', 0],
  ['by nobody', null, 'MISSED', 1],
] as const)('a call that rings is ended %s', async (_, by, status, missed) => {
  const phones = await startRide();
  const { body: call } = await phones.start(phones.driver);
  // Takes the ringing event off the queue, so that the next one awaited is the ending.
  await phones.rider.nextEvent('call:updated');
  if (by) await end(phones[by], call.id);
  else await phones.pass(45);
  expect(await phones.rider.nextEvent('call:updated')).toMatchObject({ id: call.id, status, connectedAt: null });
  expect((await phones.lastMessage()).body).toBe('Cuộc gọi nhỡ từ tài xế');
  const { missedCalls } = await phones.rider.ok('GET', `/chat/rides/${phones.rideId}/unread`);
  const told = phones.rider.events.filter(({ payload }) => payload?.type === 'CHAT_MESSAGE');
  expect([missedCalls.length, told.length]).toEqual([missed, missed]);
});

test('no second call starts during a call, and none if contact is blocked', async () => {
  const { rider, driver, play, start } = await startRide();
  const { body: call } = await start(rider);
  expect(await start(driver)).toMatchObject({ status: 409, body: { error: 'Bạn đang có một cuộc gọi khác.' } });
  // The call has to end first, or the 409 below could come from the running call instead of the
  // block.
  await end(rider, call.id);
  await play('rider', 'block', { blocked: true });
  expect(await start(driver)).toMatchObject({ status: 409 });
  const stranger = await connectPhone(service, 'driver', '0907654322');
  expect(await start(stranger)).toMatchObject({ status: 404 });
});

test('a call ends if an app stays disconnected for fifteen seconds', async () => {
  const { rider, driver, start, running, pass } = await startRide();
  const { body: call } = await start(rider);
  await step(driver, call.id, 'accept');
  // Both must have joined, as a lost connection counts only for a side that is in the room.
  for (const phone of [rider, driver]) await step(phone, call.id, 'join');

  await service.send('POST', '/__local/sockets', { open: false });
  await service.send('POST', '/__local/sockets', { open: true });
  await pass(14);
  expect(await running(rider)).not.toBeNull();
  await pass(1);
  expect(await running(rider)).toBeNull();
});

test('a played party calls, answers and hangs up without an app', async () => {
  const { rider, start, running, play } = await startRide();
  await play('driver', 'call');
  const { id } = await running(rider);
  // Accepting also joins the played side, so the rider's own join is the second and makes the call
  // active.
  await step(rider, id, 'accept');
  expect((await step(rider, id, 'join')).call.status).toBe('ACTIVE');
  await play('driver', 'endCall');
  expect(await running(rider)).toBeNull();

  const { body: call } = await start(rider);
  await play('driver', 'answerCall');
  expect((await step(rider, call.id, 'join')).call.status).toBe('ACTIVE');
});

test('tokens are signed for a media server that is named, and calls can be switched off', async () => {
  const mediaServer = { url: 'ws://127.0.0.1:7880', apiKey: 'devkey', apiSecret: 'secret' };
  await service.send('PATCH', '/__local/settings', { callsConfig: { enabled: false, mediaServer } });
  const { rider, start, play } = await startRide();
  expect(await rider.ok('GET', '/calls/config')).toEqual({ enabled: false });

  const { body: call } = await start(rider);
  await play('driver', 'answerCall');
  const { url, token } = await step(rider, call.id, 'join');
  // The first two parts of the token are base64url JSON; the third, the signature, is left out
  // here.
  const [head, claims] = token.split('.').map((part: string) => Buffer.from(part, 'base64url').toString());
  expect([url, JSON.parse(head).alg]).toEqual([mediaServer.url, 'HS256']);
  expect(JSON.parse(claims)).toMatchObject({ iss: 'devkey', video: { room: call.id, roomJoin: true } });
});
