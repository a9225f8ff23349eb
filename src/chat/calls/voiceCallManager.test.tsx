/*
 * Plays whole calls through voiceCallManager against a small stateful server, with a plain event
 * emitter as the socket and a clock that moves only when a test advances it. A record reaches the
 * phone either in the answer to a request or in a `call:updated` event that the test emits itself.
 * Changing the server's call alone tells the phone nothing, which is how a missed event is played.
 * Each test gets a new server, socket and binding, but the ended calls that currentCall.ts
 * remembers outlive a test, so call ids must not repeat.
 */
import { EventEmitter } from 'node:events';
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, render } from '@testing-library/react-native';
import type { Socket } from 'socket.io-client';
import { clearAllMemoryReadCaches } from '@/core/api/memoryReadCache';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { aMessage } from '../conversations/testChat';
import { useTripContactUnreadStore } from '../conversations/tripContactUnreadStore';
import { callHooks } from './callHooks';
import { aCall } from './testCalls';
import { VoiceCallOverlay } from './VoiceCallOverlay';
import type { VoiceCall } from './voiceCall';
import { bindVoiceCalls, endRunningCall, voiceCallManager } from './voiceCallManager';
import { useVoiceCallStore } from './voiceCallStore';

const PHONE = '0901234567';

let backend: ReturnType<typeof startBackend>;
let socket: EventEmitter & { disconnect: jest.Mock };
let unbind: () => void;
/**
 * Counts on through all tests. An id used a second time would already be in endedIds, and
 * applyCall would drop the new call.
 */
let lastCall = 0;

const store = () => useVoiceCallStore.getState();
/**
 * With 0 it still runs the timers that are due now and lets settled promises continue, so work
 * that needs no waiting gets done.
 */
const pass = (ms = 0) => jest.advanceTimersByTimeAsync(ms);
const sent = (path: RegExp) => backend.server.requests.filter(({ call }) => path.test(call));

const BUSY = { status: 409, data: { error: 'Bạn đang có một cuộc gọi khác.' } };

/** The calls of one account on the server. A request can be lost before or after the server has carried it out. */
function startBackend() {
  // The account's single call. While it is set, `GET /calls/active` returns it and a request to
  // place another gets BUSY.
  let running: VoiceCall | null = null;
  let lost: 'before' | 'after' | null = null;
  let changes = 0;
  let afterMs = 0;

  // Delays a change of the server's call until the request arrives. The fate is cleared as it is
  // read, so it hits one request: 'before' skips the change, while 'after' makes it but leaves the
  // phone without an answer. Reads, events and the BUSY refusal do not pass through here and leave
  // a pending fate in place.
  const answering = (carryOut: () => unknown) => (): ScriptedAnswer => {
    const fate = lost;
    lost = null;
    if (fate === 'before') return 'lost';
    const data = carryOut();
    return fate === 'after' ? 'lost' : { data, afterMs };
  };
  const change = (fields: Partial<VoiceCall>) => {
    changes += 1;
    // Each change is stamped one second later than the last, because isOutdatedCall rejects a
    // running record with a lower updatedAt than the known one. The stamp is spread after
    // `fields`, so a test cannot set it through them.
    const updatedAt = new Date(Date.UTC(2027, 0, 31) + changes * 1_000).toISOString();
    const call = { ...(running ?? aCall()), ...fields, updatedAt };
    running = call.endedAt ? null : call;
    return call;
  };
  // Gives null when no call is running. Without that check `change` would start from aCall() and
  // make up a record.
  const end = () => running && change({ status: 'COMPLETED', endedAt: '2027-01-31T01:31:00.000Z' });

  // Starts a call and scripts the requests that carry it on: accepting leads to CONNECTING,
  // joining to ACTIVE. The scripts belong to this id, so a test that wants another answer sets it
  // once the call exists.
  const ring = (id: string, callerRole: 'RIDER' | 'DRIVER', fields: Partial<VoiceCall> = {}) => {
    running = null;
    const path = `POST /calls/${id}`;
    server.answer(
      `${path}/accept`,
      answering(() => change({ status: 'CONNECTING' })),
    );
    server.answer(
      `${path}/join`,
      answering(() => ({ call: change(active), url: 'wss://media', token: 'token' })),
    );
    server.answer(`${path}/end`, answering(end));
    return change(aCall({ id, callerRole, ...fields }));
  };
  // `ring` refers to this and to `server` above their declarations, which works because nothing
  // rings until both are set.
  const active = { status: 'ACTIVE', connectedAt: '2027-01-31T01:30:10.000Z' } as const;

  const server = scriptServer({
    'GET /calls/config': { data: { enabled: true } },
    'GET /calls/active': () => ({ data: { call: running } }),
    'POST /calls/': ({ body }) => (running ? BUSY : answering(() => ring((body as { id: string }).id, 'RIDER'))()),
    'GET /chat/rides/ride-1/contact-access': { data: {} },
  });
  return {
    server,
    change,
    end,
    /** The other party calls. */
    ring(fields: Partial<VoiceCall> = {}) {
      lastCall += 1;
      // To a rider this is an incoming call. Under the role `driver` the same record counts as the
      // phone's own call.
      return ring(`incoming-${lastCall}`, 'DRIVER', fields);
    },
    loseNext(fate: 'before' | 'after') {
      lost = fate;
    },
    answerAfter(ms: number) {
      afterMs = ms;
    },
  };
}

