// Safety during a ride: recording its sound, calling for help, and sharing the recording.
import { expect, startSignedIn, test } from './fixtures.ts';
import { button, dialog, press, RIDER, says } from './phone.ts';
import { bookRide, openRide } from './rides.ts';

const LONG_ENOUGH = /^REC 00:(?!00)/; // recordings shorter than a second are not stored

test('a rider records the ride, calls for help and shares the recording', async ({ rider, service }) => {
  await rider.context().grantPermissions(['geolocation', 'microphone']);
  await startSignedIn(rider, service, 'rider', RIDER);
  const rideId = await bookRide(rider, service);
  const driver = (step: string) => service.play('rides', rideId, { as: 'driver', step });
  await openRide(rider);
  await says(rider, 'Đang tìm tài xế');
  await expect(button(rider, 'SOS gọi khẩn cấp')).toHaveCount(0);

  await driver('accept');
  await press(rider, 'Bật ghi âm chuyến đi');
  await press(rider, 'Đồng ý và bật');
  await says(rider, LONG_ENOUGH, 15_000);
  await driver('arrive');
  await says(rider, /^Đã chờ \d+ phút/);
  await says(rider, LONG_ENOUGH); // still recording

  await press(rider, 'SOS gọi khẩn cấp');
  await expect(dialog(rider)).toContainText('Gọi 113');
  const download = rider.waitForEvent('download');
  await press(rider, 'Chia sẻ bản ghi');
  expect((await download).suggestedFilename()).toMatch(new RegExp(`^${rideId}-\\d+\\.m4a$`));

  await press(rider, 'Bật ghi âm chuyến đi');
  await says(rider, LONG_ENOUGH, 15_000);
  await driver('cancel'); // the recording ends with the first driver
  await says(rider, 'Đang tìm tài xế khác.');
  const notices = () =>
    rider.evaluate(() => window.testDevice.records('postedNotifications').map(({ title }) => title));
  await expect.poll(notices).toContain('Đã lưu bản ghi');
});
