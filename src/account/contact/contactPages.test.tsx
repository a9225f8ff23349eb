/*
 * Tests the contact editor and the verification hook as rendered on a screen, against a scripted
 * server and a fake device. Time is simulated: each test moves the clock with later, so cooldowns,
 * expiries and reloads happen at chosen moments. Setup gives every test a new token for the same
 * rider, and server.calls() shows which requests were really sent.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import { setApiAuthToken } from '@/core/api/apiToken';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { installNetworkAlertBridge } from '@/core/network/alertBridge';
import { appIs, later, leaveScreen, OnScreen, returnToScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { clearOtpRequestCooldown } from '@/core/signIn/otpRequests';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { ContactFieldEditor } from './ContactFieldEditor';
import { useContactVerification } from './useContactVerification';

const OLD = '0901234567';
const NEW = '0912345678';
const CHANGE = '/me/rider-phone-change';
const MINUTE = 60_000;

/**
 * An ISO time relative to the simulated clock; a negative number would lie in the past.
 */
const inMs = (ms: number) => new Date(Date.now() + ms).toISOString();
/**
 * A pending change to the new number that stays open for 30 minutes, unless the given changes
 * override a field.
 */
const aRequest = (changes = {}) => ({
  requestId: 'r1',
  phone: NEW,
  status: 'PENDING',
  serverTime: inMs(0),
  requestExpiresAt: inMs(30 * MINUTE),
  retryAfterSec: 0,
  ...changes,
});

/**
 * A function puts off building the answer, so its times come from the clock at the moment it is
 * called.
 */
type Answer = ScriptedAnswer | (() => ScriptedAnswer);

/**
 * The script is spread last, so a test can replace a default answer. By default the rider has a
 * phone and an e-mail address but no open request.
 */
const startServer = (script: Record<string, Answer | Answer[]> = {}) =>
  scriptServer({
    'GET /me/': { data: { id: 'an', role: 'rider', phone: OLD } },
    'GET /me/private-profile': { data: { email: 'an@gmail.com' } },
    'GET /me/email-verification': { data: null },
    [`GET ${CHANGE}`]: { data: null },
    ...script,
  });

/**
 * Also lets half a second pass, so answers without a longer delay can arrive before the next
 * check.
 */
const press = async (name: string) => {
  await fireEvent.press(screen.getByRole('button', { name }));
  await later(500);
};

let sessions = 0;

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  // The cooldown is cleared because the account id is the same in every test, and one left from an
  // earlier test could block a request.
  clearOtpRequestCooldown('phone-change:rider:an');
  sessions += 1; // gives each test its own flows
  // The API client and the store must get the same token.
  setApiAuthToken(`token ${sessions}`);
  const profile = { id: 'an', role: 'rider', phone: OLD } as const;
  useAuthStore.setState({ token: `token ${sessions}`, role: 'rider', profile });
});

afterEach(async () => {
  // Lets timers that are still due run on the simulated clock before the real one returns.
  await later(1_000);
  jest.useRealTimers();
});

test('a photo whose upload ends after the number was changed does not count for the new number', async () => {
  // The upload takes five seconds, which leaves time to change the number before it ends.
  const server = startServer({ [`POST ${CHANGE}/uploads`]: { data: { url: '/uploads/1.jpg' }, afterMs: 5_000 } });
  const phone = () => screen.getByLabelText('Số điện thoại');
  await render(<ContactFieldEditor role="rider" kind="phone" onBack={() => {}} />, { wrapper: OnScreen });
  await later(500);
  await fireEvent.changeText(phone(), NEW);
  await press('Chọn ảnh');
  // Differs from the first number in the last digit alone, while the upload for that one is still
  // running.
  await fireEvent.changeText(phone(), '0912345679');
  await later(5_000);

  await press('Gửi duyệt');
  // The first upload has ended by now, yet the form still asks for a photo.
  expect(screen.getByText('Vui lòng bổ sung ảnh thông tin thuê bao.')).toBeTruthy();
  await press('Chọn ảnh');
  await later(5_000);
  // The second photo was uploaded with the number unchanged, so it counts and the message goes
  // away.
  expect(screen.queryByText('Vui lòng bổ sung ảnh thông tin thuê bao.')).toBeNull();
  expect(server.calls()).not.toContain(`POST ${CHANGE}/request`);
});

