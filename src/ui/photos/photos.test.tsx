/*
 * Runs the photo code from its pure rules up to the rendered grid and the capture functions, with
 * a fake device in place of camera, library and connection. The first tests call the slot, caption
 * and error functions directly. The grid tests render through one helper, whose callbacks write to
 * a shared log, and they report layout, load and error events by hand, because no picture is
 * really loaded here. The capture tests set the next photo, picture size or failure on the fake
 * device before they launch. A hook resets that device and empties the log before each test, so no
 * test depends on the one before it.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, render, screen, userEvent } from '@testing-library/react-native';
import type { ComponentProps } from 'react';
import { ScrollView } from 'react-native';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { appInfo } from '@/platform/appInfo';
import { cacheFolder, fileInfo, writeText } from '@/platform/files';
import { PullToRefresh } from '@/platform/PullToRefresh';
import { testDevice } from '@/platform/testDevice';
import { mediaUrl } from '../images/mediaSources';
import { kycResizeAction } from './kycImage';
import { launchChatImageLibrary, launchKycCamera, launchPhoneSubscriberProofLibrary } from './photoCapture';
import { type PhotoGridRules, photoCaption, photoGridError, photoSlots } from './photoSlots';
import { RegistrationPhotoGrid } from './RegistrationPhotoGrid';

/**
 * Turns each slot into one line of text, so that a table row can state a whole grid. The marks
 * follow the title in a fixed order: * required, ! missing, … busy, + extra. An extra slot that is
 * being filled therefore reads "Ảnh 2 … +", never the other way round.
 */
const shown = (grid: Partial<PhotoGridRules>) =>
  photoSlots({ label: 'Giấy tờ', uris: [], maxImages: 1, ...grid }).map(
    ({ title, required, missing, busy, isExtra }) =>
      title + (required ? ' *' : '') + (missing ? ' !' : '') + (busy ? ' …' : '') + (isExtra ? ' +' : ''),
  );

// Each row gives what differs from an empty grid for one photo. With pages "a" and "b" and a
// maximum of 5, the last filled index is 1, so the count is max(2, min(3, 5)) = 3: two pages and
// one to add. Two names with a minimum of 1 are not all required, so neither gets a star, and the
// lack of photos is marked on the first slot alone.
test.each<[string, Partial<PhotoGridRules>, string[]]>([
  [
    'one of three taken',
    { uris: ['a'], minImages: 1, maxImages: 3, required: true },
    ['Ảnh 1 *', 'Ảnh 2 +', 'Ảnh 3 +'],
  ],
  ['only looking', { uris: ['a'], maxImages: 3, readOnly: true }, ['Ảnh 1']],
  [
    'pages: one more may follow',
    { uris: ['a', 'b'], minImages: 1, maxImages: 5, optionalPages: true },
    ['Trang 1', 'Trang 2', 'Thêm trang nếu cần'],
  ],
  ['pages: all taken', { uris: ['a', 'b'], maxImages: 2, optionalPages: true }, ['Trang 1', 'Trang 2']],
  [
    'pages: the first one is required',
    { maxImages: 2, minImages: 1, optionalPages: true, required: true, error: true },
    ['Trang 1 * !'],
  ],
  [
    'both named sides are missing',
    { uris: ['', ''], itemLabels: ['Mặt trước', 'Mặt sau'], minImages: 2, maxImages: 2, required: true, error: true },
    ['Mặt trước * !', 'Mặt sau * !'],
  ],
  [
    'named, but not all required',
    { itemLabels: ['Trước', 'Sau'], minImages: 1, maxImages: 3, required: true, error: true },
    ['Trước !', 'Sau', 'Ảnh 3 +'],
  ],
  ['a single photo has the name of its group', { label: 'Ảnh đại diện', showLabel: false }, ['Ảnh đại diện']],
  [
    'the next empty slot is being filled',
    { uris: ['a', ''], maxImages: 3, loading: true },
    ['Ảnh 1', 'Ảnh 2 … +', 'Ảnh 3 +'],
  ],
  [
    'a photo is being replaced',
    { uris: ['a', 'b'], maxImages: 2, loading: true, loadingIndex: 0 },
    ['Ảnh 1 …', 'Ảnh 2'],
  ],
])('slots: %s', (_, grid, titles) => {
  // The whole list is compared, so a slot too many fails a row just as a wrong mark does.
  expect(shown(grid)).toEqual(titles);
});