beforeEach(async () => {
  // Comes before the binding, so that timers started by it are fake too. The pass at the end lets
  // the first read finish before the test begins.
  jest.useFakeTimers();
  clearAllMemoryReadCaches();
  backend = startBackend();
  socket = Object.assign(new EventEmitter(), { disconnect: jest.fn() });
  useAuthStore.setState({ token: 'token', role: 'rider' });
  unbind = bindVoiceCalls(socket as unknown as Socket);
  await pass();
});

afterEach(async () => {
  unbind();
  // 20 seconds outlast the 10-second wait for a binding and the 15-second limit of an
  // interruption, so neither is left pending. They have to pass while the timers are still fake.
  await pass(20_000);
  testDevice.reset();
  jest.useRealTimers();
});

async function callRide(phone: string | null = PHONE) {
  // Awaiting the press here could block for good, since it may wait for a timer and only `pass`
  // moves the clock. A call that rings at once has used 11 of its 45 seconds when this helper
  // returns.
  const calling = voiceCallManager.startForRide('ride-1', phone);
  await pass(11_000); // The longest time that a press waits for the connection.
  await calling;
}

test('a call rings, connects and ends; late events change nothing', async () => {
  await callRide();
  const ringing = store().call;
  expect(ringing?.status).toBe('RINGING');

  // The event only brings CONNECTING. applyCall then starts the connection, and the answer to its
  // join request brings ACTIVE.
  socket.emit('call:updated', backend.change({ status: 'CONNECTING' }));
  await pass();
  expect(store().call?.status).toBe('ACTIVE');
  socket.emit('call:updated', ringing);
  expect(store().call?.status).toBe('ACTIVE');

  await voiceCallManager.mute();
  await voiceCallManager.speaker();
  expect(store()).toMatchObject({ muted: true, speaker: true, busy: false, error: null });
  expect(testDevice.records('callAudio')).toEqual(['started', 'loudspeaker']);

  // Not awaited yet, to show that the phone drops the call before the server has answered.
  const ending = voiceCallManager.end();
  expect(store()).toMatchObject({ call: null, muted: false, speaker: false });
  await ending;
  expect(sent(/end$/).map(({ body }) => body)).toEqual([{ failed: false }]);
  expect(testDevice.records('callAudio').at(-1)).toBe('stopped');
  // Neither rank nor time would stop this record, as it is ACTIVE and newer than the others. It is
  // ignored because its id is among the ended ones.
  socket.emit('call:updated', aCall({ ...ringing, status: 'ACTIVE', updatedAt: '2030-01-01T00:00:00.000Z' }));
  expect(store().call).toBeNull();
});

