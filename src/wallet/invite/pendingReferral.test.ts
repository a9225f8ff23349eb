/*
 * Tests the store of the one pending referral code and the rules about its owner: nobody yet, a
 * phone number, or an account. An opened link saves a code, a registration claims or ends it, and
 * reading it for binding hands it over to the account. What a registration sent is remembered
 * separately, with its time, until the binding is read or the registration is refused. Where an
 * owner would hide the code, the tests read the storage key itself.
 */
import { storage } from '@/platform/storage';
import { testDevice } from '@/platform/testDevice';
import { PENDING_INVITE_KEY } from './inviteCodes';
import {
  accountAsOwner,
  clearMatchingReferral,
  clearRegistrationReferralSubmission,
  latestRegistrationReferralLink,
  readPendingReferral,
  readReferralForBinding,
  readRegistrationReferral,
  readRegistrationReferralSubmission,
  rememberRegistrationReferral,
  saveDeferredRegistrationReferral,
  savePendingReferral,
  subscribeRegistrationReferralLink,
} from './pendingReferral';

const AN = '0901000001';
const BINH = '0901000002';
const accountOf = (phone: string) => ({ id: `account of ${phone}`, phone });
/**
 * Stands for a caller that has not given up; the functions ask it before they change anything.
 */
const always = () => true;

beforeEach(() => testDevice.reset());

test('a link opened before the registration fills the form and is bound after it', async () => {
  const opened: unknown[] = [];
  // Notes the link that a form would see at each notice: first the opened one, then undefined once
  // a number has claimed it.
  const stop = subscribeRegistrationReferralLink(() => opened.push(latestRegistrationReferralLink()));

  await savePendingReferral('ab12', 500);
  expect(await readRegistrationReferral(AN)).toEqual({ code: 'ab12', linkOpenedAt: 500 });

  // Here the spelling does not matter: AB12 claims the pending `ab12`, which keeps its stored
  // form.
  await rememberRegistrationReferral(AN, 'AB12', always);
  expect(await readRegistrationReferral(BINH)).toMatchObject({ code: null }); // The code now belongs to An's number.
  expect(await readPendingReferral()).toBeNull();
  expect(opened).toEqual([{ code: 'ab12', linkOpenedAt: 500 }, undefined]);
  stop();

  expect(await readReferralForBinding(accountOf(BINH), always)).toBeNull();
  // This read also makes the account the owner, which is why the clearing below names the account
  // and not the number.
  expect(await readReferralForBinding(accountOf(AN), always)).toBe('ab12');
  expect(await readRegistrationReferralSubmission(AN)).toBeNull();

  const owner = accountAsOwner(accountOf(AN).id);
  await clearMatchingReferral('AB12', owner, always); // A code in another spelling counts as another code.
  expect(await storage.get(PENDING_INVITE_KEY)).toBe('ab12');
  await clearMatchingReferral('ab12', owner, always);
  expect(await storage.get(PENDING_INVITE_KEY)).toBeNull();
});

// What the user finally sent decides: an emptied field drops the pending code just as another code
// does.
test.each([
  ['with another code', 'OTHER'],
  ['without a code', ''],
])('a registration %s ends the pending code', async (_, sent) => {
  await savePendingReferral('AB12', 500);
  await rememberRegistrationReferral(AN, sent, always);
  expect(await storage.get(PENDING_INVITE_KEY)).toBeNull();
});

test('a registration does not touch the code that belongs to another number', async () => {
  await savePendingReferral('AB12', 500, BINH);
  // A link that already belongs to a number is not offered to forms in general.
  expect(latestRegistrationReferralLink()).toBeUndefined();
  await rememberRegistrationReferral(AN, 'CD34', always);
  expect(await readRegistrationReferral(BINH)).toMatchObject({ code: 'AB12' });
});

test.each([
  ['before', -1, null],
  ['after', 1, 'AB12'],
])('a link opened %s the registration with another code: bound is %s %s', async (_, laterMs, bound) => {
  const first = await rememberRegistrationReferral(AN, 'CD34', always);
  // One millisecond before the registration, the link is older than the user's choice of CD34 and
  // is dropped. One millisecond after it, the link is newer and must survive, even though the same
  // registration is sent once more.
  await savePendingReferral('AB12', (first?.sentAt ?? 0) + laterMs);
  // The first answer was lost, so the same registration is sent again.
  await rememberRegistrationReferral(AN, 'CD34', always);
  expect(await readReferralForBinding(accountOf(AN), always)).toBe(bound);
  expect(await storage.get(PENDING_INVITE_KEY)).toBe(bound);
  expect(await readRegistrationReferralSubmission(AN)).toBeNull();
});