test('the first digit of the account’s number can be replaced, also if a 0 follows it', async () => {
  startServer();
  const phone = () => screen.getByLabelText('Số điện thoại');
  await render(<ContactFieldEditor role="rider" kind="phone" onBack={() => {}} />, { wrapper: OnScreen });
  await later(500);
  // The field shows the account's number without its leading 0, as 901234567. Deleting the 9
  // leaves 01234567.
  await fireEvent.changeText(phone(), '01234567');
  // Types a 7 before what the field now holds. The result 701234567 proves that the 0 was not
  // stripped in between, which would have given 71234567.
  await fireEvent.changeText(phone(), `7${phone().props.value}`);
  expect(phone().props.value).toBe('701234567');
});

test('if the phone closes the app while the camera is open, the form opens again with number and photo', async () => {
  const UPLOAD = `POST ${CHANGE}/uploads`;
  const server = startServer({ [UPLOAD]: { data: { url: '/uploads/1.jpg' } } });
  const open = async () => {
    await render(<ContactFieldEditor role="rider" kind="phone" onBack={() => {}} />, { wrapper: OnScreen });
    await later(1_000);
  };
  await open();
  await fireEvent.changeText(screen.getByLabelText('Số điện thoại'), NEW);
  // The camera never returns a photo, so the page is unmounted while still waiting for it.
  testDevice.set('camera', 'hang');
  await press('Chụp Thông tin thuê bao');
  await screen.unmount();

  // On the next start the device hands over the photo that was taken before the app closed.
  testDevice.set('photoTakenBefore', { uri: 'file:///message.jpg', width: 3_000, height: 4_000 });
  await open();
  // The number comes back as the field shows it, 912345678 without the leading 0.
  expect(screen.getByLabelText('Số điện thoại').props.value).toBe(NEW.slice(1));
  expect(server.calls()).toContain(UPLOAD);
  expect(screen.getByRole('button', { name: 'Xem Thông tin thuê bao' })).toBeTruthy();
});

test('the page for the code appears only if one may have been sent; once it was sent to an address, the editor closes', async () => {
  clearOtpRequestCooldown('email:rider:an');
  const email = 'moi@gmail.com';
  const code = { challenge: 'c1', serverTime: inMs(0), expiresAt: inMs(5 * MINUTE) };
  const ask = 'POST /me/email-verification/request';
  // A 502 leaves open whether the code was sent, so the page for the code must appear after it.
  const server = startServer({ [ask]: { status: 502, afterMs: 2_000 } });
  const onBack = jest.fn();
  const isCodePage = () => screen.queryByLabelText('Gmail') === null && screen.queryByLabelText('Mã xác minh') !== null;
  const send = async () => {
    await fireEvent.changeText(screen.getByLabelText('Gmail'), email);
    await press('Gửi duyệt');
    // Half a second after the press the answer is still outstanding, so the editor stays and its
    // button is busy.
    expect(isCodePage()).toBe(false);
    expect(screen.getByRole('button', { name: 'Gửi duyệt', busy: true })).toBeTruthy();
  };
  await render(<ContactFieldEditor role="rider" kind="email" onBack={onBack} />, { wrapper: OnScreen });
  await later(500);
  await send();
  await later(2_000);
  expect(isCodePage()).toBe(true); // there may be a code
  // Closes the alert about the failed request, so that the page can be used again.
  pressAlert();
  await press('Thử lại');
  expect(isCodePage()).toBe(false);

  // The first attempt may have started a cooldown, which would hold back the second. It runs in
  // act because the mounted page can redraw.
  await act(async () => clearOtpRequestCooldown('email:rider:an'));
  server.answer(ask, { data: code, afterMs: 2_000 });
  // From now on the server also reports the open request when it is read.
  server.answer('GET /me/email-verification', { data: { requestId: 'e1', email, status: 'PENDING', ...code } });
  await send();
  await later(2_000);
  // Exactly one call also shows that the uncertain first attempt did not close the editor.
  expect(onBack).toHaveBeenCalledTimes(1);
  expect(isCodePage()).toBe(false);
});

test('the dialog can be closed while its request has no answer, and the request goes on', async () => {
  clearOtpRequestCooldown('email:rider:an');
  const ask = 'POST /me/email-verification/request';
  // The server never answers, so the request stays open for the whole test.
  const server = startServer({ [ask]: 'silent' });
  const onBack = jest.fn();
  await render(<ContactFieldEditor role="rider" kind="email" presentation="modal" onBack={onBack} />, {
    wrapper: OnScreen,
  });
  await later(500);
  await fireEvent.changeText(screen.getByDisplayValue('an@gmail.com'), 'moi@gmail.com');
  await press('Gửi duyệt');
  expect(screen.getByRole('button', { name: 'Gửi duyệt', busy: true })).toBeTruthy();
  await fireEvent(screen.getAllByLabelText('Gmail')[0], 'requestClose'); // the back key
  expect(onBack).toHaveBeenCalledTimes(1);
  // Closing the dialog did not depend on an answer, and the request had already gone out.
  expect(server.calls()).toContain(ask);
});

