/*
 * Tests the stored lists of recent and favourite places: their order and limits, the separation of
 * accounts, and what happens when the phone's storage fails. `startApp` loads a fresh app and
 * signs in 'an', and tests change the account with `signIn`. Looking up addresses and claiming
 * places without an owner go on after a read has returned, so tests call `settle` before they
 * check the outcome.
 */
import { startMaps } from './scriptedProvider';

const HOME = { label: '12 Lê Lợi', lat: 10.7769, lng: 106.7009 };
const KEYS = ['recent_pickups', 'recent_destinations', 'favorite_destinations'];
/**
 * One step of 0.001 degrees is more than three times `SAME_PLACE_DEGREES`, so each number of steps
 * is a place of its own.
 */
const farther = (steps: number, label = `Nơi ${steps}`) => ({ label, lat: HOME.lat + steps * 0.001, lng: HOME.lng });
const labels = (places: { label: string }[]) => places.map(({ label }) => label);

async function startApp(script: Parameters<typeof startMaps>[0] = {}) {
  // Has to come first, as it resets the modules. The imports below then share one storage and one
  // signed-in account.
  const { requests } = startMaps(script);
  const { testDevice } = await import('@/platform/testDevice');
  const { storage } = await import('@/platform/storage');
  testDevice.reset();
  const { useAuthStore } = await import('@/core/session/authStore');
  const signIn = (id: string) => useAuthStore.setState({ profile: { id, role: 'rider', phone: '0901234567' } });
  signIn('an');
  return {
    ...(await import('./storedPlaces')),
    ...(await import('./recentPlaces')),
    ...(await import('./favoriteDestinations')),
    requests,
    storage,
    testDevice,
    signIn,
  };
}

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());
/**
 * Lets pending promises and timers that are due run, without moving the clock.
 */
const settle = () => jest.advanceTimersByTimeAsync(0);

test('a place chosen again moves to the top under its new name; the eleventh drops the oldest', async () => {
  const { addRecentPickup, getRecentPickups, getRecentDestinations } = await startApp();
  await addRecentPickup(HOME);
  // With `HOME` these fill the list to its ten places.
  for (let steps = 1; steps <= 9; steps++) await addRecentPickup(farther(steps));
  // 0.0002 degrees away in both directions is still the same place, so this replaces `HOME` and
  // the list stays at ten.
  await addRecentPickup({ label: ' Nhà ', lat: HOME.lat + 0.0002, lng: HOME.lng - 0.0002 });
  // A blank label is ignored, so this place must not show up.
  await addRecentPickup({ label: '  ', lat: 0, lng: 0 });
  expect(labels(await getRecentPickups())).toEqual([
    'Nhà',
    ...[9, 8, 7, 6, 5, 4, 3, 2, 1].map((steps) => `Nơi ${steps}`),
  ]);
  // 0.0004 degrees from `HOME` and 0.0006 from 'Nhà' make this a new place, the eleventh, and 'Nơi
  // 1' falls off the end.
  await addRecentPickup({ ...HOME, lat: HOME.lat - 0.0004, label: 'Hàng xóm' });
  expect(labels(await getRecentPickups())).toEqual([
    'Hàng xóm',
    'Nhà',
    ...[9, 8, 7, 6, 5, 4, 3, 2].map((steps) => `Nơi ${steps}`),
  ]);
  expect(await getRecentDestinations()).toEqual([]);
});

test('coordinates get their address for the next reading, and a place added in between stays', async () => {
  const { addRecentDestination, getRecentDestinations, requests } = await startApp({
    // Only the latitude of `HOME` gets an address. Lookups of other places fail.
    Geocode: ({ query }) =>
      query.latlng.startsWith('10.7769') ? { body: { results: [{ formatted_address: '1 Pasteur' }] } } : 'lost',
  });
  for (const place of [farther(3, '10.77990, 106.70090'), farther(2), farther(1, '10.77790, 106.70090')]) {
    await addRecentDestination(place);
  }
  // Added last, so it is on top. Of the first three places, this one and the second have
  // coordinates for a label, which makes two lookups. The place three steps away is fourth.
  await addRecentDestination({ ...HOME, label: '10.77690, 106.70090' });
  // This read still returns the old label, but it starts the lookups.
  expect(labels(await getRecentDestinations())[0]).toBe('10.77690, 106.70090');
  // Stored while the lookups are under way. Writing back the list read before them would lose it.
  await addRecentDestination(farther(5));
  await settle();
  expect(labels(await getRecentDestinations())).toEqual([
    'Nơi 5',
    '1 Pasteur',
    '10.77790, 106.70090',
    'Nơi 2',
    '10.77990, 106.70090',
  ]);
  expect(requests).toHaveLength(2); // the fourth place is not looked up, and the failed lookup is not repeated yet
  // Exactly the pause after a failure. 'Nơi 5' has moved the failed place down to third, so it is
  // just among those looked up again: the third request.
  jest.advanceTimersByTime(300_000);
  await getRecentDestinations();
  await settle();
  expect(requests).toHaveLength(3);
});

