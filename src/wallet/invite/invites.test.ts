/*
 * Tests the way of an invite code from an address, a typed or a pasted text, through a reopened
 * form, to its binding by `tryBindPendingInvite`. The binding tests use a scripted server and look
 * at the requests sent, the code left in the storage and the alert shown. They start with the
 * account a1 signed in and AB12 pending. The rule behind them is that a code leaves the storage
 * only after the server has decided on it for the account still signed in.
 */
import { scriptServer } from '@/core/api/scriptedServer';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { storage } from '@/platform/storage';
import { testDevice } from '@/platform/testDevice';
import { tryBindPendingInvite } from './bindPendingInvite';
import {
  normalizeReferralCodeInput,
  PENDING_INVITE_KEY,
  parseInviteFromClipboard,
  restoreRegistrationReferralCode,
} from './inviteCodes';
import { parseInviteFromUrl, parseVoucherFromUrl } from './inviteLinks';
import { latestRegistrationReferralLink, readRegistrationReferral, savePendingReferral } from './pendingReferral';

const PHONE = '0901234567';
/**
 * Reads the storage directly, because the functions of `pendingReferral` would hide a code that
 * belongs to someone else.
 */
const waitingCode = () => storage.get(PENDING_INVITE_KEY);

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
});
afterEach(() => jest.useRealTimers());

// In `ab%31` the `%31` decodes to 1, which gives AB1. A bare `/driver` is not taken for a code. In
// `?code=b&voucher=a` the voucher wins because the parser's list of keys sets the order, not the
// address. `%E0%A4%A` cannot be decoded, so the first such row falls back to `invite=ok1`, and the
// second has nothing left. The 33 letters are one more than a code may have.
test.each([
  // address                                          invite   voucher
  ['kivra://invite/ab12', 'AB12', null],
  ['https://zuvo.example/invite/ab%31?x=1', 'AB1', null],
  ['https://zuvo.example/invite/driver/xy9', 'XY9', null],
  ['https://zuvo.example/invite/driver', null, null],
  ['https://zuvo.example/invite/driver?driver=xy9', 'XY9', null],
  ['kivra-driver://open?driverInvite=q7', 'Q7', null],
  ['https://zuvo.example/invite/AB12?voucher=sum5', 'AB12', 'SUM5'],
  ['https://zuvo.example/invite/AB12?ref=sum5', 'AB12', null],
  ['https://zuvo.example/?ref=sale', null, 'SALE'],
  ['https://zuvo.example/?code=b&voucher=a', null, 'A'],
  ['https://zuvo.example/invite/%E0%A4%A?invite=ok1', 'OK1', null],
  ['https://zuvo.example/?invite=%E0%A4%A', null, null],
  // Without its hyphen, the code could be another user's "MINHANH".
  ['https://zuvo.example/invite/minh-anh', null, null],
  [`kivra://invite/${'a'.repeat(33)}`, null, null],
  ['', null, null],
])('%s invites with %s and gives the voucher %s', (address, invite, voucher) => {
  // Both parsers read the same address, which shows that a code of one kind is not also taken for
  // the other.
  expect(parseInviteFromUrl(address)).toBe(invite);
  expect(parseVoucherFromUrl(address)).toBe(voucher);
});

test('a code can be typed, or pasted as the invite page copied it', () => {
  expect(parseInviteFromClipboard('  kivra_local_invite:abc123  ')).toBe('ABC123');
  expect(parseInviteFromClipboard('KIVRA_INVITE:ABC123')).toBeNull(); // The prefix is that of another build.
  expect(parseInviteFromClipboard('KIVRA_LOCAL_INVITE:ABC-123')).toBeNull();
  expect(normalizeReferralCodeInput('KIVRA_LOCAL_INVITE:abc123')).toBe('ABC123');
  // Typed text is corrected, unlike a code in a link: the space, the hyphen and the đ drop out.
  expect(normalizeReferralCodeInput('ab c-1đ')).toBe('ABC1');
  expect(normalizeReferralCodeInput('HOA٢٥')).toBe('HOA25'); // Some keyboards type other digits than 0–9.
  expect(normalizeReferralCodeInput('x'.repeat(40))).toHaveLength(32);
});

// In the first row 200 is later than 100, so the link wins. A field emptied at 100 stays empty
// against a link from 50. A missing edit time counts as 0, so 50 wins over it. In the last row
// nothing was typed, so the link's code is shown although 0 is not later than 0.
test.each([
  // typed    at         opened at   shown
  ['OLD', 100, 200, 'NEW'],
  ['OLD', 100, 50, 'OLD'],
  ['', 100, 50, ''],
  ['', undefined, 50, 'NEW'],
  [undefined, undefined, 0, 'NEW'],
])(
  'typed "%s" at %s, a link opened at %s: the form shows "%s"',
  (referralCode, referralEditedAt, linkOpenedAt, shown) => {
    // In small letters, to show that the link's code is normalized before the form gets it.
    const link = { code: 'new', linkOpenedAt };
    expect(restoreRegistrationReferralCode({ referralCode, referralEditedAt }, link)).toBe(shown);
  },
);