test('a call placed before the calls are bound to the session rings once they are', async () => {
  unbind();
  const calling = voiceCallManager.startForRide('ride-1', PHONE);
  await pass(2_000);
  expect([store().call, store().busy, shownAlert()]).toEqual([null, true, null]);
  // Setting the binding resolves the waiting press, well before its 10-second limit.
  unbind = bindVoiceCalls(socket as unknown as Socket);
  await calling;
  expect([store().call?.status, shownAlert()]).toEqual(['RINGING', null]);

  unbind();
  // Without a token there is no session to wait for, so waitForCallBinding returns at once and the
  // press ends in an alert.
  useAuthStore.setState({ token: null });
  await callRide();
  expect(shownAlert()?.message).toBe('Vui lòng đăng nhập để gọi điện.');
});

test('the call service runs from the press that places or accepts a call until the call ends', async () => {
  // Repeats are dropped because applyCall starts the service again with each record of the phone's
  // own call.
  const service = () => [...new Set(testDevice.records('callService'))];
  await callRide();
  expect(service()).toEqual(['started']); // The other party may answer while the caller is in another app.
  socket.emit('call:updated', backend.change({ status: 'DECLINED', endedAt: '2027-01-31T01:31:00.000Z' }));
  expect(service()).toEqual(['started', 'stopped']);

  testDevice.reset();
  socket.emit('call:updated', backend.ring());
  expect(service()).toEqual([]);
  await voiceCallManager.accept();
  expect(service()).toEqual(['started']);
  await endRunningCall();
  expect(service()).toEqual(['started', 'stopped']);
});

test('the screen reader announces the end of a call, unless the user ended it or an alert tells it', async () => {
  await render(<VoiceCallOverlay />);
  const endedAt = '2027-01-31T01:31:00.000Z';
  // Whether an end is announced depends on who knows of it. The own press and the failed join pass
  // `isKnown` to releaseCall, which then leaves quietlyEndedId null. The missed deadline after 45
  // seconds and the two events from the other side set it to the call's id.
  const ends: [string, () => unknown, string[]][] = [
    ['declined', () => socket.emit('call:updated', backend.change({ status: 'DECLINED', endedAt })), [ENDED]],
    ['not answered', () => pass(45_000), [ENDED]],
    ['own press', () => voiceCallManager.end(), []],
    ['hung up', () => socket.emit('call:updated', backend.end()), [ENDED]],
    ['lost, with an alert', joinInVain, []],
  ];
  for (const [name, end, heard] of ends) {
    testDevice.reset();
    await act(async () => socket.emit('call:updated', backend.ring()));
    await act(async () => void (await end()));
    expect([name, store().call, testDevice.records('announcedTexts')]).toEqual([
      name,
      null,
      ['Cuộc gọi đến', ...heard],
    ]);
  }
  expect(shownAlert()?.message).toBe('Phòng đã đóng.');
});

const ENDED = 'Cuộc gọi đã kết thúc';

/**
 * Needs a ringing call in the store, whose join request it makes the server refuse. Accepting
 * still succeeds, so the call fails only when the connection tries to enter the room.
 */
async function joinInVain() {
  backend.server.answer(`POST /calls/${store().call?.id}/join`, { status: 409, data: { error: 'Phòng đã đóng.' } });
  await voiceCallManager.accept();
  await pass();
}

