import { beforeEach, expect, test } from '@jest/globals';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { openPublicUrl } from './openPublicUrl';

beforeEach(() => testDevice.reset());

test('a hasty second tap opens nothing, the next one does', async () => {
  await Promise.all([openPublicUrl('https://a.example'), openPublicUrl('https://b.example')]);
  await openPublicUrl('https://c.example');
  expect(testDevice.records('openedUrls')).toEqual(['https://a.example', 'https://c.example']);
});

test('a link that nothing opens says so under the caller’s title', async () => {
  testDevice.set('unopenable', /example/);
  await openPublicUrl('https://a.example', 'Chưa mở được hỗ trợ');
  expect(shownAlert()).toMatchObject({ title: 'Chưa mở được hỗ trợ', buttons: [{ text: 'OK' }] });
  pressAlert('OK');
  testDevice.set('unopenable', undefined);
  await openPublicUrl('https://a.example');
  expect(shownAlert()).toBeNull();
});
