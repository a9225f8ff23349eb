/*
 * Opens the personal information page against a scripted server and checks what its rows, its name
 * dialog and the session hold after saves, failures, a change of account and returns. The page
 * needs both the account and the rider review, so openPage scripts both and lets the answers
 * arrive before a test acts. The last two tests skip the screen and call personalInfoRows
 * directly. The auth store and the fake clock are shared and set anew before each test.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, screen } from '@testing-library/react-native';
import { clearAllMemoryReadCaches } from '@/core/api/memoryReadCache';
import { scriptServer } from '@/core/api/scriptedServer';
import { updateActionConnection } from '@/core/network/connectionMonitor';
import type { RiderRoutes } from '@/core/screen/routes';
import { appIs, later, leaveScreen, openScreen, returnToScreen, shownParams } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import type { ContactVerification } from '../contact/useContactVerification';
import type { ProfileReviewField, ProfileReviewView } from '../review/riderReviewModel';
import { aRiderReview } from '../review/testReviews';
import { personalInfoRows } from './personalInfoRows';
import { RiderPersonalInfoScreen } from './RiderPersonalInfoScreen';

const ME = 'GET /me/';
const SAVE = 'PATCH /me/';
const REVIEW = 'GET /me/rider-review';
const account = (name: string) => ({ id: 'rider-1', role: 'rider' as const, phone: '0901234567', name });

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  clearAllMemoryReadCaches();
  useAuthStore.setState({ token: 'token', role: 'rider', profile: account('Lan') });
});
afterEach(() => later(1_000));

/**
 * The script is spread last, so a test may replace either default answer. If it replaces the
 * review, the view argument has no effect.
 */
async function openPage(
  script: Parameters<typeof scriptServer>[0] = {},
  params?: RiderRoutes['RiderPersonalInfo'],
  view: Partial<ProfileReviewView> = {},
) {
  const server = scriptServer({
    [ME]: { data: account('Lan') },
    [REVIEW]: { data: aRiderReview({}, view) },
    ...script,
  });
  await openScreen('RiderPersonalInfo', RiderPersonalInfoScreen, {
    params,
    leadsTo: ['RiderContactEdit', 'Other' as never],
  });
  await later(100);
  return server;
}

const press = (name: string | RegExp) => fireEvent.press(screen.getByRole('button', { name }));
/**
 * Several elements can carry this label, so only the text input counts. The result is undefined
 * while the dialog is closed, which the tests use as the sign that it has gone.
 */
const nameField = () => screen.queryAllByLabelText('Tên hiển thị').find(({ type }) => type === 'TextInput');
const typeName = (name: string) => fireEvent.changeText(nameField() as NonNullable<ReturnType<typeof nameField>>, name);
async function saveName(name: string) {
  await press(/^Tên hiển thị: /);
  await typeName(name);
  await press('Lưu');
  await later(100);
}

test('a wrong name shows an error until it is corrected, and an unchanged name cannot be sent', async () => {
  const server = await openPage({ [SAVE]: { data: account('Lan Anh') } });
  await saveName('  Lan  ');
  expect(screen.getByRole('button', { name: 'Lưu' })).toBeDisabled();
  // Spaces alone count as an empty name, yet the button still reacts, so that the rider is told
  // what is wrong. The name with spaces typed before it is trimmed to the current one and leaves
  // the button disabled.
  await typeName('   ');
  await press('Lưu');
  expect(screen.getByText('Nhập tên hiển thị.')).toBeTruthy();
  expect(server.calls()).not.toContain(SAVE);

  await typeName(' Lan Anh ');
  expect(screen.queryByText('Nhập tên hiển thị.')).toBeNull();
  await press('Lưu');
  await later(100);
  expect(server.requests.find(({ call }) => call === SAVE)?.body).toEqual({ name: 'Lan Anh' });
  expect(nameField()).toBeUndefined();
  expect(useAuthStore.getState().profile?.name).toBe('Lan Anh');
});

// Each row gives the answer to the PATCH, the name that a later read of the account returns, and
// the alert expected. A 502 does not tell whether the server saved, so the account decides: "Lan
// Anh" there closes the dialog, "Lan" keeps it open with the typed name.
test.each([
  ['the account has the new name: done', { status: 502 }, 'Lan Anh', null],
  ['the account has the old name: the rider may try again', { status: 502 }, 'Lan', /^Chưa xác nhận được kết quả/],
  ['the answer holds no account: the rider may try again', { data: {} }, 'Lan', /^Chưa xác nhận được kết quả/],
])('a save without a clear answer: %s', async (_, answer, known, message) => {
  const server = await openPage({ [SAVE]: answer });
  // Set only after the page has opened; otherwise its first read would already return the new name
  // in the first case.
  server.answer(ME, { data: account(known) });
  await saveName('Lan Anh');
  if (message) expect(shownAlert()?.message).toMatch(message);
  else expect(shownAlert()).toBeNull();
  expect(nameField()?.props.value).toBe(message ? 'Lan Anh' : undefined);
  if (message) await act(async () => pressAlert());
});

test('without a connection a name is not sent, and an alert says so after ten seconds', async () => {
  const server = await openPage();
  updateActionConnection('offline');
  await saveName('Lan Anh');
  await later(10_000);
  expect(shownAlert()?.message).toBe('Không kết nối được. Vui lòng kiểm tra mạng rồi thử lại.');
  expect(server.calls()).not.toContain(SAVE);
  // The connection state is set outside the screen, so the test puts it back instead of leaving
  // the app offline.
  updateActionConnection('online');
  await act(async () => pressAlert());
});