test('an account can have one home and several places of work, but ten favourites at most', async () => {
  const { saveFavoriteDestination, updateFavoriteDestination, getFavoriteDestinations } = await startApp();
  await saveFavoriteDestination('home', HOME);
  for (let steps = 1; steps <= 8; steps++) {
    // The faked clock stands still by itself, and all these places would be saved at the same
    // moment.
    jest.advanceTimersByTime(1);
    await saveFavoriteDestination('work', farther(steps));
  }
  // Started together on purpose: each change has to build on the list that the other has written.
  // The new home replaces the old one, so with eight places of work and 'leisure' there are ten.
  await Promise.all([saveFavoriteDestination('home', farther(20)), saveFavoriteDestination('leisure', farther(30))]);
  expect(labels(await getFavoriteDestinations()).slice(0, 3)).toEqual(['Nơi 30', 'Nơi 20', 'Nơi 8']);

  await expect(saveFavoriteDestination('work', HOME)).rejects.toThrow('FAVORITES_FULL');
  // Works on a full list, because it replaces the home instead of adding a place.
  const [first, second] = await saveFavoriteDestination('home', HOME);
  expect([first, second]).toMatchObject([{ id: 'home', ...HOME }, { kind: 'leisure' }]);

  // The place keeps its id, kind and rank. Only position and label change, and the label is
  // trimmed.
  await updateFavoriteDestination(second.id, { ...farther(40), label: ' Biển ' });
  expect((await getFavoriteDestinations())[1]).toMatchObject({ id: second.id, kind: 'leisure', label: 'Biển' });
});

test('broken lists read as empty, broken entries are left out, and only favourites report a failed save', async () => {
  const { storage, testDevice, getRecentPickups, getFavoriteDestinations, addRecentPickup, saveFavoriteDestination } =
    await startApp();
  // Only the first entry is whole. The others lack a position, are no object or have a text as
  // latitude.
  await storage.set('recent_pickups', JSON.stringify([HOME, { label: 'x' }, null, { ...HOME, lat: '1' }]));
  await storage.set('favorite_destinations', '{');
  expect(await getRecentPickups()).toEqual([HOME]);
  expect(await getFavoriteDestinations()).toEqual([]);

  testDevice.set('storageWrites', 'fail');
  // Has to resolve although nothing is stored: a rejection here would fail the test.
  await addRecentPickup(farther(1));
  await expect(saveFavoriteDestination('home', HOME)).rejects.toThrow();
  testDevice.set('storageWrites', undefined);
  // A failed change must not block the queue for the ones after it.
  expect(await saveFavoriteDestination('home', HOME)).toHaveLength(1);
});

test.each(['fail', 'hang'] as const)(
  'no favourite is lost while the phone’s storage does not answer: %s',
  async (fault) => {
    const { testDevice, saveFavoriteDestination, getFavoriteDestinations } = await startApp();
    await saveFavoriteDestination('home', HOME);
    testDevice.set('storageReads', fault);
    // The expectation is attached before the clock moves, so that the rejection finds a handler.
    // With 'hang' the save has to give up within the five seconds below.
    const saved = expect(saveFavoriteDestination('work', farther(1))).rejects.toThrow();
    await jest.advanceTimersByTimeAsync(5_000);
    await saved;
    testDevice.set('storageReads', undefined);
    await settle();
    // Had the failed read counted as an empty list, the save would have overwritten this place.
    expect(labels(await getFavoriteDestinations())).toContain(HOME.label);
  },
);

test('each account on a phone has its own places, and deleting an account removes only those', async () => {
  const app = await startApp();
  const seen = async () => [
    labels(await app.getRecentPickups()),
    labels(await app.getRecentDestinations()),
    labels(await app.getFavoriteDestinations()),
  ];
  const keep = async (label: string) => {
    await app.addRecentPickup({ ...HOME, label });
    await app.addRecentDestination({ ...HOME, label });
    await app.saveFavoriteDestination('home', { ...HOME, label });
  };
  await keep('Nhà An');
  app.signIn('binh');
  expect(await seen()).toEqual([[], [], []]);
  await keep('Nhà Bình');
  expect(await seen()).toEqual([['Nhà Bình'], ['Nhà Bình'], ['Nhà Bình']]);

  app.signIn('an');
  expect(await seen()).toEqual([['Nhà An'], ['Nhà An'], ['Nhà An']]);
  // `deletePlaces` goes by the account it is given, not by the one signed in, so 'binh' must lose
  // nothing.
  app.signIn('binh'); // before the server has answered the deletion
  await app.deletePlaces('an');
  // Looks at the raw storage, because the lists would hide the places of 'an' from 'binh' in
  // either case.
  expect(JSON.stringify(await app.storage.getMany(KEYS))).not.toContain('Nhà An');
  expect(await seen()).toEqual([['Nhà Bình'], ['Nhà Bình'], ['Nhà Bình']]);
});

test.each(['the first look at them', 'the sign-out'])(
  'places without an owner go to the account that is signed in at %s',
  async (at) => {
    const app = await startApp();
    // Has no `account`, which is what marks a place without an owner.
    const favorite = { id: 'home', kind: 'home', ...HOME, updatedAt: 1 };
    await app.storage.set('recent_pickups', JSON.stringify([HOME]));
    await app.storage.set('favorite_destinations', JSON.stringify([favorite]));
    const read = async () => [await app.getRecentPickups(), await app.getFavoriteDestinations()];

    if (at === 'the sign-out') await app.claimPlaces();
    else expect(await read()).toEqual([[HOME], [favorite]]);
    // After a read, the claim is still being written. If 'binh' signed in before it was done, the
    // places would still have no owner and show up for him too.
    await settle();
    app.signIn('binh');
    expect(await read()).toEqual([[], []]);
    app.signIn('an');
    // The equality also shows that the stored `account` is removed before places are handed out.
    expect(await read()).toEqual([[HOME], [favorite]]);
  },
);