test('a finished registration is forgotten, even if the pending code belongs to another number', async () => {
  await savePendingReferral('AB12', 500, BINH);
  await rememberRegistrationReferral(AN, '', always);
  // Null for this account, but the read still removes what its registration had remembered. The
  // other number's code stays untouched.
  expect(await readReferralForBinding(accountOf(AN), always)).toBeNull();
  expect(await readRegistrationReferralSubmission(AN)).toBeNull();
  expect(await readReferralForBinding(accountOf(BINH), always)).toBe('AB12');
});

test('a refused registration forgets only its own code', async () => {
  const first = await rememberRegistrationReferral(AN, 'CD34', always);
  if (!first) throw new Error('nothing was remembered');
  // One millisecond off counts as another submission, so a late refusal of an earlier one cannot
  // remove a newer one.
  await clearRegistrationReferralSubmission({ ...first, sentAt: first.sentAt - 1 });
  expect(await readRegistrationReferralSubmission(AN)).toEqual(first);
  await clearRegistrationReferralSubmission(first);
  expect(await readRegistrationReferralSubmission(AN)).toBeNull();
});

test('a code found on the phone is used once, and never replaces another one', async () => {
  // A refused save does not use the code up: the same code is accepted in the next step.
  expect(await saveDeferredRegistrationReferral(AN, 'AB12', 'clipboard', () => false)).toBe(false);
  expect(await saveDeferredRegistrationReferral(AN, 'AB12', 'clipboard', always)).toBe(true);
  // CD34 is turned down because AB12 is pending. That does not use CD34 up either, so it is
  // accepted at the end.
  expect(await saveDeferredRegistrationReferral(AN, 'CD34', 'clipboard', always)).toBe(false);
  await clearMatchingReferral('AB12', AN, always);
  // AB12 was used before, so it is turned down even after it was cleared and although it now comes
  // from the other source.
  expect(await saveDeferredRegistrationReferral(AN, 'AB12', 'play', always)).toBe(false);
  expect(await saveDeferredRegistrationReferral(AN, 'CD34', 'play', always)).toBe(true);
});

test('if the caller has given up, nothing changes', async () => {
  await savePendingReferral('AB12', 500);
  expect(await rememberRegistrationReferral(AN, 'CD34', () => false)).toBeNull();
  expect(await readReferralForBinding(accountOf(AN), () => false)).toBeNull();
  await clearMatchingReferral('AB12', AN, () => false);
  // `readPendingReferral` gives only a code without an owner, so this also shows that none of the
  // calls claimed it.
  expect(await readPendingReferral()).toBe('AB12');
});

test('a submission of an older app version moves to its number, but does not replace a newer one', async () => {
  const old = { phone: AN, code: 'OLD', sentAt: 1 };
  const leaveOld = () => storage.set('rider_registration_submitted_referral', JSON.stringify(old));
  await leaveOld();
  // Reading for another number returns nothing and leaves the old entry in place, as the next read
  // shows.
  expect(await readRegistrationReferralSubmission(BINH)).toBeNull();
  expect(await readRegistrationReferralSubmission(AN)).toEqual(old);

  const newer = await rememberRegistrationReferral(AN, 'NEW', always);
  await leaveOld();
  expect(await readRegistrationReferralSubmission(AN)).toEqual(newer);
});

test('if the storage fails, its caller gets the error and the next caller is served', async () => {
  testDevice.set('storageWrites', 'fail');
  await expect(savePendingReferral('AB12')).rejects.toThrow();
  testDevice.set('storageWrites', undefined);
  // The tasks of this store run one after another, so a failed one must not keep the next from
  // starting.
  await savePendingReferral('CD34');
  expect(await readPendingReferral()).toBe('CD34');
});

// This test must be the last: the hanging storage blocks every later task.
test('a storage that hangs does not block a registration', async () => {
  jest.useFakeTimers();
  testDevice.set('storageReads', 'hang');
  // The expectation is attached before the clock moves; otherwise the rejection would come while
  // nobody handles it.
  const registering = expect(rememberRegistrationReferral(AN, 'AB12', always)).rejects.toThrow();
  // Well beyond the wait that the registration allows: it must end with an error within this time
  // instead of hanging.
  await jest.advanceTimersByTimeAsync(60_000);
  await registering;
  jest.useRealTimers();
});