test('a user who leaves for another app right after the press is still connected', async () => {
  const pressAndLeave = async (press: () => Promise<void>) => {
    const pressed = press();
    // Lets the press get as far as it can without an answer while the app is still in front; only
    // then does the user leave.
    await pass(); // The first steps need no server.
    testDevice.set('appState', 'background');
    await pass(3_000);
    await pressed;
  };
  // Every step that changes the call now takes one second. Accepting and joining need two
  // together, so the 3 seconds in pressAndLeave are enough to reach ACTIVE.
  backend.answerAfter(1_000);
  await pressAndLeave(() => voiceCallManager.startForRide('ride-1', PHONE));
  expect([store().call?.status, testDevice.records('callService')]).toEqual(['RINGING', ['started']]);
  socket.emit('call:updated', backend.change({ status: 'CONNECTING' }));
  await pass(1_000);
  expect(store().call?.status).toBe('ACTIVE');
  // Its answer takes a second of the fake clock, so awaiting it here would never finish.
  voiceCallManager.end();
  await pass(1_000);

  testDevice.reset();
  socket.emit('call:updated', backend.ring());
  await pressAndLeave(voiceCallManager.accept);
  expect([store().call?.status, testDevice.records('callService')]).toEqual(['ACTIVE', ['started']]);
});

test('a press that leads to no call stops the call service again', async () => {
  const service = () => testDevice.records('callService').at(-1);
  backend.server.answer('POST /calls/', { status: 503 });
  await callRide();
  expect([store().call, service()]).toEqual([null, 'stopped']);

  testDevice.reset();
  socket.emit('call:updated', backend.ring());
  backend.server.answer(`POST /calls/${store().call?.id}/accept`, { status: 503 });
  const accepting = voiceCallManager.accept();
  // Checked before the clock moves: the service has to start with the press itself, not with the
  // server's answer.
  expect(service()).toBe('started');
  await pass(11_000);
  await accepting;
  // The call still rings but was not accepted, so stopUnusedCallService does not count it as the
  // phone's own and stops the service.
  expect([store().call?.status, service()]).toEqual(['RINGING', 'stopped']);
});

test('a call rings on if only the answer was lost; if the request never arrived, an alert says so', async () => {
  // The server has the call, and a read after the failed request finds it. In the second half
  // nothing was carried out, so there is no call to find and the user is told.
  backend.loseNext('after');
  await callRide();
  expect([store().call?.status, shownAlert()]).toEqual(['RINGING', null]);
  await voiceCallManager.end();

  backend.loseNext('before');
  await callRide();
  expect(store()).toMatchObject({ call: null, busy: false });
  expect(shownAlert()?.title).toBe('Không gọi được');
  expect(shownAlert()?.message).toMatch(/^Không kết nối được/);
});

test('if both parties call at once, one call rings, and no alert tells of the refusal', async () => {
  // No event is emitted, so the phone learns of this call only after its own request has been
  // refused with BUSY.
  const theirs = backend.ring();
  await callRide();
  expect([store().call?.id, shownAlert()]).toEqual([theirs.id, null]);
});

test('if the answer to an acceptance is lost, an error is shown only if the call still rings', async () => {
  const take = async () => {
    const accepting = voiceCallManager.accept();
    await pass(11_000);
    await accepting;
  };
  socket.emit('call:updated', backend.ring());
  // The server's call stays RINGING, so the press has failed and may be repeated. After the second
  // loss the server is already at CONNECTING, and reading that record is enough to join. Both
  // presses take 22 seconds, within the 45 seconds of ringing.
  backend.loseNext('before');
  await take();
  expect(store()).toMatchObject({
    call: { status: 'RINGING' },
    busy: false,
    error: expect.stringMatching(/^Không kết/),
  });

  backend.loseNext('after');
  await take();
  expect(store()).toMatchObject({ call: { status: 'ACTIVE' }, error: null });
});

test.each(['before', 'after'] as const)(
  'a join whose connection is lost %s the server carries it out only delays the call',
  async (fate) => {
    await callRide();
    // Set after the call was placed, so that it hits the join request. The change to CONNECTING
    // below is made directly and does not use it up. With 'before', only a second join can turn
    // the call ACTIVE.
    backend.loseNext(fate);
    socket.emit('call:updated', backend.change({ status: 'CONNECTING' }));
    await pass(1_000);
    expect([store().call?.status, shownAlert()]).toEqual(['ACTIVE', null]);
  },
);

