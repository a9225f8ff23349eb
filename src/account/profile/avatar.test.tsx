/*
 * Drives the avatar editor and its dialog as a rider would, by button labels, on a fake device and
 * against a server whose answers each test scripts. A small page joins the hook to the dialog, and
 * the auth store shows what the session ends up with; one test renders the portrait by itself. The
 * clock is fake, so reads, uploads and the camera move on only when a helper lets time pass.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, render, screen, userEvent } from '@testing-library/react-native';
import { useState } from 'react';
import { clearAllMemoryReadCaches } from '@/core/api/memoryReadCache';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { later, leaveScreen, OnScreen, returnToScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import type { ProfileReviewField } from '../review/riderReviewModel';
import { aRiderReview } from '../review/testReviews';
import { AccountProfileAvatar } from './AccountProfileAvatar';
import { ProfileAvatarEditModal } from './ProfileAvatarEditModal';
import { useProfileAvatarEditor } from './useProfileAvatarEditor';

const READ = 'GET /me/rider-review';
const UPLOAD = 'POST /me/rider-identity/uploads';
const SEND = 'POST /me/rider-review';
const OLD = '/uploads/old.jpg';
const NEW = '/uploads/new.jpg';

const inUse = { value: OLD, approvedValue: OLD, imageUrl: OLD, status: 'VERIFIED' } as const;
const review = (avatar: Partial<ProfileReviewField>, revision = 1): ScriptedAnswer => ({
  data: aRiderReview({ avatar }, { revision }),
});
/**
 * approvedValue is still OLD, taken over from inUse, while value and imageUrl are NEW. That
 * difference lets a test tell the picture last sent from the one the session may show.
 */
const waiting = { ...inUse, value: NEW, imageUrl: NEW, status: 'SUBMITTED', editable: false } as const;

const saved = jest.fn();

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  testDevice.set('photo', {
    uri: 'file:///me.jpg',
    width: 3000,
    height: 4000,
    mimeType: 'image/jpeg',
    fileName: 'me.jpg',
  });
  clearAllMemoryReadCaches();
  const profile = { id: 'rider-1', role: 'rider', phone: '0901234567', name: 'Lan', avatar: OLD } as const;
  useAuthStore.setState({ token: 'token', role: 'rider', profile });
  saved.mockClear();
});

/**
 * The hook lives in the page and the dialog only receives its result, so a draft does not depend
 * on the dialog staying mounted. The profile comes from the store, which a finished save updates
 * through syncProfile.
 */
function AvatarPage() {
  const profile = useAuthStore((state) => state.profile);
  const [visible, setVisible] = useState(true);
  const editor = useProfileAvatarEditor({ isOpen: visible, onSaveStart() {}, onSaved: saved });
  return (
    <ProfileAvatarEditModal visible={visible} profile={profile} editor={editor} onClose={() => setVisible(false)} />
  );
}

const open = async () => {
  await render(<AvatarPage />, { wrapper: OnScreen });
  // Until the review has been read, editable is false and asking for a new photo does nothing.
  await later(10);
};
const press = async (name: string) => {
  await act(async () => void fireEvent.press(screen.getByRole('button', { name })));
  await later(1_000); // the camera opens once the system has answered
};
const takePhoto = async () => {
  await press('Xem Ảnh đại diện');
  await press('Chụp lại ảnh');
};
const removePicture = async () => {
  // An avatar that cannot be shown can be removed, too.
  await fireEvent(screen.container.queryAll(({ type }) => type === 'Image')[0], 'error');
  await press('Xóa Ảnh đại diện · Ảnh đại diện');
};
const sentValues = (server: ReturnType<typeof scriptServer>) =>
  server.requests.filter(({ call }) => call === SEND).map(({ body }) => Object(body).changes[0].value);

test('a photo whose sending failed is sent again without another upload; the approved avatar stays in use', async () => {
  const server = scriptServer({
    [READ]: review(inUse),
    [UPLOAD]: { data: { url: NEW } },
    [SEND]: [{ status: 503 }, review(waiting, 2)],
  });
  await open();
  await takePhoto();
  await press('Cập nhật');
  expect(shownAlert()?.title).toBe('Chưa xác nhận được cập nhật');
  await act(async () => pressAlert());

  // The failed save left the draft in place. uploadOnce compares the draft object and the token
  // with those of the last upload; both match, so it returns the path it kept and only the submit
  // is repeated.
  await press('Cập nhật');
  expect(server.calls().filter((call) => call === UPLOAD)).toHaveLength(1);
  expect(sentValues(server)).toEqual([NEW, NEW]);
  // The answer holds value NEW and approvedValue OLD, and takeApprovedAvatar copies the approved
  // one into the session.
  expect(saved).toHaveBeenCalledWith(expect.objectContaining({ name: 'Lan', avatar: OLD }));
  expect(screen.getByText('Đang chờ duyệt')).toBeTruthy();
  expect(screen.queryByRole('button', { name: /^Xóa/ })).toBeNull();
});