// No error text is passed, so the function picks its own. Too many photos is tested before the
// other two cases: three filled slots exceed the maximum of 2.
test('the grid says what is wrong with its photos', () => {
  const grid = { label: 'Giấy tờ', maxImages: 2 };
  expect(photoGridError({ ...grid, uris: ['a', 'b', 'c'] })).toBe('Tối đa 2 ảnh.');
  // Names change the text, because the user can then be pointed to positions instead of a mere
  // number of photos.
  expect(photoGridError({ ...grid, uris: ['a'], itemLabels: ['Trước', 'Sau'] })).toBe(
    'Thêm ảnh ở các vị trí còn thiếu.',
  );
  expect(photoGridError({ ...grid, uris: [] })).toBe('Thêm ảnh còn thiếu.');
});

test('a caption that is only a number is dropped', () => {
  // The blanks around " Hình thứ 12 " must go before the pattern is tried, since it is anchored at
  // both ends.
  for (const counting of ['Ảnh 2', ' Hình thứ 12 ', 'hình số 3', 'Ảnh bổ sung 1', '2 ảnh', '1/3 hình', 'ẢNH THÊM 4']) {
    expect(photoCaption(counting)).toBe('');
  }
  // These hold a number or a photo word but are real names: "Ảnh 3x4" goes on after its first
  // number, and "Bảng hình 2" starts with another word.
  for (const name of ['Ảnh đại diện', ' Mặt trước', 'Ảnh 3x4', 'Bảng hình 2'])
    expect(photoCaption(name)).toBe(name.trim());
  expect(photoCaption(undefined)).toBe('');
});

const FRAME = { width: 96, height: 96 };
/**
 * The log of the grid's callbacks. The helper's closures hold this very array, so it is emptied in
 * place and not replaced.
 */
const asked: string[] = [];

/**
 * The given props are spread last and so override the defaults, the callbacks included. Adding is
 * logged without an index, replacing and removing with the index of the slot.
 */
const grid = (props: Partial<ComponentProps<typeof RegistrationPhotoGrid>>) => (
  <RegistrationPhotoGrid
    label="Ảnh xe"
    uris={[]}
    maxImages={2}
    onAdd={() => asked.push('add')}
    onReplace={(index) => asked.push(`replace ${index}`)}
    onRemove={(index) => asked.push(`remove ${index}`)}
    {...props}
  />
);

/**
 * Gives null for a button that is not there, so that tests can assert its absence. The press
 * helper below throws instead, which makes each press also a check that the button exists.
 */
const button = (name: string) => screen.queryByRole('button', { name });
const press = (name: string) => userEvent.press(screen.getByRole('button', { name }));
/**
 * Finds the native image elements in tree order. With the viewer open, the slot's picture comes
 * before the viewer's, and several tests rely on that when they pick index 0 or 1.
 */
const pictures = () => screen.container.queryAll(({ type }) => type === 'Image');
const refreshControl = () => screen.container.queryAll(({ type }) => type === 'RCTRefreshControl')[0];
/**
 * The source of an image may be one object or a list. Wrapping and flattening treats both alike,
 * and the first entry counts.
 */
const addresses = () => pictures().map(({ props }) => [props.source].flat()[0].uri);

/** Reports the sizes of frame and photo. Only then the remove button appears, on the photo's corner. */
async function showPhotos() {
  // The frame is found three levels above the image, so a change to the nesting inside a slot
  // breaks this helper and the tests that use it.
  for (const picture of pictures()) {
    const frame = picture.parent?.parent?.parent;
    if (frame) await fireEvent(frame, 'layout', { nativeEvent: { layout: FRAME } });
    await fireEvent(picture, 'load', { nativeEvent: { source: { width: 1_600, height: 1_000 } } });
  }
}

