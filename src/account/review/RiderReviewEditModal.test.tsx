/*
 * Drives the edit dialog for the emergency contact against a scripted server, and checks which
 * callback fires and what is posted. Each test opens the dialog on one review, types, presses the
 * button, then reads alerts, inputs and recorded requests. Together they cover an entry that needs
 * no sending, a lost answer, a save that the page learns of first, and a conflict with a newer
 * review.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, render, screen, userEvent } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { appIs, OnScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { RiderReviewEditModal } from './RiderReviewEditModal';
import type { ProfileReviewView } from './riderReviewModel';
import { aRiderReview } from './testReviews';

const READ = 'GET /me/rider-review';
const SEND = 'POST /me/rider-review';
const MOTHER = { emergencyName: 'Mẹ', emergencyPhone: '0911111111' };
/**
 * Serves as the stored refusal and as the server's 422, so the last test must see it vanish before
 * it can show that it came back.
 */
const reason = 'Số này không liên lạc được.';

const closed = jest.fn();
const saved = jest.fn<(view: ProfileReviewView) => void>();
// The mocks are shared by the tests. Without clearing them, a count or an exact list of calls
// would include those of earlier tests.
beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  useAuthStore.setState({ token: 'token', role: 'rider' });
  closed.mockClear();
  saved.mockClear();
});

const contactOf = (view: ProfileReviewView) => view.fields[1];
const dialog = (view: ProfileReviewView) => (
  <RiderReviewEditModal view={view} field={contactOf(view)} onClose={closed} onSaved={saved} />
);
const open = (view: ProfileReviewView) => render(dialog(view), { wrapper: OnScreen });
const type = (label: string, text: string) => fireEvent.changeText(screen.getByLabelText(label), text);
const send = () => userEvent.press(screen.getByRole('button', { name: 'Cập nhật' }));
/**
 * Holds one value per POST, so comparing it with a list of one also proves that nothing was sent
 * twice.
 */
const sentContacts = (server: ReturnType<typeof scriptServer>) =>
  server.requests.filter(({ call }) => call === SEND).map(({ body }) => Object(body).changes[0].value);

test('an unchanged contact closes the dialog, a wrong one shows errors below its fields; neither is sent', async () => {
  const server = scriptServer({});
  await open(aRiderReview());
  await send();
  expect(closed).toHaveBeenCalledTimes(1);

  // The input turns this into 0901234567, the rider's own number here. With a phone but no name
  // the contact is no longer empty, so both parts are checked.
  await type('SĐT người liên hệ', '+84 901 234 567');
  await send();
  expect(shownAlert()?.message).toBe('• Nhập tên người liên hệ.\n• SĐT người liên hệ phải khác số chính.');
  await act(async () => pressAlert('Đóng'));
  expect(screen.getByText('SĐT người liên hệ phải khác số chính.')).toBeTruthy();
  expect(screen.getByLabelText('SĐT người liên hệ').props.value).toBe('0901234567');
  expect(server.calls()).toEqual([]);
});

test('after a lost answer, the next press finds the saved contact and does not send it twice', async () => {
  const view = aRiderReview();
  const arrived = aRiderReview({ emergencyContact: { value: MOTHER, status: 'SUBMITTED' } }, { revision: 2 });
  const server = scriptServer({ [READ]: [{ data: view }, { data: arrived }], [SEND]: { status: 503 } });
  await open(view);
  await type('Họ tên người liên hệ', ' Mẹ ');
  await type('SĐT người liên hệ', MOTHER.emergencyPhone);
  await send();
  expect(shownAlert()?.title).toBe('Chưa xác nhận được cập nhật');
  await act(async () => pressAlert());
  expect(screen.getByLabelText('Họ tên người liên hệ').props.value).toBe(' Mẹ ');

  // The first scripted reading holds the old contact, which leaves the outcome open. The second
  // holds revision 2 with the new one, so no other POST is needed.
  await send();
  expect(saved.mock.calls).toEqual([[arrived]]);
  expect(sentContacts(server)).toEqual([MOTHER]);
});

test('if a contact was saved but its answer is missing because the user switched apps, the dialog closes', async () => {
  const arrived = aRiderReview(
    { emergencyContact: { value: MOTHER, status: 'SUBMITTED', editable: false } },
    { revision: 2 },
  );
  scriptServer({ [READ]: { data: aRiderReview() }, [SEND]: 'silent' });
  const page = await open(aRiderReview());
  await type('Họ tên người liên hệ', 'Mẹ');
  await type('SĐT người liên hệ', MOTHER.emergencyPhone);
  await send();
  // The page now has revision 2, but the request is still running, so the dialog must wait. Going
  // to the background ends that run, and the save is then recognised by its value.
  await page.rerender(dialog(arrived));
  expect(saved).not.toHaveBeenCalled();
  await appIs('background');
  expect(saved.mock.calls).toEqual([[arrived]]);
});

test('a contact changed on another phone is not overwritten at once; the next press replaces the newer one', async () => {
  const view = aRiderReview({ emergencyContact: { value: MOTHER, status: 'REJECTED', reason } });
  const father = { ...MOTHER, emergencyName: 'Bố' };
  const newer = aRiderReview({ emergencyContact: { value: father, fingerprint: 'newer' } }, { revision: 2 });
  const server = scriptServer({
    [READ]: { data: newer },
    [SEND]: { status: 422, data: { fieldErrors: { emergencyContact: reason } } },
  });
  await open(view);
  expect(screen.getByText(reason)).toBeTruthy();
  await type('Họ tên người liên hệ', '');
  await type('SĐT người liên hệ', '');
  expect(screen.queryByText(reason)).toBeNull();
  await send();
  expect(shownAlert()?.title).toBe('Chưa lưu được thông tin');
  await act(async () => pressAlert());
  expect(screen.getByText('Mục hồ sơ vừa thay đổi hoặc đang chờ xử lý.')).toBeTruthy();

  // The first press posted nothing but made revision 2 the base, so this one may replace the
  // father's contact. Two empty inputs are sent as two nulls.
  await send();
  expect(sentContacts(server)).toEqual([{ emergencyName: null, emergencyPhone: null }]);
  expect(screen.getByText(reason)).toBeTruthy();
});