test('a caller who hangs up does not make the other side wait for the answer to its acceptance', async () => {
  socket.emit('call:updated', backend.ring());
  backend.server.answer(`POST /calls/${store().call?.id}/accept`, 'silent');
  const accepting = voiceCallManager.accept();
  await pass();
  socket.emit('call:updated', backend.end());
  // Checked right after the event: releaseCall ends the action that belongs to the call, although
  // the request to accept is still unanswered. Otherwise `busy` would stay set.
  expect(store()).toMatchObject({ call: null, busy: false });
  await accepting;
  await callRide();
  expect(store().call?.status).toBe('RINGING');
});

test('a declined call is not accepted later by a press that was waiting for the connection', async () => {
  socket.emit('call:updated', backend.ring());
  backend.server.answer(`POST /calls/${store().call?.id}/accept`, 'silent');
  const accepting = voiceCallManager.accept();
  await pass();
  await voiceCallManager.end();
  await accepting;
  expect(store()).toMatchObject({ call: null, busy: false, error: null });
  expect(sent(/end$/)).toHaveLength(1);
});

test('a declined call does not count as missed, although the server adds a line about it', async () => {
  const unread = useTripContactUnreadStore.getState();
  const stopWatching = unread.watch('ride-1');
  const missedCalls = () => useTripContactUnreadStore.getState().entries['ride-1']?.calls.length ?? 0;
  // The expected numbers are running totals of one ride, so the declined call has to come first:
  // it adds nothing, and the cancelled one then makes 1.
  for (const [isDeclined, missed] of [
    [true, 0],
    [false, 1],
  ] as const) {
    const call = backend.ring();
    socket.emit('call:updated', call);
    if (isDeclined) await voiceCallManager.end();
    else socket.emit('call:updated', backend.change({ status: 'CANCELLED', endedAt: call.updatedAt }));
    // The server's line arrives after the end in both rounds. Only endCall on an incoming call
    // reports the id to `decline`, which is what keeps the first line from counting.
    const line = { senderRole: 'SYSTEM', body: 'Cuộc gọi nhỡ từ tài xế' } as const;
    unread.receive(aMessage(`call-${call.id}`, 1, line), 'ride-1');
    expect(missedCalls()).toBe(missed);
  }
  stopWatching();
});

test.each(['an event', 'the next connection'])(
  'if the end of a call was missed, the next call takes its place: %s',
  async (news) => {
    socket.emit('call:updated', backend.ring());
    const first = store().call;
    // Neither this end nor its event reaches the phone. applyCall ignores a record with another id
    // while a call is known, so the old call must first be released by a read that finds the new
    // one running.
    backend.end();
    const next = backend.ring();
    if (news === 'an event') socket.emit('call:updated', next);
    else socket.emit('connect');
    await pass();
    expect(store().call?.id).toBe(next.id);

    socket.emit('call:updated', first); // This event was delayed.
    await pass();
    expect(store().call?.id).toBe(next.id);
  },
);

test('an end that never reached the server is sent again, and the call does not come back', async () => {
  socket.emit('call:updated', backend.ring());
  backend.server.answer(`POST /calls/${store().call?.id}/end`, 'lost');
  testDevice.set('online', false);
  const { call } = store();
  await voiceCallManager.end();
  await pass();

  // The request now gets through. The next read still finds the call on the server, sees that it
  // ended here and sends the end again instead of showing it.
  backend.server.answer(`POST /calls/${call?.id}/end`, () => ({ data: backend.end() }));
  testDevice.set('online', true); // The outage was too short for the socket to notice.
  await pass();
  const count = sent(/end$/).length;
  socket.emit('connect');
  await pass();
  // The count is unchanged because the server no longer names a running call, so there is nothing
  // left to repeat.
  expect([store().call, sent(/end$/).length]).toEqual([null, count]);
});