test('the save of a name goes on while the user looks at another app', async () => {
  await openPage({ [SAVE]: { data: account('Lan Anh'), afterMs: 2_000 } });
  await saveName('Lan Anh');
  // The answer is due 2 seconds after the request, so it arrives while the app is in the
  // background.
  await appIs('background');
  await later(3_000);
  await appIs('active');
  await later(100);
  expect(nameField()).toBeUndefined();
  expect(useAuthStore.getState().profile?.name).toBe('Lan Anh');
});

test('another account closes the dialog, and does not get the saved name', async () => {
  await openPage({ [SAVE]: { data: account('Lan Anh'), afterMs: 2_000 } });
  await saveName('Lan Anh');
  // The answer for the first rider is still about 1.9 seconds away. When it comes, it must not
  // rename the second one.
  await act(async () => useAuthStore.setState({ token: 'other', profile: { ...account('Bình'), id: 'rider-2' } }));
  await later(3_000);
  expect(nameField()).toBeUndefined();
  expect(useAuthStore.getState().profile?.name).toBe('Bình');
});

test('a rider who wants to book and has no phone number is led to the page for it, once', async () => {
  // The review has no number although the session still holds one. The page has to clear the
  // session's copy as well as open the contact page.
  await openPage({}, { completePhone: true, returnToBooking: true }, { phone: null });
  expect(shownParams()).toEqual({ field: 'phone', returnToBooking: true });
  expect(useAuthStore.getState().profile?.phone).toBe(''); // otherwise that page would offer to change the old number
  await returnToScreen();
  await later(100);
  expect(screen.getByRole('button', { name: 'Số điện thoại: —' })).toBeTruthy();
  // Opened by hand, the contact page gets no returnToBooking: that belongs to the first, automatic
  // visit only.
  await press('Số điện thoại: —');
  expect(shownParams()).toEqual({ field: 'phone' });
});

test('a failed first reading can be tried again; a later one leaves what is shown', async () => {
  const server = await openPage({ [REVIEW]: { status: 400, data: { error: 'Đang bảo trì.' } } });
  expect(shownAlert()?.message).toBe('Đang bảo trì.');
  await act(async () => pressAlert());
  // The good answer is for the retry, the 400 for the read on return.
  server.answer(REVIEW, { data: aRiderReview() }, { status: 400 });
  await press('Thử lại');
  await later(100);
  expect(screen.getByText('THÔNG TIN HỒ SƠ')).toBeTruthy();
  await leaveScreen();
  await returnToScreen();
  await later(100);
  for (const name of ['Thử lại', 'Tên hiển thị: Lan']) expect(screen.getByRole('button', { name })).toBeTruthy();
});

const MOTHER = { emergencyName: 'Mẹ', emergencyPhone: '0911111111' };
/**
 * Without a phone number the contact's text is the name alone.
 */
const FATHER = { emergencyName: 'Ba', emergencyPhone: null };
const NO_CHANGE: ContactVerification = { value: () => undefined, status: () => undefined, phoneReviewWarning: false };

// An approved contact that differs from the proposed one stays as value, and the proposal goes to
// pendingValue or refusedValue. With MOTHER approved and FATHER sent, "Mẹ · 0911111111" is not
// "Ba", so both appear. With nothing approved, the proposal itself is the value and carries the
// status.
test.each<[string, Partial<ProfileReviewField>, object]>([
  ['none', {}, { value: null, editable: true }],
  ['approved', { value: MOTHER, approvedValue: MOTHER, status: 'VERIFIED' }, { value: 'Mẹ · 0911111111' }],
  [
    'new',
    { value: FATHER, status: 'SUBMITTED', editable: false },
    { value: 'Ba', status: 'submitted', editable: false },
  ],
  [
    'another one waiting',
    { value: FATHER, approvedValue: MOTHER, status: 'SUBMITTED' },
    { value: 'Mẹ · 0911111111', pendingValue: 'Ba' },
  ],
  [
    'its removal waiting',
    { value: null, approvedValue: MOTHER, status: 'SUBMITTED' },
    { value: 'Mẹ · 0911111111', pendingValue: 'Gỡ người liên hệ' },
  ],
  [
    'another one refused',
    { value: FATHER, approvedValue: MOTHER, status: 'REJECTED' },
    { value: 'Mẹ · 0911111111', refusedValue: 'Ba' },
  ],
  ['a first one refused', { value: FATHER, status: 'REJECTED' }, { value: 'Ba', status: 'rejected' }],
])('the emergency contact in use stays visible: %s', (_, emergencyContact, row) => {
  // The contact is the fourth row, after name, phone and e-mail. toMatchObject compares only the
  // keys that are given.
  expect(personalInfoRows(aRiderReview({ emergencyContact }), NO_CHANGE)[3]).toMatchObject(row);
});

test('open changes of the phone number and the e-mail address are marked in their rows', () => {
  const rowsWith = (contact: Partial<ContactVerification>) =>
    personalInfoRows(aRiderReview({}, { email: null }), { ...NO_CHANGE, ...contact }).slice(1, 3);
  expect(rowsWith({})).toMatchObject([{ value: '0901234567' }, { status: 'missing', statusLabel: 'Cần bổ sung' }]);
  // The phone has no changed value here, so its row falls back to the number in the review. The
  // same status reads differently in the two rows, because contactStatusLabel also takes the kind
  // of contact.
  const underWay = rowsWith({
    status: () => 'submitted',
    value: (kind) => (kind === 'email' ? 'lan@x.vn' : undefined),
  });
  expect(underWay).toMatchObject([
    { value: '0901234567', statusLabel: 'Đang xác minh' },
    { value: 'lan@x.vn', statusLabel: 'Đang chờ duyệt' },
  ]);
});
