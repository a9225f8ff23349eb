import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { clearAllMemoryReadCaches } from '@/core/api/memoryReadCache';
import { scriptServer } from '@/core/api/scriptedServer';
import type { DriverRoutes } from '@/core/screen/routes';
import { later, leaveScreen, OnScreen, openScreen, returnToScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { clearDriverOnboardingCache } from '@/dossier/data/dossierAccess';
import { aDossier, aField } from '@/dossier/fields/testDossier';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import type { DriverProfile } from '@/rides/service/driverProfile';
import { DriverAccountSectionScreen } from './DriverAccountSectionScreen';
import { DriverProfileSummary } from './DriverProfileSummary';

const DRIVER = 'GET /drivers/me';
const PRIVATE = 'GET /me/private-profile';
const REQUESTS = 'GET /drivers/me/profile-change-requests';
const DOSSIER = 'GET /drivers/me/onboarding';
const NO_REVIEW = /^Chưa tải được kết quả xác minh/;

const driver = { id: 'driver-1', name: 'Hùng', phone: '0907654321', autoAcceptEnabled: false };
const signIn = (driverOnboardingPending?: boolean) =>
  useAuthStore.setState({
    token: 'token',
    role: 'driver',
    profile: { id: 'driver-1', role: 'driver', phone: '0907654321', name: 'Hùng', driverOnboardingPending },
  });

beforeEach(async () => {
  jest.useFakeTimers();
  testDevice.reset();
  clearAllMemoryReadCaches();
  await clearDriverOnboardingCache();
  signIn();
});
afterEach(async () => {
  if (shownAlert()) await act(async () => pressAlert());
  await later(1_000);
});

async function openAccount(
  script: Parameters<typeof scriptServer>[0] = {},
  params: DriverRoutes['DriverAccountSection'] = { section: 'private' },
) {
  const server = scriptServer({
    [DRIVER]: { data: driver },
    [PRIVATE]: { data: { legalName: 'Trần Văn Hùng', email: 'hung@x.vn' } },
    [REQUESTS]: { data: { items: [] } },
    'GET /drivers/me/phone-change': { data: null },
    ...script,
  });
  await openScreen('DriverAccountSection', DriverAccountSectionScreen, {
    params,
    leadsTo: ['DriverLegalDocuments', 'Other' as never],
  });
  await later(200);
  return server;
}

test.each<[DriverRoutes['DriverAccountSection'], string]>([
  [{ section: 'settings', detail: 'verification' }, 'Cài đặt chung'],
  [{ section: 'services' }, 'Tự nhận chuyến'],
  [{ detail: 'verification', registrationSection: 'unknown' }, 'Mục này không có trong hồ sơ hiện tại.'],
  [{ section: 'private', detail: 'legal' }, 'DriverLegalDocuments'],
  [{ section: 'private', detail: 'account' }, 'THÔNG TIN HỒ SƠ'],
])('%j leads to "%s"', async (params, text) => {
  await openAccount({ [DOSSIER]: { data: aDossier([aField('fullName')]) } }, params);
  expect(screen.getByText(text)).toBeTruthy();
});

const phoneRow = (disabled: boolean) => screen.getByRole('button', { name: /^Số điện thoại: 0907654321/, disabled });

test('a driver without a dossier can change the number, but nothing while an operator reviews a change', async () => {
  const pending = { status: 'PENDING', kind: 'PRIVATE_PROFILE', payload: { privatePatch: { email: 'moi@x.vn' } } };
  const server = await openAccount();
  expect(phoneRow(false)).toBeTruthy();
  expect(screen.queryByRole('button', { name: /^Email/ })).toBeNull(); // no call saves it

  server.answer(REQUESTS, { data: { items: [pending] } });
  await leaveScreen();
  await returnToScreen();
  await later(200);
  expect(screen.getByText('Thay đổi thông tin đang chờ Admin duyệt.')).toBeTruthy();
  expect(screen.getByText('Chờ duyệt: moi@x.vn')).toBeTruthy();
  expect(phoneRow(true)).toBeTruthy();
});

test('a failed reading is told once and can be repeated; the rest stays visible', async () => {
  const server = await openAccount({ [PRIVATE]: { status: 400 } });
  expect(shownAlert()?.message).toBe('Không tải được thông tin cá nhân.');
  expect(screen.getByText('Hùng')).toBeTruthy();
  expect(phoneRow(true)).toBeTruthy();
  await act(async () => pressAlert());

  server.answer(PRIVATE, { data: { legalName: 'Trần Văn Hùng' } });
  await fireEvent.press(screen.getByRole('button', { name: 'Thử lại' }));
  await later(200);
  expect(screen.getByText('Trần Văn Hùng')).toBeTruthy();
  expect(screen.queryByRole('button', { name: 'Thử lại' })).toBeNull();
});

test('only data that have been read can count as missing', async () => {
  const server = await openAccount({ [PRIVATE]: { status: 400 } });
  await act(async () => pressAlert());
  expect(screen.queryByText('Chưa bổ sung')).toBeNull();

  server.answer(PRIVATE, { data: { legalName: 'Trần Văn Hùng', gender: 'MALE', dateOfBirth: '1990-02-28' } });
  await fireEvent.press(screen.getByRole('button', { name: 'Thử lại' }));
  await later(200);
  expect(screen.getAllByText('Chưa bổ sung')).toHaveLength(1); // the emergency contact
});

test('personal data of a dossier are shown and changed there; until it has been read, nothing can be changed', async () => {
  signIn(false);
  const server = await openAccount({ [DOSSIER]: { status: 404 } });
  expect(shownAlert()?.message).toMatch(NO_REVIEW);
  expect(phoneRow(true)).toBeTruthy();
  await act(async () => pressAlert());

  const fields = [aField('phone', { label: 'Số điện thoại', value: '0907654321' }), aField('fullName')];
  server.answer(DOSSIER, { data: aDossier(fields) });
  await fireEvent.press(screen.getByRole('button', { name: 'Thử lại' }));
  await later(200);
  expect(screen.getByText('fullName 1')).toBeTruthy();
  await fireEvent.press(phoneRow(false));
  await later(200);
  expect(screen.getByRole('button', { name: 'Gửi duyệt' })).toBeTruthy();
});

test('the dialog for the emergency contact stays open, with what was typed, when the session is renewed', async () => {
  const fields = [aField('emergencyName'), aField('emergencyPhone')];
  await openAccount({ [DOSSIER]: { data: aDossier(fields) } });
  await fireEvent.press(screen.getByRole('button', { name: /^Người liên hệ khẩn cấp/ }));
  await later(200);
  await fireEvent.changeText(screen.getByLabelText('Họ tên người liên hệ'), 'Trần Thị Hoa');
  const renewed = { token: 'renewed', profile: { id: 'driver-1', role: 'driver', phone: '0912345678' } as const };
  await act(() => useAuthStore.getState().refreshDriverSession(renewed, 'token', new AbortController().signal));
  await later(1_000);
  expect(screen.getByLabelText('Họ tên người liên hệ').props.value).toBe('Trần Thị Hoa');
});

const liked = (count: number, label = 'Thân thiện') => ({ tag: `${label}${count}`, label, count, liked: true });
const disliked = { tag: 'late', label: 'Trễ', count: 3, liked: false };

test.each<[string, Partial<DriverProfile>, string[], string[]]>([
  ['nothing known', {}, ['—', 'Chưa có chi tiết đánh giá.'], ['ĐÁNH GIÁ TÍCH CỰC']],
  [
    'no rating yet, but older praise',
    { ratingFeedback: { totalRatings: 0, likeCount: 1234, categories: [liked(2)] } },
    ['1.234 lượt thích', '2 LƯỢT KHEN', 'Chưa có đánh giá sau chuyến.'],
    ['Thân thiện'],
  ],
  [
    'praise, and empty entries',
    { likeCount: 2.5, ratingFeedback: { totalRatings: 4, categories: [liked(9), liked(1, ' '), liked(-1), disliked] } },
    ['—', '9 LƯỢT KHEN', 'Thân thiện'],
    ['Trễ', 'Chưa có chi tiết đánh giá.'],
  ],
  [
    'only complaints',
    { ratingFeedback: { totalRatings: 3, categories: [disliked] } },
    [],
    ['Trễ', 'Chưa có chi tiết đánh giá.'],
  ],
])('ratings: %s', async (_, record, shown, hidden) => {
  await render(<DriverProfileSummary driver={{ ...driver, ...record }} />, { wrapper: OnScreen });
  for (const text of shown) expect(screen.getByText(text)).toBeTruthy();
  for (const text of hidden) expect(screen.queryByText(text)).toBeNull();
});