test('a removed avatar is gone from the session once the removal is approved', async () => {
  // No upload is scripted: with a null uri, send skips uploadOnce and submits null. The second
  // review has no approved picture, so the session's avatar becomes null.
  const server = scriptServer({ [READ]: review(inUse), [SEND]: review({}, 2) });
  await open();
  await removePicture();
  await press('Cập nhật');
  expect(sentValues(server)).toEqual([null]);
  expect(useAuthStore.getState().profile?.avatar).toBeNull();
});

test('if the user leaves during a save, no alert appears, and the photo can be sent again', async () => {
  const server = scriptServer({
    [READ]: review(inUse),
    [UPLOAD]: ['silent', { data: { url: NEW } }],
    [SEND]: review(waiting, 2),
  });
  await open();
  await takePhoto();
  await press('Cập nhật');
  // The editor ignores a cancel while a save is running, so the draft survives this press and can
  // be sent at the end.
  await press('Hủy');
  await leaveScreen();
  await later(100_000);
  await returnToScreen();
  await later(10);
  // Once the screen is left, shouldContinue is false, and saveDraft returns before it can show an
  // alert.
  expect(shownAlert()).toBeNull();
  await press('Cập nhật');
  // There is one value only: the first try never got past its upload, so no path was kept and the
  // second try uploads anew.
  expect(sentValues(server)).toEqual([NEW]);
});

test('if the review could not be read, the user can try again, and sees why the photo was refused', async () => {
  const reason = 'Ảnh mờ.';
  const refused = { ...inUse, value: NEW, imageUrl: NEW, status: 'REJECTED', reason } as const;
  scriptServer({ [READ]: [{ status: 500, data: { error: 'Chưa đọc được.' } }, review(refused)] });
  await open();
  await act(async () => pressAlert('Đóng'));
  await press('Thử lại');
  expect(screen.getByText(reason)).toBeTruthy();
  expect(screen.getByRole('button', { name: 'Cập nhật', disabled: true })).toBeTruthy();
});

test('a portrait opens full screen; without a picture the first letter of the name stands there', async () => {
  const view = await render(<AccountProfileAvatar name=" ánh " avatar="a/b" token="token" />, { wrapper: OnScreen });
  await userEvent.setup({ advanceTimers: jest.advanceTimersByTime }).press(screen.getByLabelText('Xem ảnh chân dung'));
  expect(screen.getByLabelText('Đóng ảnh')).toBeTruthy();

  // Taking the picture away while it is open full screen must also close that view. The name " ánh
  // " gives "Á": the leading space is skipped and the letter is made a capital.
  await view.rerender(<AccountProfileAvatar name=" ánh " avatar={null} token="token" />);
  expect(screen.getByText('Á', { includeHiddenElements: true })).toBeTruthy();
  expect(screen.queryByLabelText('Đóng ảnh')).toBeNull();
  await view.rerender(<AccountProfileAvatar name=" " avatar={null} token={null} />);
  expect(screen.getByText('?', { includeHiddenElements: true })).toBeTruthy();
});

test('if the phone closes the app while the camera is open, the dialog opens again with the photo', async () => {
  scriptServer({ [READ]: review(inUse) });
  await open();
  testDevice.set('camera', 'hang');
  await takePhoto();
  await screen.unmount();
  testDevice.set('photoTakenBefore', { uri: 'file:///me-again.jpg', width: 3_000, height: 4_000 });
  // The new mount calls useCameraDraft again, whose callback runs takePhoto with
  // interruptedKycPhoto in place of the camera. That fills the draft just as a fresh photo would.
  await open();
  await later(1_000);
  const picture = screen.container.queryAll(({ type }) => type === 'Image')[0];
  expect(picture?.props.source.uri).toBe('file:///me-again.jpg#jpeg');
  expect(screen.getByRole('button', { name: 'Cập nhật' })).toBeEnabled();
});
