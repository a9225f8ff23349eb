import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, render, screen, userEvent } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { isMicrophoneBusy } from '@/core/audio/microphoneUsers';
import { fillHooks } from '@/core/hooks';
import { appIs, later, OnScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { chatService } from '../conversations/chatService';
import { useTripContactUnreadStore } from '../conversations/tripContactUnreadStore';
import { registerCallMicrophone } from './callHooks';
import { TripContactActions } from './TripContactActions';
import { aCall } from './testCalls';
import { VoiceCallOverlay } from './VoiceCallOverlay';
import type { VoiceCall } from './voiceCall';
import { NO_CALL, useVoiceCallStore } from './voiceCallStore';

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  useVoiceCallStore.setState(NO_CALL);
  useAuthStore.setState({ token: 'token', role: 'rider' });
});

const show = (call: Partial<VoiceCall>, more = {}) =>
  act(async () => useVoiceCallStore.setState({ call: aCall(call), ...more }));
const buttons = () => screen.queryAllByRole('button').map((button) => button.props.accessibilityLabel);

test("each side sees the other one's name, and the buttons that fit the state of the call", async () => {
  await render(<VoiceCallOverlay />);
  expect(screen.toJSON()).toBeNull();

  await show({ callerRole: 'DRIVER' });
  expect(screen.getByText('Trần Văn Tài')).toBeTruthy();
  expect(screen.getByText('Cuộc gọi đến')).toBeTruthy();
  expect(buttons()).toEqual(['Từ chối', 'Nhận cuộc gọi']);

  await act(async () => useAuthStore.setState({ role: 'driver' }));
  expect(screen.getByText('Nguyễn Minh Anh')).toBeTruthy();
  expect(screen.getByText('Đang gọi…')).toBeTruthy();
  expect(buttons()).toEqual(['Kết thúc']);

  await show({ status: 'CONNECTING' });
  expect(screen.getByText('Đang kết nối…')).toBeTruthy();
  await show({ status: 'ACTIVE' }, { muted: true, busy: true });
  expect(buttons()).toEqual(['Bật mic', 'Loa ngoài', 'Kết thúc']);
  expect(screen.getByLabelText('Bật mic')).toBeDisabled();
  expect(screen.getByLabelText('Kết thúc')).toBeEnabled();
});

test('an incoming call rings until it is answered, while the app is in front', async () => {
  const release = registerCallMicrophone();
  let wanted = () => false;
  const playNotifySound = jest.fn(async (_: string, isWanted: () => boolean) => {
    wanted = isWanted;
  });
  fillHooks({ playNotifySound });
  const heard = () => [playNotifySound.mock.calls.length, testDevice.records('vibrations').length];
  await render(<VoiceCallOverlay />);
  await show({ callerRole: 'RIDER' }); // A call that this side has placed.
  expect([heard(), isMicrophoneBusy()]).toEqual([[0, 0], true]);

  await show({ id: 'call-2', callerRole: 'DRIVER' });
  await later(2_500);
  expect([heard(), wanted(), isMicrophoneBusy()]).toEqual([[2, 2], true, false]);
  await appIs('background');
  await later(10_000);
  expect([heard(), wanted()]).toEqual([[2, 2], false]);
  await appIs('active');
  expect([heard(), wanted()]).toEqual([[3, 3], true]);

  await show({ id: 'call-2', callerRole: 'DRIVER' }, { busy: true }); // The user has pressed "accept".
  await later(10_000);
  expect([heard(), wanted()]).toEqual([[3, 3], false]);
  await show({ id: 'call-2', callerRole: 'DRIVER', status: 'CONNECTING' }, { busy: false });
  await later(10_000);
  expect([heard(), isMicrophoneBusy()]).toEqual([[3, 3], true]);
  release();
});

test("a change of the phone's clock does not change the duration of a call", async () => {
  await render(<VoiceCallOverlay />);
  const times = { connectedAt: '2027-01-31T01:30:00.000Z', serverNow: '2027-01-31T01:31:05.000Z' };
  await show({ status: 'ACTIVE', ...times });
  expect(screen.getByText('1:05')).toBeTruthy();
  jest.setSystemTime(Date.now() - 3_600_000);
  await later(10_000);
  expect(screen.getByText('1:15')).toBeTruthy();
  await show({ status: 'ACTIVE', connectedAt: 'soon' });
  expect(screen.getByText('0:00')).toBeTruthy();
});