test('an empty slot asks for a photo, a filled one shows, changes or removes it', async () => {
  const view = await render(grid({ uris: ['front.jpg'] }));
  await showPhotos();
  // In a grid for several photos, an empty slot reports a replacement at its own index, here 1.
  // The single-photo grid further down reports an addition instead.
  await press('Chụp Ảnh xe · ảnh 2');
  await press('Xóa Ảnh xe · ảnh 1');
  await press('Xem Ảnh xe · ảnh 1');
  await press('Chụp lại ảnh');
  // Asking for a new photo has closed the viewer, so its button is gone.
  expect(button('Chụp lại ảnh')).toBeNull();
  expect(asked).toEqual(['replace 1', 'remove 0', 'replace 0']);

  await view.rerender(grid({ label: 'Ảnh đại diện', maxImages: 1 }));
  await press('Chụp Ảnh đại diện');
  // With this prop, a press on the photo itself replaces it, and the viewer opens from a button of
  // its own.
  await view.rerender(grid({ uris: ['front.jpg'], itemLabels: ['Mặt trước', 'Mặt sau'], tapToReplace: true }));
  await press('Cập nhật Ảnh xe · Mặt trước');
  expect(asked.slice(3)).toEqual(['add', 'replace 0']);
  await press('Xem ảnh Ảnh xe 1');
  expect(button('Đóng ảnh')).not.toBeNull();
});

test('a slot shows a spinner until its photo is loaded', async () => {
  const spinners = () => screen.container.queryAll(({ type }) => type === 'ActivityIndicator').length;
  await render(grid({ uris: ['front.jpg'] }));
  expect(spinners()).toBe(1);
  await showPhotos();
  expect(spinners()).toBe(0);
});

test('photos cannot be changed during an upload, or if the grid is read-only', async () => {
  const view = await render(grid({ uris: ['front.jpg'], loading: true }));
  await showPhotos();
  // The button is still found during an upload, but pressing it must do nothing. The empty log at
  // the end proves this for all the presses of this test.
  await press('Chụp Ảnh xe · ảnh 2');
  await press('Xóa Ảnh xe · ảnh 1');
  await press('Xem Ảnh xe · ảnh 1');
  expect(button('Chụp lại ảnh')).toBeNull();

  // The empty text matters: a read-only grid gets no slots beyond its addresses and names, so
  // without it there would be no second slot to press.
  await view.rerender(grid({ uris: ['front.jpg', ''], readOnly: true, tapToReplace: true }));
  await press('Chụp Ảnh xe · ảnh 2');
  await press('Xem Ảnh xe · ảnh 1');
  expect(button('Chụp lại ảnh')).toBeNull();
  expect(button('Xóa Ảnh xe · ảnh 1')).toBeNull();
  expect(asked).toEqual([]);
});

test('the viewer closes when its photo is gone', async () => {
  const view = await render(grid({ uris: ['front.jpg', 'back.jpg'] }));
  await press('Xem Ảnh xe · ảnh 1');
  await view.rerender(grid({ uris: ['', 'back.jpg'] }));
  // This button belongs to the viewer, so its absence stands for a closed viewer.
  expect(button('Chụp lại ảnh')).toBeNull();
});

test('if a photo does not load, its second address is shown, in the viewer, too', async () => {
  await render(grid({ uris: ['lost.jpg'], fallbackUris: ['kept.jpg'] }));
  await fireEvent(pictures()[0], 'error');
  await press('Xem Ảnh xe · ảnh 1');
  expect(addresses()).toEqual(['kept.jpg', 'kept.jpg']);

  // The slot's picture fails a second time and has no address left, while the viewer keeps the one
  // it shows.
  await fireEvent(pictures()[0], 'error');
  expect(addresses()).toEqual(['kept.jpg']); // in the viewer; the slot shows a placeholder and can be emptied
  await press('Xóa Ảnh xe · ảnh 1');
  expect(asked).toEqual(['remove 0']);
});

