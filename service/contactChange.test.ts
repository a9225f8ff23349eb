// The apps change a phone number or an e-mail address, although answers get lost and the app is closed.

import { secureStorage } from '@/platform/secureStorage';
import { storage } from '@/platform/storage';
import { testDevice } from '@/platform/testDevice';
import { startTestService } from './testClient.ts';

const PHONES = { rider: '0901234567', driver: '0907654321' };
const TARGETS = { phone: '0988888888', email: 'minhanh.moi@gmail.com' };
const CODE = '123456';
const PROOF = '/uploads/phone-change/sim.jpg';

type Role = keyof typeof PHONES;
type Kind = keyof typeof TARGETS;

let service: Awaited<ReturnType<typeof startTestService>>;
/**
 * The budget for storage writes of the app that is running or about to start. openApp replaces it,
 * and storeOf reads it when it wraps a store.
 */
let openProcess = newProcess(Number.POSITIVE_INFINITY);

beforeAll(async () => {
  for (const print of ['log', 'warn'] as const) jest.spyOn(console, print).mockImplementation(() => {});
  // What is stored on the phone stays when the app is started again.
  jest.doMock('@/platform/storage', () => ({ storage: storeOf(storage) }));
  jest.doMock('@/platform/secureStorage', () => ({ secureStorage: storeOf(secureStorage) }));
  // If the outcome of a change is unknown, the app asks again after ten seconds. By then, the tests are over.
  jest.doMock('@/core/screen/setForegroundTimeout', () => ({ setForegroundTimeout: () => () => {} }));
  service = await startTestService();
});
// The phone's storage and the service's data are cleared together. Otherwise a stored session
// could point to an account state that is gone.
beforeEach(async () => {
  testDevice.reset();
  await service.reset();
});
afterAll(() => service.stop());

/** One run of the app. It is closed after so many writes to the phone's storage: later ones are lost. */
function newProcess(writes: number) {
  let end = () => {};
  // The promise runs its function at once, so `end` is already the real resolver when the object
  // below is built.
  const ended = new Promise<void>((resolve) => {
    end = resolve;
  });
  return { writesLeft: writes, hasEnded: false, ended, end };
}

function storeOf<Store extends object>(store: Store): Store {
  // Taken when the store is wrapped, not at each call. An app started earlier thus keeps its own
  // used-up budget and cannot write on the budget of the next one.
  const process = openProcess;
  const calls = Object.entries(store).map(([name, call]) => {
    const run = (...values: unknown[]) => {
      // Reads are free and go on working. A call whose name does not start with 'get' counts as a
      // write.
      if (name.startsWith('get')) return call(...values);
      process.writesLeft -= 1;
      // With a budget of 2, two writes go through and leave 0. The third brings it to -1, is not
      // carried out and ends the process. With a budget of 0, the first write is already lost.
      if (process.writesLeft >= 0) return call(...values);
      process.hasEnded = true;
      process.end();
      // A promise that never settles stops the code that awaits it, as closing the app would. A
      // rejection would instead let the app handle an error and carry on.
      return new Promise(() => {});
    };
    return [name, run];
  });
  return Object.fromEntries(calls);
}

async function openApp(role: Role, writes = Number.POSITIVE_INFINITY) {
  // Must come before startApp and the imports, since the mocked stores pick up openProcess as they
  // are loaded.
  openProcess = newProcess(writes);
  const process = openProcess;
  await service.startApp();
  // The id decides whether this is the rider's or the driver's app, so it is set before the
  // session and contact modules are imported.
  (await import('@/platform/appInfo')).appInfo.applicationId = `com.kivra.${role}.local`;
  const { fillHooks } = await import('@/core/hooks');
  const { dossierHooks } = await import('@/dossier/dossierHooks');
  fillHooks(dossierHooks);
  const { useAuthStore } = await import('@/core/session/authStore');
  const { getRememberedPhone } = await import('@/core/session/rememberedPhones');
  const { clearOtpRequestCooldown, otpRequestKey } = await import('@/core/signIn/otpRequests');
  const { getContactFieldFlow } = await import('@/account/contact/contactFields');
  const auth = useAuthStore.getState;
  // Restores what an earlier run left in the phone's storage. This is how a second openApp
  // continues the session of the first.
  await auth().hydrate();
  return {
    process,
    auth,
    getRememberedPhone,
    getContactFieldFlow,
    /** As if five minutes had passed: the app can ask for another code. */
    waitForNextCode() {
      // The cooldown is kept by purpose, role and account id, so the profile must be loaded. Both
      // purposes are cleared, whichever kind is being changed.
      const { id = '', role = 'rider' } = auth().profile ?? {};
      for (const purpose of ['phone-change', 'email']) clearOtpRequestCooldown(otpRequestKey(purpose, role, id));
    },
  };
}
type App = Awaited<ReturnType<typeof openApp>>;

async function openSignedIn(role: Role, writes?: number) {
  const app = await openApp(role);
  await app.auth().login(PHONES[role], CODE, role);
  // Signing in happens with an unlimited budget. The limited app is a fresh start on the same
  // storage, so the budget is spent from that start on and not on the login.
  return writes === undefined ? app : openApp(role, writes);
}

