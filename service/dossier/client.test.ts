// The app's own requests against this service.
import { serviceForTests } from '../testClient.ts';

const DRIVER = '0907654321';
/**
 * Nothing keeps the controller, so this signal is never aborted. The app's functions just expect
 * one.
 */
const { signal } = new AbortController();

const service = serviceForTests();

/**
 * The app's modules are imported after startApp, so that they find the driver variant already set
 * up. The login comes last and gives the calls below their session.
 */
async function startDriver() {
  await service.startApp({ appVariant: 'driver' });
  const { useAuthStore } = await import('@/core/session/authStore');
  const { driverOnboardingService } = await import('@/dossier/data/driverOnboardingService');
  const { driverDossierSubmissionWasSaved } = await import('@/dossier/data/dossierSubmission');
  await useAuthStore.getState().login(DRIVER, '123456', 'driver');
  return { ...driverOnboardingService, driverDossierSubmissionWasSaved };
}

/**
 * Acts as the operator on this driver's dossier, without going through the app.
 */
const play = (step: object) =>
  service.send('POST', `/__local/driver-dossiers/${DRIVER}/play`, { as: 'operator', ...step });

test('the app recognises changes that were sent without an answer, even after an operator has decided on them', async () => {
  const app = await startDriver();
  const before = await app.getMine(signal);
  const address = before?.fields.find(({ key }) => key === 'address');
  if (!before || !address) throw new Error('The driver has no dossier with an address.');
  const changes = [{ fieldKey: 'address', fingerprint: address.fingerprint, value: '9 Hai Bà Trưng' }];
  const submission = { revision: before.revision, changes };
  // Reads the dossier anew each time and lets the app's own function decide whether the submission
  // is in it. Without a dossier, nothing counts as saved.
  const isSaved = async () => {
    const view = await app.getMine(signal);
    return view !== null && app.driverDossierSubmissionWasSaved(view, submission);
  };
  // The app sees the same failure in both cases; the difference is whether the service had stored
  // the change by then.
  const lose = (cut: 'before' | 'after') =>
    service.send('POST', '/__local/answers', { method: 'PATCH', path: '/drivers/me/onboarding', cut });

  await lose('before');
  await expect(app.resubmit(before.revision, changes, signal)).rejects.toThrow();
  expect(await isSaved()).toBe(false);
  // The same revision still works here, because the first attempt never changed the dossier.
  await lose('after');
  await expect(app.resubmit(before.revision, changes, signal)).rejects.toThrow();
  expect(await isSaved()).toBe(true);
  // A rejection changes the status of the field, yet the app must still recognise its own
  // submission.
  await play({ step: 'reject', keys: ['address'] });
  expect(await isSaved()).toBe(true);
  // The saved attempt has raised the revision, so the same request is now outdated and gets 409
  // instead of being stored twice.
  await expect(app.resubmit(before.revision, changes, signal)).rejects.toMatchObject({ response: { status: 409 } });
});

test('a driver proves the phone number, and a driver without a dossier gets null', async () => {
  const app = await startDriver();
  // Takes the proof away first, so that the code has something to prove.
  await play({ step: 'set', view: { phoneVerified: false } });
  const { challenge = '' } = await app.requestPhoneOtp(signal);
  // The second request must return the same challenge, or the code for the first would be useless.
  expect(await app.requestPhoneOtp(signal)).toMatchObject({ challenge }); // pressed twice
  expect(await app.verifyPhoneOtp(challenge, '123456', signal)).toMatchObject({ phoneVerified: true });

  const samples = await app.getDocumentSamples('bike', signal);
  expect(samples).toContainEqual({
    documentKey: 'licenseFront',
    images: [{ id: 'license-front', label: 'Bằng lái mặt trước' }],
  });
  await play({ step: 'remove' });
  // The service answers 404 without a dossier; the app turns that into null.
  expect(await app.getMine(signal)).toBeNull();
});

test.each(['bike', 'car'] as const)('the forms know how many samples there are for a %s', async (category) => {
  const app = await startDriver();
  const { countOfSamples } = await import('@/dossier/data/sampleImages');
  for (const { documentKey, images } of await app.getDocumentSamples(category, signal)) {
    // The key stands on both sides so that a failure names the document whose count is wrong.
    expect([documentKey, countOfSamples([documentKey])]).toEqual([documentKey, images.length]);
  }
});