/** The user hangs up, but neither the request nor its repetition reaches the server. */
async function hangUpInVain() {
  // The first loss makes endCall read again. That read finds the call still running and sends the
  // end a second time, which is lost too. The third answer is left for whatever the test does
  // next.
  backend.server.answer(`POST /calls/${store().call?.id}/end`, 'lost', 'lost', () => ({ data: backend.end() }));
  await voiceCallManager.end();
  await pass();
  expect([store().call, sent(/end$/).length]).toEqual([null, 2]);
}

test('an end that was lost twice is sent again when the other side accepts the call', async () => {
  await callRide();
  await hangUpInVain();
  const taken = backend.change({ status: 'CONNECTING' });
  // The copies arrive while one read is running, and refreshCall gives all of them that same read.
  // Only one more end is sent, which makes 3 in total.
  for (let copy = 0; copy < 3; copy++) socket.emit('call:updated', taken);
  await pass();
  socket.emit('call:updated', taken); // This event was delayed.
  await pass();
  expect([store().call, sent(/end$/).length, sent(/join$/)]).toEqual([null, 3, []]);
});

test('an end that was lost twice neither prevents the next call nor ends it', async () => {
  await callRide();
  await hangUpInVain();
  // Before placing the call, settleUnconfirmedEnds reads again and so sends the third end. Without
  // it the server would answer BUSY.
  await callRide();
  socket.emit('connect');
  await pass();
  expect([store().call?.status, shownAlert(), sent(/end$/).length]).toEqual(['RINGING', null, 3]);
});

test('a lost end is sent again, even if an older read has just found no call', async () => {
  // The first read takes 1.5 seconds and finds no call, since it was asked before the call
  // existed. The second answer uses `call` from further down, which is set by the time a read asks
  // for it.
  backend.server.answer('GET /calls/active', { data: { call: null }, afterMs: 1_500 }, () => ({ data: { call } }));
  socket.emit('connect');
  await pass(500);
  const call = backend.ring();
  socket.emit('call:updated', call);
  backend.server.answer(`POST /calls/${call.id}/end`, 'lost', {});
  await voiceCallManager.end();
  // The older read ends first and clears unconfirmedEnds, but endedIds still holds the call. The
  // read that rereadCall starts afterwards finds it on the server and sends the second end.
  await pass(2_000);
  expect([store().call, sent(/end$/).length]).toEqual([null, 2]);
});

test('a call that the account continues on another phone is shown again when the account returns', async () => {
  socket.emit('call:updated', backend.ring());
  await voiceCallManager.accept();
  await pass();
  const id = store().call?.id;
  // A 401 takes the id out of endedIds again. If it stayed there, the read after the new binding
  // would send another end instead of showing the call.
  backend.server.answer(`POST /calls/${id}/end`, { status: 401 });
  unbind();
  await pass();
  unbind = bindVoiceCalls(socket as unknown as Socket);
  await pass();
  expect([store().call?.id, sent(/end$/).length]).toEqual([id, 1]);
});

test('a call placed before the server knows the end of the former one waits until it does', async () => {
  socket.emit('call:updated', backend.ring());
  const { call } = store();
  backend.server.answer(`POST /calls/${call?.id}/end`, { status: 503 }, () => ({ data: backend.end() }));
  // The read that follows the failed end takes 1.5 seconds and still names the old call, so it
  // repeats the end. The new press waits for this read; placed earlier, the call would be refused
  // as BUSY.
  backend.server.answer('GET /calls/active', { data: { call }, afterMs: 1_500 }, { data: { call: null } });
  await voiceCallManager.end();
  await callRide();
  expect([store().call?.status, shownAlert()]).toEqual(['RINGING', null]);
});

test.each([
  ['active', {}],
  ['active', '<html></html>'],
  ['config', '<html></html>'],
])('a call goes on if the next connection brings no readable answer: /calls/%s %j', async (path, data) => {
  socket.emit('call:updated', backend.ring());
  await voiceCallManager.accept();
  await pass();
  clearAllMemoryReadCaches();
  // Such an answer must make the read fail, which refreshCall swallows. If it passed for "no call
  // is running", readRunningCall would release the call.
  backend.server.answer(`GET /calls/${path}`, { data });
  socket.emit('connect');
  await pass();
  expect(store().call?.status).toBe('ACTIVE');
});