test('each failed upload of a photo shows an alert', async () => {
  const removeBridge = installNetworkAlertBridge(); // shows the general network notice at most once a minute
  startServer({ [`POST ${CHANGE}/uploads`]: 'lost' });
  await render(<ContactFieldEditor role="rider" kind="phone" onBack={() => {}} />, { wrapper: OnScreen });
  await later(500);
  // Three failures within a few seconds: the general notice, shown once a minute at most, could
  // not account for all of them.
  for (let photo = 1; photo <= 3; photo += 1) {
    await press('Chọn ảnh');
    expect(shownAlert()?.message).toBe('Không kết nối được. Vui lòng kiểm tra mạng rồi thử lại.');
    // Closed each time, so the next round cannot pass on the alert of the previous one.
    pressAlert();
  }
  removeBridge();
});

/**
 * Counts renders of Phone across tests, so a test compares it with an earlier value and not with
 * zero.
 */
let draws = 0;

function Phone({ phoneOnly }: { phoneOnly?: boolean }) {
  const contact = useContactVerification('rider', true, phoneOnly);
  draws += 1;
  // Puts number, status and warning into one text, so a single pattern such as 'submitted warned'
  // checks them together.
  return (
    <Text>
      {contact.value('phone')} {contact.status('phone') ?? 'settled'} {contact.phoneReviewWarning ? 'warned' : ''}
    </Text>
  );
}

test('a list is reloaded while it is visible, and drawn again only if something has changed', async () => {
  const server = startServer();
  // Counts reads of the phone change, which stand for the reloads of the list.
  const reads = () => server.calls().filter((call) => call === `GET ${CHANGE}`).length;
  await render(<Phone />, { wrapper: OnScreen });
  await later(500);
  expect(screen.getByText(/0901234567 settled/)).toBeTruthy();
  const [readsBefore, drawsBefore] = [reads(), draws];
  await later(20_000);
  // Twenty seconds bring four reads, one every five seconds. The answers are the same each time,
  // so there is no further draw.
  expect([reads(), draws]).toEqual([readsBefore + 4, drawsBefore]);

  const request = aRequest();
  server.answer(`GET ${CHANGE}`, { data: request });
  await later(5_000);
  expect(screen.getByText(/submitted warned/)).toBeTruthy();
  // The code expires at once, but the request has its 30 minutes, so the status must stay
  // submitted.
  server.answer(`GET ${CHANGE}`, { data: aRequest({ otpExpiresAt: inMs(0) }) }); // the request outlives its code
  await later(5_000);
  expect(screen.getByText(/submitted warned/)).toBeTruthy();
  server.answer(`GET ${CHANGE}`, { data: aRequest({ status: 'REJECTED' }) });
  await later(5_000);
  expect(screen.getByText(/rejected warned/)).toBeTruthy();

  // Two ways of not being visible: another screen is in front, or the app is in the background.
  for (const [leave, comeBack] of [
    [leaveScreen, returnToScreen],
    [() => appIs('background'), () => appIs('active')],
  ]) {
    await leave();
    const readBefore = reads();
    await later(20_000);
    // A visible list would have made four reads in this time.
    expect(reads()).toBe(readBefore);
    await comeBack();
    await later(100);
    // The read comes within 100 ms of the return, without waiting for the next five-second turn.
    expect(reads()).toBe(readBefore + 1);
  }
});

test('a page that only warns reads the phone change once at each visit, and the e-mail address never', async () => {
  // Built when called, so the minute until expiry counts from the answer and not from the start of
  // the test.
  const server = startServer({ [`GET ${CHANGE}`]: () => ({ data: aRequest({ requestExpiresAt: inMs(MINUTE) }) }) });
  await render(<Phone phoneOnly />, { wrapper: OnScreen });
  await later(500);
  expect(screen.getByText(/submitted warned/)).toBeTruthy();
  // Taken after the first read, so a later call of any kind would make the count differ.
  const before = server.calls().length;
  await later(MINUTE);
  expect(screen.getByText(/0901234567 settled/)).toBeTruthy(); // the request has expired
  // The status settled by the clock alone, with no new call to the server.
  expect(server.calls()).toHaveLength(before);
  expect(server.calls()).not.toContain('GET /me/email-verification');
});