describe('binding a pending code to the account', () => {
  beforeEach(async () => {
    useAuthStore.setState({ token: 't1', profile: { id: 'a1', role: 'rider', phone: PHONE } });
    // Saved without a phone number, so the code belongs to nobody until an account or a
    // registration takes it.
    await savePendingReferral('AB12', 1);
  });
  afterEach(async () => {
    useAuthStore.setState({ token: null, profile: null });
    // Closes the alert and lets its waits run out, so that it is not still open in the next test.
    if (shownAlert()) pressAlert('Đóng');
    await jest.advanceTimersByTimeAsync(1_000);
  });

  test('two attempts at the same time send one request', async () => {
    const server = scriptServer({ 'POST /me/bind-referral': { data: { commissionEligible: true } } });
    // The second call finds `running` with the same account, session and code, and waits for that
    // attempt instead of sending its own request.
    await Promise.all([tryBindPendingInvite(), tryBindPendingInvite()]);
    expect(server.requests.map(({ body }) => body)).toEqual([{ code: 'AB12' }]);
    expect(await waitingCode()).toBeNull();
    expect(shownAlert()).toMatchObject({ title: 'Đã gắn mã giới thiệu' });
  });

  // ALREADY_BOUND ends the code without an alert, even though the server sent a text. For INVALID
  // the server's text replaces the app's, and for INACTIVE the app's own text is shown because
  // none was sent.
  test.each([
    ['ALREADY_BOUND', 'Đã gắn rồi.', null],
    ['INVALID', 'Mã này đã hết hạn.', 'Mã này đã hết hạn.'],
    ['INACTIVE', undefined, 'Mã này hiện không hoạt động. Liên hệ admin để biết thêm.'],
  ])('the refusal %s ends the code', async (code, error, message) => {
    scriptServer({ 'POST /me/bind-referral': { status: 409, data: { code, error } } });
    await tryBindPendingInvite();
    expect(await waitingCode()).toBeNull();
    // `bind` starts the alert without waiting for it, so it may need another turn to appear.
    await jest.advanceTimersByTimeAsync(0);
    expect(shownAlert()?.message ?? null).toBe(message);
  });

  // Each of these arrives with a successful status but says nothing about the binding.
  // `bindReferral` has to reject them: `acceptance` would turn even `{}` into a success, and the
  // code would be lost.
  test.each([null, '', {}])(
    'the answer %j is not taken for a success: the code stays, without an alert, and is sent again at the next try',
    async (data) => {
      const server = scriptServer({ 'POST /me/bind-referral': { data } });
      await tryBindPendingInvite();
      expect([await waitingCode(), shownAlert()]).toEqual(['AB12', null]);
      // A refusal without an alert: the emptied storage shows that the second try reached the
      // server.
      server.answer('POST /me/bind-referral', { status: 409, data: { code: 'ALREADY_BOUND' } });
      await tryBindPendingInvite();
      expect([await waitingCode(), shownAlert()]).toEqual([null, null]);
    },
  );

  test('a code stays if no answer comes, and an answer after the sign-out shows no alert', async () => {
    const server = scriptServer({ 'POST /me/bind-referral': 'lost' });
    await tryBindPendingInvite();
    expect(await waitingCode()).toBe('AB12');

    // The sign-out happens after the request was sent and before its answer, so the check at the
    // start has already been passed.
    server.answer('POST /me/bind-referral', () => {
      useAuthStore.setState({ token: null, profile: null });
      return { data: {} };
    });
    await tryBindPendingInvite();
    expect(await waitingCode()).toBe('AB12');
    expect(shownAlert()).toBeNull();
  });

  test.each([
    ['by its account', PHONE],
    ['before the sign-in', undefined],
  ])('a code opened %s and sent without an answer stays with the account, not with its number', async (_, opener) => {
    const signIn = (id: string, phone: string) =>
      useAuthStore.setState({ token: `token of ${id}`, profile: { id, role: 'rider', phone } });
    // This later link takes the place of the AB12 saved before each test, so the requests below
    // hold only CD34.
    await savePendingReferral('CD34', 2, opener);
    const server = scriptServer({ 'POST /me/bind-referral': 'lost' });
    await tryBindPendingInvite();
    server.answer('POST /me/bind-referral', { data: { commissionEligible: true } });

    // The first try gave the code to the account a1. A registration with the same number no longer
    // sees it, although no answer came.
    expect(await readRegistrationReferral(PHONE)).toMatchObject({ code: null });
    expect(latestRegistrationReferralLink()).toBeUndefined();
    // Another account with the number that a1 had: it must not receive the code, so the count of
    // requests stays at 1.
    signIn('b2', PHONE);
    await tryBindPendingInvite();
    expect(server.requests).toHaveLength(1);
    // The same account with a new number still owns the code and sends it again.
    signIn('a1', '0912345678');
    await tryBindPendingInvite();
    expect(server.requests.map(({ body }) => body)).toEqual([{ code: 'CD34' }, { code: 'CD34' }]);
    expect(await waitingCode()).toBeNull();
  });

  // `running` is compared by account id, session revision and code, not by phone number, so the
  // second call can join the first.
  test('a phone number that changes while the code is being bound leads to no second request', async () => {
    await savePendingReferral('CD34', 2, PHONE);
    let following: Promise<void> | undefined;
    const server = scriptServer({
      'POST /me/bind-referral': () => {
        useAuthStore.setState({ token: 't2', profile: { id: 'a1', role: 'rider', phone: '0912345678' } });
        // Kept for later and not awaited here: the second call waits for the first one, which
        // itself waits for this answer.
        following = tryBindPendingInvite();
        return { data: { commissionEligible: true }, afterMs: 100 };
      },
    });
    const binding = tryBindPendingInvite();
    // The answer comes only after 100 ms of the fake clock, so awaiting the calls before this step
    // would never end.
    await jest.advanceTimersByTimeAsync(1_000);
    await Promise.all([binding, following]);
    expect(server.requests).toHaveLength(1);
    expect(await waitingCode()).toBeNull();
    expect(shownAlert()).toMatchObject({ title: 'Đã gắn mã giới thiệu' });
  });
});
