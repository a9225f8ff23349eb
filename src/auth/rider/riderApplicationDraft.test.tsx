/*
 * Checks how the rider's form is put together from a stored draft, an opened invite link and a
 * code already sent with a registration. Each case stores its sources and reads the form back
 * through restoreRiderForm, and the reset before each test keeps them apart.
 */
import { testDevice } from '@/platform/testDevice';
import { rememberRegistrationReferral, savePendingReferral } from '@/wallet/invite/pendingReferral';
import { saveRegistrationDraft } from '../registration/registrationDrafts';
import { type RiderForm, registrationDraft, restoreRiderForm } from './riderApplicationDraft';

const PHONE = '0901234567';
const KEY = `rider:${PHONE}`;
const FORM: RiderForm = { phone: PHONE, applicantName: 'An', email: '', referralCode: '', acceptedLegal: true };

/**
 * The signal is never aborted and the form counts as current throughout.
 */
const restore = async () => (await restoreRiderForm(KEY, PHONE, new AbortController().signal, () => true)).form;

beforeEach(() => testDevice.reset());

test('a form is restored as it was left, but a consent only if it was given to the present documents', async () => {
  const left = { ...FORM, email: 'an@gmail.com', referralCode: 'AB12', referralEditedAt: 5 };
  await saveRegistrationDraft(KEY, registrationDraft(left));
  expect(await restore()).toEqual(left);
  // One differing revision is enough to drop the consent, while the other entries stay.
  await saveRegistrationDraft(KEY, { ...registrationDraft(left), termsVersion: '1' });
  expect(await restore()).toEqual({ ...left, acceptedLegal: false });
  // Entries of the wrong type count as missing.
  await saveRegistrationDraft(KEY, { applicantName: 7, referralCode: null, referralEditedAt: 'now' });
  expect(await restore()).toMatchObject({ phone: PHONE, applicantName: '', referralCode: '', acceptedLegal: false });
});

// The later event wins: typed at 100 beats a link from 50, even if the field was emptied, and
// loses to one from 150.
test.each([
  // typed                                           link opened   shown
  [{}, 50, 'LINK'],
  [{ referralCode: 'TYPED', referralEditedAt: 100 }, 50, 'TYPED'],
  [{ referralCode: '', referralEditedAt: 100 }, 50, ''],
  [{ referralCode: '', referralEditedAt: 100 }, 150, 'LINK'],
])('typed %j, an invite link opened at %s: the form shows "%s"', async (typed, openedAt, shown) => {
  await saveRegistrationDraft(KEY, registrationDraft({ ...FORM, ...typed }));
  await savePendingReferral('link', openedAt);
  expect((await restore()).referralCode).toBe(shown);
});

test('the code that was sent with a registration stays, until the user types another one', async () => {
  await rememberRegistrationReferral(PHONE, 'SENT', () => true);
  // This link is newer than the sent code and still must not replace it.
  await savePendingReferral('link', Date.now() + 1_000);
  expect((await restore()).referralCode).toBe('SENT');
  const later = { referralCode: 'TYPED', referralEditedAt: Date.now() + 5_000 };
  await saveRegistrationDraft(KEY, registrationDraft({ ...FORM, ...later }));
  expect((await restore()).referralCode).toBe('TYPED');
});
