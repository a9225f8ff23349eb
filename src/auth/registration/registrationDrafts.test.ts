/*
 * Tests how sign-up drafts are stored, queued, expired and removed with their photos, and what
 * happens if the storage fails. Everything runs on the test device and a fake clock, so a test
 * moves time itself, both for the 24 hour limit and for the 300 ms typing pause. Device and clock
 * start afresh before each test.
 */
import { readDriverRegistrationAttempt, saveDriverRegistrationAttempt } from '@/core/signIn/driverRegistrationAttempt';
import type { DriverApplication } from '@/core/signIn/registrationRequests';
import { documentsFolder, fileInfo, makeFolder, writeText } from '@/platform/files';
import { storage } from '@/platform/storage';
import { testDevice } from '@/platform/testDevice';
import { forgetRegistration } from './forgetRegistration';
import {
  clearSubmittedRegistrationDraft,
  deleteRegistrationDraft,
  draftKeyOf,
  loadRegistrationDraft,
  queueRegistrationDraftSave,
  saveRegistrationDraft,
  storageKey,
} from './registrationDrafts';

const FORM = 'rider:0901234567';
const HOUR = 3_600_000;

beforeEach(() => {
  testDevice.reset();
  jest.useFakeTimers({ now: 1_800_000_000_000 });
});
afterEach(() => jest.useRealTimers());

test('a half filled form comes back for 24 hours', async () => {
  await saveRegistrationDraft(FORM, { applicantName: 'An' });
  // The limit is inclusive: at exactly 86,400,000 ms the draft still counts, and one millisecond
  // later loading it also removes it.
  jest.setSystemTime(Date.now() + 24 * HOUR);
  expect(await loadRegistrationDraft(FORM)).toEqual({ applicantName: 'An' });
  jest.setSystemTime(Date.now() + 1);
  expect(await loadRegistrationDraft(FORM)).toBeUndefined();
  expect(await storage.get(storageKey(FORM))).toBeNull();
});

test('quick changes are stored once, and never replace a later one', async () => {
  // The saves are queued at 0, 100 and 200 ms, and each one cancels the timer before it. Only the
  // last remains, due at 500 ms, so nothing is stored yet at 300 ms.
  for (const applicantName of ['A', 'An', 'Ann']) {
    queueRegistrationDraftSave(FORM, { applicantName });
    await jest.advanceTimersByTimeAsync(100);
  }
  expect(await loadRegistrationDraft(FORM)).toBeUndefined();
  await jest.advanceTimersByTimeAsync(200);
  expect(await loadRegistrationDraft(FORM)).toEqual({ applicantName: 'Ann' });

  queueRegistrationDraftSave(FORM, { applicantName: 'late' });
  // Storing at once cancels the queued save, which would otherwise overwrite 'Anna' 300 ms later.
  await saveRegistrationDraft(FORM, { applicantName: 'Anna' });
  await jest.advanceTimersByTimeAsync(HOUR);
  expect(await loadRegistrationDraft(FORM)).toEqual({ applicantName: 'Anna' });

  queueRegistrationDraftSave(FORM, { applicantName: 'late' });
  // Without the same cancelling here, the timer would bring the deleted draft back.
  await deleteRegistrationDraft(FORM);
  await jest.advanceTimersByTimeAsync(HOUR);
  expect(await loadRegistrationDraft(FORM)).toBeUndefined();
});

test('with an expired draft its photos are deleted, and no other file', async () => {
  const photo = `${documentsFolder}registration-kyc/front.jpg`;
  const other = `${documentsFolder}trip-audio/ride.m4a`;
  for (const file of [photo, other]) {
    await makeFolder(file.slice(0, file.lastIndexOf('/')));
    await writeText(file, 'x');
  }
  // The photo addresses sit at different depths, and null has to be passed over while the value is
  // searched.
  const value = { docs: { id: [photo, { uri: other }] }, phone: null };
  // A time that is not a number counts as expired, whatever the clock says.
  await storage.set(storageKey(FORM), JSON.stringify({ updatedAt: 'yesterday', value }));

  expect(await loadRegistrationDraft(FORM)).toBeUndefined();
  expect(await fileInfo(photo)).toMatchObject({ exists: false });
  expect(await fileInfo(other)).toMatchObject({ exists: true });
});

test('once a number has its account, its form and application are deleted, but not those of another number', async () => {
  const [settled, open] = ['0901234567', '0907654321'];
  for (const phone of [settled, open]) await saveRegistrationDraft(draftKeyOf('driver', phone), { phone });
  await saveDriverRegistrationAttempt({ phone: settled } as DriverApplication, 'basic');
  await forgetRegistration({ role: 'driver', phone: open });
  expect(await readDriverRegistrationAttempt(settled)).not.toBeNull();
  expect(await loadRegistrationDraft(draftKeyOf('driver', settled))).toEqual({ phone: settled });

  await forgetRegistration({ role: 'driver', phone: settled });
  expect(await readDriverRegistrationAttempt(settled)).toBeNull();
  expect(await loadRegistrationDraft(draftKeyOf('driver', settled))).toBeUndefined();
});

test('if the storage fails, only the draft is lost, and the registration goes on', async () => {
  await storage.set(storageKey(FORM), '{half');
  // Parsing throws before the removal is reached, so the broken text is still stored afterwards.
  expect(await loadRegistrationDraft(FORM)).toBeUndefined();
  expect(await storage.get(storageKey(FORM))).toBe('{half');

  testDevice.set('storageWrites', 'hang');
  let isDone = false;
  // Awaiting this here would block the test before it can move the clock, so a flag records the
  // end.
  void clearSubmittedRegistrationDraft(FORM, []).then(() => {
    isDone = true;
  });
  await jest.advanceTimersByTimeAsync(3_500);
  expect(isDone).toBe(true);

  testDevice.set('storageReads', 'hang');
  // Started before the clock moves and awaited only afterwards, for the same reason.
  const draft = loadRegistrationDraft(FORM);
  await jest.advanceTimersByTimeAsync(3_500);
  expect(await draft).toBeUndefined(); // the form opens empty
});