/** Presses what the pages offer, until the change is made. */
async function changeContact(app: App, role: Role, kind: Kind): Promise<void> {
  const steps: string[] = [];
  // A round that does not finish adds a step, even when loading failed, so the loop ends after
  // eight of them and the error lists the phases passed through.
  while (steps.length < 8) {
    const flow = app.getContactFieldFlow(role, kind);
    await flow.load();
    const { phase, current, loaded, error } = flow.getState();
    // A closed app ends the work as well, so returning does not prove that the change was made.
    // Callers check that with expectChanged or look at hasEnded.
    if (app.process.hasEnded || phase === 'applied' || current === TARGETS[kind]) return;
    steps.push(error ? `${phase} (${(error as Error).message})` : phase);
    if (!loaded) continue;
    // A sent code is entered, and a change with unknown outcome is retried rather than requested
    // anew. In other phases a new code is requested, after lifting the cooldown that would hold it
    // back.
    if (phase === 'pending') await flow.verify(CODE);
    else if (phase === 'uncertain') await flow.retry();
    else {
      app.waitForNextCode();
      await flow.request(TARGETS[kind], PROOF);
    }
  }
  throw new Error(`The change was not made after these steps: ${steps.join(', ')}`);
}

/**
 * Asks the service first, then the app: a new phone number must also have reached the profile in
 * the store and the number remembered for the next sign-in.
 */
async function expectChanged(app: App, role: Role, kind: Kind) {
  const path = kind === 'phone' ? '/me/' : '/me/private-profile';
  const { body } = await service.send('GET', path, undefined, app.auth().token ?? '');
  expect(body[kind]).toBe(TARGETS[kind]);
  if (kind === 'email') return;
  expect(app.auth().profile?.phone).toBe(TARGETS.phone);
  expect(await app.getRememberedPhone(role)).toBe(TARGETS.phone);
}

/**
 * 'before' means the request never takes effect, 'after' that it does while the app learns nothing
 * useful. Combined with the seven calls below, this makes 28 tests.
 */
const troubles = [
  ['is lost on its way', { cut: 'before' }],
  ['is carried out, but its answer is lost', { cut: 'after' }],
  ['is carried out, but the server stumbles', { cut: 'after', status: 503 }],
  ['is carried out, but its answer is empty', { cut: 'after', status: 200, body: {} }],
] as const;
const writes = [
  ['rider', 'phone', 'POST /me/rider-phone-change/request'],
  ['rider', 'phone', 'POST /me/rider-phone-change/verify'],
  ['driver', 'phone', 'POST /drivers/me/phone-change/verify'],
  ['rider', 'email', 'POST /me/email-verification/request'],
  ['rider', 'email', 'POST /me/email-verification/verify'],
  ['rider', 'email', 'PATCH /me/'],
  ['driver', 'email', 'PATCH /drivers/me/onboarding'],
] as const;

describe.each(writes)('a %s changes their %s, and %s', (role, kind, call) => {
  test.each(troubles)('%s', async (_story, trouble) => {
    const app = await openSignedIn(role);
    const [method, path] = call.split(' ');
    // Planned after the sign-in, so that the trouble meets the change and not the login.
    await service.send('POST', '/__local/answers', { method, path, ...trouble });
    await changeContact(app, role, kind);
    await expectChanged(app, role, kind);
  });
});

test.each([
  ['rider', 'phone'],
  ['driver', 'phone'],
  ['rider', 'email'],
  ['driver', 'email'],
] as const)('wherever the app of a %s is closed, the next start goes on with their %s', async (role, kind) => {
  // The budget grows by one write per round until a round finishes without closing. If the change
  // takes five writes from the app's start, budgets 0 to 4 close it at a different write each, and
  // budget 5 ends the loop.
  for (let writes = 0, isClosed = true; isClosed; writes += 1) {
    await service.reset();
    testDevice.reset();
    const closed = await openSignedIn(role, writes);
    // After a lost write changeContact may wait forever, so the end of the process has to be able
    // to win the race.
    await Promise.race([changeContact(closed, role, kind), closed.process.ended]);
    isClosed = closed.process.hasEnded;

    // The storage is not reset here: this start must cope with whatever the closed app managed to
    // write.
    const app = await openApp(role);
    if (!app.auth().token) {
      // A user who must sign in again is offered the number of their account.
      await app.auth().login((await app.getRememberedPhone(role)) ?? '', CODE, role);
    }
    await changeContact(app, role, kind);
    await expectChanged(app, role, kind);
  }
});

test('a user who signs in on another phone can continue there, with the code that was sent', async () => {
  const first = await openSignedIn('rider');
  const started = first.getContactFieldFlow('rider', 'phone');
  await started.load();
  await started.request(TARGETS.phone, PROOF);

  testDevice.reset(); // another phone
  const second = await openSignedIn('rider');
  await changeContact(second, 'rider', 'phone');
  await expectChanged(second, 'rider', 'phone');
  // The first phone still believes that its change is pending. Its late code must neither succeed
  // nor leave the flow busy, and it goes on showing the old number.
  await started.verify(CODE);
  expect(started.getState()).toMatchObject({ phase: 'pending', current: PHONES.rider, busy: false });
  const { body: requests } = await service.send('GET', '/__local/requests');
  // Apps of earlier tests may still send requests. Their sessions have ended, so they are refused.
  const accepted = (path: string) =>
    requests.filter(
      (request: { path: string; status: number }) => request.path.endsWith(path) && request.status === 200,
    );
  // One accepted request shows that the second phone used the code already sent, and one accepted
  // verify that the first phone's late attempt was refused.
  expect(accepted('/request')).toHaveLength(1);
  expect(accepted('/verify')).toHaveLength(1);
});
