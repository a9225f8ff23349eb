/*
 * Checks the handover to a maps app with a fake alert and a fake device that records addresses:
 * the question, the second address after a refusal, and the rejection of bad coordinates. Where
 * the question is asked, the promise may be awaited only after a button is pressed, because it
 * waits for the answer.
 */
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { openExternalMaps } from './externalMaps';

const GOOGLE = 'https://www.google.com/maps/dir/?api=1&destination=10.776900,106.700900';
const GEO = 'geo:0,0?q=10.776900,106.700900';
/**
 * Counts attempts, not successes: a refused address is expected in this list too.
 */
const opened = () => testDevice.records('openedUrls');

beforeEach(() => testDevice.reset());

test('a motorbike driver confirms, and gets directions for two wheels', async () => {
  const opening = openExternalMaps('10.7769', 106.7009, { vehicleMode: 'motorcycle' });
  expect(shownAlert()?.message).toBe('Bắt đầu chỉ đường bằng chế độ xe máy?');
  pressAlert('Mở chỉ đường');
  expect(await opening).toBe(true);
  expect(opened()).toEqual([`${GOOGLE}&travelmode=two-wheeler&dir_action=navigate`]);
});

test('nothing opens after "Để sau", or if the screen is gone when the driver confirms', async () => {
  let isCurrent = true;
  const later = openExternalMaps(10.7769, 106.7009);
  pressAlert('Để sau');
  expect(await later).toBe(false);

  const tooLate = openExternalMaps(10.7769, 106.7009, {}, () => isCurrent);
  // The screen goes after the question is shown, so the check made before it has already passed.
  isCurrent = false;
  pressAlert('Mở chỉ đường');
  expect(await tooLate).toBe(false);
  expect(opened()).toEqual([]);
  expect(shownAlert()).toBeNull();
});

// With /google/ the `geo:` address still opens, so no alert is expected; /./ refuses both.
test.each([
  [/google/, true, undefined],
  [/./, false, 'Không tìm thấy ứng dụng bản đồ trên thiết bị.'],
])('on a phone that cannot open addresses like %s', async (unopenable, isOpened, message) => {
  testDevice.set('unopenable', unopenable);
  expect(await openExternalMaps(10.7769, 106.7009, { confirm: false })).toBe(isOpened);
  expect(opened()).toEqual([`${GOOGLE}&travelmode=driving&dir_action=navigate`, GEO]);
  expect(shownAlert()?.message).toBe(message);
});

test.each([
  [91, 106],
  [10, -181],
  [null, 106],
  [10, undefined],
  ['', 106],
])('%j, %j is no destination', async (lat, lng) => {
  expect(await openExternalMaps(lat, lng)).toBe(false);
  expect(shownAlert()?.message).toBe('Điểm đến chưa có tọa độ hợp lệ.');
});
