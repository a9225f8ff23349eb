import { beforeEach, expect, test } from '@jest/globals';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { openPublicUrl } from './openPublicUrl';

beforeEach(() => testDevice.reset());

test('a second tap opens nothing while the first link is opening', async () => {
  await Promise.all([openPublicUrl('https://a.example'), openPublicUrl('https://b.example')]);
  await openPublicUrl('https://c.example');
  expect(testDevice.records('openedUrls')).toEqual(['https://a.example', 'https://c.example']);
});

test('if a link cannot be opened, an alert with the caller’s title says so', async () => {
  testDevice.set('unopenable', /example/);
  await openPublicUrl('https://a.example', 'Chưa mở được hỗ trợ');
  expect(shownAlert()).toMatchObject({ title: 'Chưa mở được hỗ trợ', buttons: [{ text: 'OK' }] });
  pressAlert('OK');
  testDevice.set('unopenable', undefined);
  await openPublicUrl('https://a.example');
  expect(shownAlert()).toBeNull();
});