test.each<[string, () => unknown]>([
  ['a little later', () => jest.advanceTimersByTime(3_000)],
  [
    'when the connection is back',
    () => {
      // The connection is dropped first, so that the next call is a real change from offline to
      // online.
      testDevice.set('online', false);
      testDevice.set('online', true);
    },
  ],
  ['when the user refreshes the page', () => fireEvent(refreshControl(), 'refresh')],
])('a photo that did not load is asked for again %s', async (_, occasion) => {
  // The first occasion moves the clock by hand, which works with fake timers alone. They are on
  // for all three rows and are taken back after the test.
  jest.useFakeTimers();
  await render(
    <ScrollView refreshControl={<PullToRefresh refreshing={false} onRefresh={() => {}} />}>
      {grid({ uris: ['front.jpg'] })}
    </ScrollView>,
  );
  await fireEvent(pictures()[0], 'error');
  expect(addresses()).toEqual([]);
  // One row returns a promise and the others do not; awaiting the result covers both. Running
  // inside act lets the resulting state changes be rendered before the next check.
  await act(async () => void (await occasion()));
  expect(addresses()).toEqual(['front.jpg']);
  expect(button('Xóa Ảnh xe · ảnh 1')).not.toBeNull(); // even while the new attempt takes its time
  await showPhotos();
  // Once the photo has loaded, the button on its corner must take the place of the earlier one,
  // not join it.
  expect(screen.getAllByRole('button', { name: 'Xóa Ảnh xe · ảnh 1' })).toHaveLength(1);
});

test('the viewer says that its photo did not load; when it loads, the slot behind shows it, too', async () => {
  await render(grid({ uris: ['front.jpg'] }));
  await fireEvent(pictures()[0], 'error');
  await press('Xem Ảnh xe · ảnh 1');
  // The failed slot no longer renders a picture, so index 0 is now the viewer's.
  await fireEvent(pictures()[0], 'error');
  expect(screen.getByText('Chưa tải được ảnh.')).toBeTruthy();
  expect(addresses()).toEqual([]);

  await press('Thử lại');
  await fireEvent(pictures()[0], 'load', { nativeEvent: { source: { width: 1_600, height: 1_000 } } });
  expect(addresses()).toEqual(['front.jpg', 'front.jpg']);

  // Both pictures are shown again, and index 1 is the viewer's.
  await fireEvent(pictures()[1], 'error');
  await press('Đóng');
  expect(button('Chụp lại ảnh')).toBeNull();
});

// One address on our server, one on another host and one local file: a header on either of the
// last two would hand the token to the wrong place.
test('the token is sent only for photos of our own server', async () => {
  const uris = [mediaUrl('/uploads/front.jpg'), 'https://elsewhere.example/front.jpg', 'file:///front.jpg'];
  await render(grid({ uris, maxImages: 3, token: 'secret' }));
  const headers = pictures().map(({ props }) => [props.source].flat()[0].headers);
  expect(headers).toEqual([{ Authorization: 'Bearer secret' }, undefined, undefined]);
});

/**
 * Larger than the limit for documents, in a format that has to be converted, and with a second dot
 * in its name, so that a conversion which cuts at the first dot is noticed.
 */
const taken = {
  uri: 'file:///IMG_0001.HEIC',
  width: 3_000,
  height: 4_000,
  fileName: 'IMG.0001.HEIC',
  mimeType: 'image/heic',
};

beforeEach(() => {
  testDevice.reset();
  asked.length = 0;
  testDevice.set('photo', taken);
  testDevice.set('pictureSize', { width: taken.width, height: taken.height });
});
// With void, the hook returns nothing instead of the jest object. It runs after a failed test,
// too, so fake timers do not leak into the next one.
afterEach(() => void jest.useRealTimers());