test('each failure is shown once, and never during another call', async () => {
  await render(<VoiceCallOverlay />);
  const error = 'Không nhận được cuộc gọi.';
  await show({}, { error });
  await later(0);
  expect(shownAlert()?.message).toBe(error);
  await act(async () => pressAlert('Đóng'));
  await appIs('background');
  await appIs('active');
  await later(1_000);
  expect(shownAlert()).toBeNull();

  await act(async () => useVoiceCallStore.setState({ error: null }));
  await appIs('background');
  await act(async () => useVoiceCallStore.setState({ error }));
  await show({ id: 'another call' }, { error: null });
  await appIs('active');
  await later(1_000);
  expect(shownAlert()).toBeNull();
});

test('the buttons of a ride show the unread counts, and no second call can be placed during a call', async () => {
  const onOpenChat = jest.fn();
  const server = scriptServer({
    'GET /chat/rides/ride-1/unread': 'silent',
    'POST /chat/rides/ride-1/open': [
      { status: 409, data: { error: 'Chuyến đi chưa có tài xế.' } },
      { data: { conversationId: 'c-1' }, afterMs: 500 },
    ],
  });
  const item = (index: number) => ({ id: `${index}`, createdAt: '2027-01-31T01:30:00.000Z' });
  await render(
    <OnScreen>
      <TripContactActions rideId="ride-1" peerLabel="tài xế" peerPhone={null} onOpenChat={onOpenChat} />
    </OnScreen>,
  );
  const entry = { messages: Array.from({ length: 100 }, (_, index) => item(index)), calls: [] };
  await act(async () => {
    const { entries } = useTripContactUnreadStore.getState();
    useTripContactUnreadStore.setState({ entries: { 'ride-1': { ...entries['ride-1'], ...entry } } });
  });
  expect(screen.getByText('99+')).toBeTruthy();
  expect(screen.queryByText('0')).toBeNull();

  const user = userEvent.setup({ advanceTimers: jest.advanceTimersByTime });
  const chat = screen.getByLabelText('Nhắn tin cho tài xế');
  expect(chat).toHaveAccessibilityValue({ text: '100 tin chưa đọc' });
  await user.press(chat);
  await later(0);
  expect(shownAlert()?.message).toBe('Chuyến đi chưa có tài xế.');
  await user.press(chat);
  expect(chat).toBeDisabled();
  await user.press(chat);
  await later(500);
  expect(onOpenChat).toHaveBeenCalledTimes(1);
  expect(server.calls().filter((call) => call.startsWith('POST'))).toHaveLength(2);

  await show({});
  expect(screen.getByLabelText('Gọi qua app cho tài xế')).toBeDisabled();
});

test("a ride's chat opens although one request is lost, and even without a connection if it is known", async () => {
  const onOpenChat = jest.fn();
  const server = scriptServer({
    'GET /chat/rides/ride-1/unread': 'silent',
    'POST /chat/rides/ride-1/open': ['lost', { data: { conversationId: 'c-1', canSend: true } }, 'lost'],
    'GET /chat/conversations/c-1/messages': { data: { rideId: 'ride-1', canSend: true, messages: [] } },
  });
  await render(
    <OnScreen>
      <TripContactActions rideId="ride-1" peerLabel="tài xế" peerPhone={null} onOpenChat={onOpenChat} />
    </OnScreen>,
  );
  const user = userEvent.setup({ advanceTimers: jest.advanceTimersByTime });
  const press = () => user.press(screen.getByLabelText('Nhắn tin cho tài xế'));
  await press();
  await later(100);
  expect(onOpenChat).toHaveBeenCalledTimes(1);

  await chatService.getMessages('c-1');
  await press();
  await later(0);
  expect(onOpenChat).toHaveBeenCalledTimes(2);
  expect(server.calls().filter((call) => call.startsWith('POST'))).toHaveLength(2);
});
