/*
 * Checks how alerts are reworded or turned into the network notice while the bridge is installed.
 * Each test installs the bridge on a reset fake device, raises alerts through `showAlert`, then
 * reads the fake's alert and the notice store. That store outlives a test: removing the bridge
 * ends the incident but keeps `lastShownAt`, so a test that shows a notice depends on that field
 * being null.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { showAlert } from '@/platform/alert';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { ACTION_CONNECTION_MESSAGE, ACTION_TIMEOUT_MESSAGE } from './actionFailures';
import { installNetworkAlertBridge } from './alertBridge';
import { NETWORK_ERROR_MESSAGE, useNetworkNoticeStore } from './networkNoticeStore';

let remove = () => {};
beforeEach(() => {
  testDevice.reset();
  remove = installNetworkAlertBridge();
});
afterEach(() => remove());

// The title survives only where the text alone would be unclear: a question missing from the text
// goes on its own line, bare advice gets the title as a first sentence. "Không tải được." loses
// its full stop before ". " is added, so none is doubled.
test.each([
  ['Huỷ chuyến?', 'Không tính phí huỷ.', 'Huỷ chuyến?\nKhông tính phí huỷ.'],
  ['Hủy lịch đặt trước?', 'Bạn muốn hủy lịch này?', 'Bạn muốn hủy lịch này?'],
  ['Đã báo cáo', 'Admin sẽ xem lại hội thoại này.', 'Admin sẽ xem lại hội thoại này.'],
  ['Không tải được', 'Vui lòng thử lại.', 'Không tải được. Vui lòng thử lại.'],
  ['Không tải được.', ' Vui lòng thử lại. ', 'Không tải được. Vui lòng thử lại.'],
  ['Không tải được', undefined, 'Không tải được'],
  ['Không tải được', '  ', 'Không tải được'],
  [' ', 'Vui lòng thử lại.', 'Vui lòng thử lại.'],
  ['Không gọi được', 'Thử lại sau.', 'Không gọi được. Thử lại sau.'],
])('"%s" with "%s" reads "%s", without a title', (title, message, text) => {
  showAlert(title, message);
  expect(shownAlert()).toMatchObject({ title: '', message: text });
  pressAlert('OK');
});

test.each([ACTION_CONNECTION_MESSAGE, ACTION_TIMEOUT_MESSAGE])(
  'there is no network notice during or after the alert "%s"',
  (text) => {
    const notices = () => useNetworkNoticeStore.getState();
    useNetworkNoticeStore.setState({ lastShownAt: null });
    notices().markFailure();
    showAlert('Lỗi', NETWORK_ERROR_MESSAGE);
    showAlert('Chưa gửi được', text);
    expect(notices().notice).toBeNull();
    pressAlert('OK');
    // The incident is still active here, but `leaveToAlert` has just set `lastShownAt`, so the
    // one-minute limit refuses the notice.
    showAlert('Lỗi', NETWORK_ERROR_MESSAGE);
    expect([notices().notice, shownAlert()]).toEqual([null, null]);
    useNetworkNoticeStore.setState({ lastShownAt: null });
  },
);

test('the alert of a lost connection becomes the notice; once the server has answered, nothing is shown', () => {
  const onDismiss = jest.fn();
  showAlert('Lỗi', NETWORK_ERROR_MESSAGE, { onDismiss });
  // Without an incident nothing is shown, yet `onDismiss` still runs, so a caller waiting for it
  // can go on.
  expect(onDismiss).toHaveBeenCalledTimes(1);

  useNetworkNoticeStore.getState().markFailure();
  showAlert('Lỗi', NETWORK_ERROR_MESSAGE, { onDismiss });
  expect(useNetworkNoticeStore.getState().notice).toMatchObject({ message: NETWORK_ERROR_MESSAGE });
  expect(shownAlert()).toBeNull();

  // Removing the bridge calls `recover`, which closes the open notice and so makes the second
  // `onDismiss` call.
  remove();
  expect(onDismiss).toHaveBeenCalledTimes(2);
  showAlert('Lỗi', 'Có tiêu đề');
  expect(shownAlert()).toMatchObject({ title: 'Lỗi' });
  pressAlert('OK');
});