test('an accepted call goes on although the event for the next phase was lost', async () => {
  await callRide();
  // Changed without an event. The ringing deadline passes 34 seconds into the next wait, as
  // callRide has used 11 of the 45, and the read it causes finds this record. Its own deadline is
  // 105 seconds away, so it cannot run out here.
  backend.change({ status: 'CONNECTING', deadlineAt: '2027-01-31T01:31:45.000Z' });
  await pass(45_000);
  expect(store().call?.status).toBe('ACTIVE');
  expect(sent(/end$/)).toEqual([]);
});

test.each([
  ['2027-01-31T03:30:00.000Z', 3_600_000], // Two hours ahead, but no phase may last longer than one hour.
  ['2027-01-31T01:29:00.000Z', 0],
  ['soon', 45_000],
])('a call that stays in its phase until %s ends as failed after %i ms', async (deadlineAt, ms) => {
  socket.emit('call:updated', backend.ring({ deadlineAt, serverNow: '2027-01-31T01:30:00.000Z' }));
  // Stops one millisecond short of the limit. With a limit of 0 the call may already be over at
  // this point, so the check below is skipped.
  await pass(Math.max(0, ms - 1));
  if (ms > 0) expect(store().call).not.toBeNull();
  await pass(1);
  expect(store().call).toBeNull();
  expect(sent(/end$/).at(-1)?.body).toEqual({ failed: true });
});

test('an interrupted call waits fifteen seconds for the other side or for its own connection', async () => {
  socket.emit('call:updated', backend.ring());
  await voiceCallManager.accept();
  await pass();
  testDevice.send('callRoom', 'peerLeft');
  await pass(14_000);
  testDevice.send('callRoom', 'peerJoined');
  // 28 seconds have now passed since the other side left. The call survives because its return
  // cleared the 15-second timer.
  await pass(14_000);
  expect(store().call).not.toBeNull();

  testDevice.set('online', false);
  await pass(10_000);
  // A second interruption, 10 seconds into the first, must not extend the limit: 10,000 + 4,999 +
  // 1 ms make 15 seconds. The whole test takes 43 seconds, so the 45-second deadline of the phase
  // is not what ends the call.
  testDevice.send('callRoom', 'peerLeft');
  await pass(4_999);
  expect(store().call).not.toBeNull();
  await pass(1);
  expect(store().call).toBeNull();
});

test('a call ends as failed without a microphone or a room, and an alert tells the reason', async () => {
  testDevice.set('microphonePermission', 'denied');
  socket.emit('call:updated', backend.ring());
  await voiceCallManager.accept();
  await pass(1_000);
  expect(shownAlert()?.title).toBe('Cần quyền microphone');
  pressAlert('Để sau');
  await pass(1_000);
  expect([store().call, shownAlert()]).toEqual([null, null]);

  socket.emit('call:updated', backend.ring());
  await voiceCallManager.accept();
  await pass();
  // The permission is still denied, but this time the alert only states the reason, whereas the
  // first one had a button to put it off.
  expect([store().call, shownAlert()?.message]).toEqual([null, 'Bật quyền microphone trong Cài đặt để gọi.']);

  testDevice.reset();
  socket.emit('call:updated', backend.ring());
  await joinInVain();
  expect([store().call, shownAlert()?.message]).toEqual([null, 'Phòng đã đóng.']);
  expect(sent(/end$/).map(({ body }) => body)).toEqual(Array(3).fill({ failed: true }));
});

async function callInVain(phone: string | null) {
  await callRide(phone);
  const { change } = backend;
  socket.emit('call:updated', change({ status: 'DECLINED', endedAt: '2027-01-31T01:31:00.000Z' }));
}

