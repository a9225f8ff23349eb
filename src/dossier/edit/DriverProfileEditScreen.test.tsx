import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, screen } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import type { DriverRoutes } from '@/core/screen/routes';
import { appIs, later, openScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { testDevice } from '@/platform/testDevice';
import { clearDriverOnboardingCache } from '../data/dossierAccess';
import type { DriverOnboardingView } from '../fields/dossierRecords';
import { aDossier, aField } from '../fields/testDossier';
import { DriverProfileEditScreen } from './DriverProfileEditScreen';

const profile = { id: 'driver-1', role: 'driver', phone: '0907654321', name: 'Hùng' } as const;

beforeEach(async () => {
  jest.useFakeTimers();
  testDevice.reset();
  await clearDriverOnboardingCache();
  useAuthStore.setState({ token: 'token', role: 'driver', profile: { ...profile, driverOnboardingPending: false } });
});

const dossier = (values: Partial<DriverOnboardingView> = {}) =>
  aDossier(
    [
      aField('fullName', { label: 'Họ và tên', status: 'REJECTED' }),
      aField('gender', { label: 'Giới tính' }),
      aField('idNumber', { label: 'Số CCCD', status: 'REJECTED' }),
      aField('personalTaxCode', { label: 'Mã số thuế' }),
      aField('emergencyName', { label: 'Họ tên người liên hệ', value: 'Lê Hoa' }),
      aField('emergencyPhone', { label: 'SĐT người liên hệ' }),
      aField('bankAccount', { label: 'Số tài khoản', group: 'payment' }),
      aField('document:healthCert', { label: 'Giấy khám', editable: false }),
    ],
    values,
  );

async function open(params: DriverRoutes['DriverProfileEdit'], view = dossier()) {
  const server = scriptServer({
    'GET /drivers/me/onboarding': { data: view },
    'GET /drivers/me': { data: { ...profile, autoAcceptEnabled: false } },
    'GET /drivers/me/profile-change-requests': { data: { items: [] } },
    'GET /drivers/me/phone-change': { data: null },
    'GET /me/email-verification': { data: null },
    'GET /me/private-profile': { data: {} },
  });
  await openScreen('DriverProfileEdit', DriverProfileEditScreen, { params, leadsTo: ['DriverAccountSection'] });
  await later(300);
  return server;
}

const title = () => screen.getAllByRole('heading')[0].children.join('');

test.each([
  ['Số điện thoại', { fieldKey: 'phone' }],
  ['Gmail', { fieldKey: 'email' }],
  ['Căn cước công dân', { fieldKey: 'idNumber', registrationSection: 'tax' }],
  ['Căn cước công dân', { fieldKey: 'personalTaxCode' }],
  ['Họ và tên', { fieldKey: 'fullName', registrationSection: 'identity' }],
  ['Người liên hệ khẩn cấp', { fieldKey: 'emergencyPhone' }],
  ['Thông tin ngân hàng', { fieldKey: 'bank', registrationSection: 'bank' }],
  ['Thông tin ngân hàng', { fieldKey: 'bankAccount', resubmit: true }],
])('"%s" opens for %o', async (editor, params) => {
  await open(params);
  expect(title()).toBe(editor);
});

test('in an older dossier, name and number of the emergency contact are edited in one form', async () => {
  await open({ fieldKey: 'emergencyName' }, dossier({ source: 'legacy' }));
  expect(title()).toBe('Người liên hệ khẩn cấp');
  expect(screen.getByLabelText('Họ tên người liên hệ')).toBeTruthy();
  expect(screen.getByLabelText('SĐT người liên hệ')).toBeTruthy();
});

test.each([
  [/^Thông tin này đã được xác minh và chỉ được xem/, { fieldKey: 'gender' }],
  [/^Mục này đang chờ xác minh hoặc chưa được phép/, { fieldKey: '', registrationSection: 'health' }],
  [/^Mục này đang chờ xác minh hoặc chưa được phép/, { fieldKey: 'emergencyName', registrationSection: 'personal' }],
  [/^Mục này không có trong hồ sơ hiện tại/, { fieldKey: '', registrationSection: 'stickerRear' }],
])('shows %s for %o', async (reason, params) => {
  await open(params);
  expect(screen.getByText(reason)).toBeTruthy();
  expect(screen.queryByRole('button', { name: 'Gửi duyệt' })).toBeNull();
});

test.each([
  ['Số tài khoản ngân hàng', { fieldKey: 'bank' }],
  ['Họ và tên', { fieldKey: 'fullName' }],
])('"%s" keeps what was typed when the session is renewed', async (label, params) => {
  await open(params);
  await fireEvent.changeText(screen.getByLabelText(label), '55556666777');
  const renewed = { token: 'renewed', profile: { ...profile, phone: '0912345678' } };
  await act(() => useAuthStore.getState().refreshDriverSession(renewed, 'token', new AbortController().signal));
  expect(screen.getByLabelText(label).props.value).toBe('55556666777');
  await later(1_000);
  expect(screen.getByLabelText(label).props.value).toBe('55556666777');
});

test.each([
  ['Họ và tên', { fieldKey: 'fullName' }, 'Trần Văn Hùng', 'Gửi duyệt'],
  ['SĐT người liên hệ', { fieldKey: 'emergencyPhone' }, '0912345678', 'Gửi yêu cầu'],
  ['Số tài khoản ngân hàng', { fieldKey: 'bank' }, '55556666777', 'Gửi duyệt'],
])('"%s" can be sent although the dossier could not be read again', async (label, params, text, action) => {
  const server = await open(params);
  await fireEvent.changeText(screen.getByLabelText(label), text);
  server.answer('GET /drivers/me/onboarding', { status: 400 });
  await appIs('background');
  await appIs('active');
  await later(1_000);
  server.answer('PATCH /drivers/me/onboarding', { data: dossier({ revision: 8 }) });
  await fireEvent.press(screen.getByRole('button', { name: action, disabled: false }));
  await later(1_000);
  expect(screen.getByText('DriverAccountSection')).toBeTruthy();
});