test('a document leaves as a JPEG of bounded size, a chat picture as it is', async () => {
  // The longer side goes from 4000 to 2400, a factor of 0.6, and 3000 becomes 1800 with it. Just
  // the last extension of the name changes.
  const document = {
    uri: `${taken.uri}#jpeg`,
    width: 1_800,
    height: 2_400,
    fileName: 'IMG.0001.jpg',
    mimeType: 'image/jpeg',
  };
  expect(await launchKycCamera()).toEqual(document);
  expect(await launchKycCamera({ purpose: 'profile' })).toEqual(document);
  expect(await launchPhoneSubscriberProofLibrary()).toEqual(document);
  expect(await launchKycCamera({ purpose: 'chat' })).toEqual(taken);
  expect(await launchChatImageLibrary()).toEqual(taken);

  const uri = `${cacheFolder}taken.jpg`;
  // The file has to exist beforehand, or its absence at the end would prove nothing.
  await writeText(uri, 'an identity card');
  testDevice.set('photo', { ...taken, uri, fileName: null });
  expect((await launchKycCamera())?.fileName).toMatch(/^kyc-\d{13}\.jpg$/);
  expect((await fileInfo(uri)).exists).toBe(false); // the large file does not stay on the phone
});

// Just the longer side is named, and equal sides count as width. The limit itself is still
// allowed: 2400 stays, 2401 is resized. Without two usable sides there is no resizing.
test.each([
  [4_000, 3_000, { width: 2_400 }],
  [3_000, 4_000, { height: 2_400 }],
  [2_401, 2_401, { width: 2_400 }],
  [2_400, 2_400, undefined],
  [0, 4_000, undefined],
  [Number.NaN, 4_000, undefined],
  [undefined, undefined, undefined],
])('a photo of %s by %s is resized to %j', (width, height, action) => {
  expect(kycResizeAction(width, height)).toEqual(action);
});

test('a photo for a screen that the user has left is dropped without an alert', async () => {
  let questions = 0;
  // Answers yes twice and no the third time, as if the user left while the picker was open. The
  // count of 3 checked below also fixes how often the code asks.
  const leftWhilePicking = { shouldContinue: () => ++questions < 3 };
  expect(await launchChatImageLibrary(leftWhilePicking)).toBeNull();
  expect(questions).toBe(3);
  expect(await launchKycCamera({ signal: AbortSignal.abort() })).toBeNull();

  // A failure would normally raise an alert. The count starts again at zero, so the user has again
  // left only by the third question.
  testDevice.set('camera', 'fail');
  questions = 0;
  expect(await launchChatImageLibrary(leftWhilePicking)).toBeNull();
  expect(shownAlert()).toBeNull();
});

test('a cancelled picker shows no alert, one that does not open does', async () => {
  testDevice.set('photo', null);
  expect(await launchKycCamera()).toBeNull();
  expect(shownAlert()).toBeNull();

  testDevice.set('camera', 'fail');
  expect(await launchKycCamera()).toBeNull();
  const message = 'Hãy kiểm tra quyền Camera rồi thử chụp lại.';
  expect(shownAlert()).toMatchObject({ title: 'Không mở được camera', message });
});

test('on Android 9 the camera needs another permission, too', async () => {
  const { apiLevel } = appInfo;
  appInfo.apiLevel = 28;
  testDevice.set('camera', 'fail');
  await launchKycCamera();
  // Put back before the assertion, so that a failed expectation does not leave the changed level
  // to later tests.
  appInfo.apiLevel = apiLevel;
  expect(shownAlert()?.message).toBe('Hãy kiểm tra quyền Camera và Bộ nhớ rồi thử chụp lại.');
});

// The picker itself works here and reading the size fails, so the advice differs by source: take
// the photo again, or choose another.
test('if the file is not a picture, the alert does not mention the permission', async () => {
  testDevice.set('pictureSize', 'fail');
  expect(await launchKycCamera()).toBeNull();
  expect(shownAlert()?.message).toBe('Không đọc được ảnh vừa chụp. Vui lòng chụp lại.');
  pressAlert();
  expect(await launchPhoneSubscriberProofLibrary()).toBeNull();
  expect(shownAlert()?.message).toBe('Không đọc được ảnh này. Vui lòng chọn ảnh khác.');
});
