/*
 * Runs `createLiveRoom` against a media client made of plain objects. `aClient` returns a log of
 * what the room asked of the client, and `report`, which plays a server event by calling the
 * handler that the room registered. The tests compare the log, the events heard or both with what
 * they expect.
 */
import { expect, test } from '@jest/globals';
import { createLiveRoom, type VoiceRoomEvent } from './liveRoom';

/** A media client whose rooms the test controls. */
function aClient() {
  // Holds one handler for each event name, so a second `on` for the same event would replace the
  // first.
  const handlers = new Map<string, () => void>();
  const log: string[] = [];
  const track = (name: string) => ({
    trackPublications: new Map([[name, { track: { stop: () => log.push(`stop ${name}`) } }]]),
  });
  class Room {
    localParticipant = {
      ...track('mine'),
      setMicrophoneEnabled: async (on: boolean) => void log.push(`microphone ${on}`),
    };
    remoteParticipants = new Map([['peer', track('theirs')]]);
    on(event: string, handler: () => void) {
      handlers.set(event, handler);
      return this;
    }
    async connect(url: string) {
      log.push(`connect ${url}`);
    }
    async disconnect() {
      log.push('disconnect');
    }
  }
  // Each event name stands for itself: `RoomEvent.Reconnecting` gives 'Reconnecting', the key that
  // `report` looks up.
  const RoomEvent = new Proxy({}, { get: (_, name) => name });
  const client = { createRoom: () => new Room(), RoomEvent, AudioPresets: {} };
  return {
    client: client as unknown as typeof import('livekit-client/core'),
    Room,
    log,
    report: (event: string) => handlers.get(event)?.(),
  };
}

test('a call that ends while its client is still loading never connects', async () => {
  const { client, log } = aClient();
  let loaded = (_: typeof client) => {};
  // `connect` calls the loader before it first waits, so `loaded` is already the real resolver
  // when the test calls it.
  const room = createLiveRoom(() => new Promise((resolve) => (loaded = resolve)));
  const connecting = room.connect('wss://media', 'token');
  // There is no room to disconnect yet. This only marks the call as left, and `connect` checks
  // that mark once the client has arrived.
  await room.disconnect();
  loaded(client);
  await connecting;
  expect(log).toEqual([]);
});

test('a room that refuses the connection makes `connect` fail, without an event "disconnected"', async () => {
  const { client, Room, report } = aClient();
  Room.prototype.connect = async () => {
    // The event comes before the rejection, while the room does not yet count as entered, so it
    // must be dropped.
    report('Disconnected');
    throw new Error('no way in');
  };
  const room = createLiveRoom(async () => client);
  const heard: VoiceRoomEvent[] = [];
  room.on('disconnected', () => heard.push('disconnected'));
  await expect(room.connect('wss://media', 'token')).rejects.toThrow('no way in');
  expect(heard).toEqual([]);
});

test("listeners that are added before the connection get the room's events until they are removed", async () => {
  const { client, log, report } = aClient();
  const room = createLiveRoom(async () => client);
  const heard: VoiceRoomEvent[] = [];
  room.on('peerLeft', () => heard.push('peerLeft'));
  room.on('reconnecting', () => heard.push('reconnecting'));

  await room.connect('wss://media', 'token');
  report('ParticipantDisconnected');
  report('Reconnecting');
  room.stopTracks();
  room.removeListeners();
  // The room's handler still runs, but no listener is left to hear it.
  report('Reconnecting');

  expect(heard).toEqual(['peerLeft', 'reconnecting']);
  expect(log).toEqual(['connect wss://media', 'stop mine', 'stop theirs']);
});