test('without a phone number the dialler is never offered', async () => {
  // Binding clears the retry policy, so attempts from earlier tests do not count. Three requests
  // show that the third press places a call instead of offering the dialler.
  for (let attempt = 0; attempt < 3; attempt++) await callInVain(null);
  expect([sent(/^POST \/calls\/$/).length, shownAlert()]).toEqual([3, null]);
});

test('after two unanswered calls the dialler is offered, if contact is allowed', async () => {
  for (let attempt = 0; attempt < 2; attempt++) await callInVain(PHONE);
  const started = sent(/^POST \/calls\/$/).length;

  await callRide();
  expect(shownAlert()).toMatchObject({ message: `Gọi bằng số điện thoại\n${PHONE}` });
  pressAlert('Huỷ');
  // Cancelling only closes the prompt, and the next press offers it again. Choosing to dial checks
  // the contact access once more before the link is opened.
  await callRide();
  pressAlert('Gọi số điện thoại');
  await pass();
  expect(testDevice.records('openedUrls')).toEqual([`tel:${PHONE}`]);

  const refusal = { status: 409, data: { error: 'Liên hệ trong chuyến này đang bị chặn.' } };
  backend.server.answer('GET /chat/rides/ride-1/contact-access', refusal);
  await callRide();
  expect(shownAlert()?.message).toBe(refusal.data.error);
  // Still the two calls from the start: none of the three later presses placed one.
  expect(sent(/^POST \/calls\/$/)).toHaveLength(started);
});

test('signing out ends the running call, or the one that is being placed', async () => {
  socket.emit('call:updated', backend.ring());
  await endRunningCall();
  expect([store().call, sent(/end$/).at(-1)?.body]).toEqual([null, { failed: true }]);

  backend.server.answer('POST /calls/', 'silent');
  const calling = voiceCallManager.startForRide('ride-1', PHONE);
  await pass();
  // The app chooses the id itself, so the request body is the only place to learn it. As the
  // server never answered, `ring` has not scripted an end for this id, and the test has to.
  const [{ id }] = sent(/^POST \/calls\/$/).map(({ body }) => body as { id: string });
  backend.server.answer(`POST /calls/${id}/end`, {});
  await endRunningCall();
  await calling;
  expect(sent(/end$/).at(-1)?.call).toBe(`POST /calls/${id}/end`);
  // The id counts as ended although the phone never showed this call, so a late record cannot
  // bring it up.
  socket.emit('call:updated', aCall({ id })); // This event was delayed.
  expect([store().call, store().busy, shownAlert()]).toEqual([null, false, null]);
});

test("a driver's socket closes with a call that ends in the background, a rider's stays", async () => {
  // The same socket serves both rounds, so the closings add up: none after the rider's call, one
  // after the driver's.
  for (const [role, closings] of [
    ['rider', 0],
    ['driver', 1],
  ] as const) {
    useAuthStore.setState({ role });
    socket.emit('call:updated', backend.ring());
    testDevice.set('appState', 'background');
    socket.emit('call:updated', backend.end());
    expect(socket.disconnect).toHaveBeenCalledTimes(closings);
    testDevice.set('appState', 'active');
    await pass();
  }
});

test.each([
  ['a call', undefined, 'RINGING', 0],
  ['no call', { status: 503 }, undefined, 1],
])(
  'the socket of a driver who leaves right after the press stays open until there is %s',
  async (_, refusal, status, closings) => {
    useAuthStore.setState({ role: 'driver' });
    if (refusal) backend.server.answer('POST /calls/', refusal);
    const calling = voiceCallManager.startForRide('ride-1', PHONE);
    // Set directly after the press, before any answer. The socket is closed only when it stops
    // being needed, so the refusal closes it once, while a ringing call keeps it open.
    testDevice.set('appState', 'background');
    expect(callHooks.isCallRunning()).toBe(true); // Otherwise the app would close the socket.
    await pass(11_000);
    await calling;
    expect(store().call?.status).toBe(status);
    expect(socket.disconnect).toHaveBeenCalledTimes(closings);
  },
);
