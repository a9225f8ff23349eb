import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, screen, userEvent } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import type { DriverRoutes } from '@/core/screen/routes';
import { later, openScreen, shownParams } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { clearDriverOnboardingCache } from '../data/dossierAccess';
import type { DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import { aDossier, aField, anEmptyField } from '../fields/testDossier';
import { DriverRegistrationScreen } from './DriverRegistrationScreen';

const READ = 'GET /drivers/me/onboarding';
const SEND = 'PATCH /drivers/me/onboarding';
const REVIEW = { section: 'private', detail: 'verification' } as const;

beforeEach(async () => {
  jest.useFakeTimers();
  testDevice.reset();
  await clearDriverOnboardingCache();
  useAuthStore.setState({
    token: 'token',
    role: 'driver',
    profile: { id: 'driver-1', role: 'driver', phone: '0907654321', name: 'Hùng' },
  });
});

const user = userEvent.setup({ advanceTimers: jest.advanceTimersByTime });
const address = () => screen.getByLabelText('Địa chỉ');

/** A section that is being filled in for the first time, unless `values` say otherwise. */
const entering = (field: DossierField, values: Partial<DriverOnboardingView> = {}) =>
  aDossier([field], { initialDossierSections: { identity: 'entry' }, ...values });
const empty = anEmptyField('address', { label: 'Địa chỉ' });

async function openReview(view: DriverOnboardingView, params: DriverRoutes['DriverAccountSection'] = {}) {
  const server = scriptServer({ [READ]: { data: view } });
  await openScreen('DriverAccountSection', DriverRegistrationScreen, {
    params: { ...REVIEW, ...params },
    leadsTo: ['DriverProfileEdit'],
  });
  await later(200);
  return server;
}

const readAgain = async () => {
  await act(async () => testDevice.set('appState', 'background'));
  await act(async () => testDevice.set('appState', 'active'));
  await later(200);
};

test('if another phone completes a section, the open form stays until it has no unsent entries', async () => {
  const server = await openReview(entering(empty), { registrationSection: 'identity' });
  await user.type(address(), '12 Lê Lợi');
  const sent = aField('address', { label: 'Địa chỉ', value: '1 Lê Duẩn', status: 'SUBMITTED' });
  server.answer(READ, { data: entering(sent, { revision: 8, initialDossierSections: { identity: 'pending' } }) });
  await readAgain();
  expect(address().props.value).toBe('12 Lê Lợi');
  await user.clear(address());
  await later(100);
  expect(screen.queryByLabelText('Địa chỉ')).toBeNull();
  expect(screen.getByText('1 Lê Duẩn')).toBeTruthy();
});

test('if a section was sent from elsewhere, the driver is told before the form closes', async () => {
  const server = await openReview(entering(empty), { registrationSection: 'identity' });
  await user.type(address(), '12 Lê Lợi');
  const sent = aField('address', { label: 'Địa chỉ', value: '1 Lê Duẩn', status: 'SUBMITTED', editable: false });
  server.answer(READ, { data: entering(sent, { revision: 8, initialDossierSections: { identity: 'pending' } }) });
  await readAgain();
  expect(shownAlert()?.message).toBe('Mục hồ sơ vừa thay đổi hoặc đang chờ xử lý.');
  expect(screen.getByRole('button', { name: 'Gửi duyệt' })).toBeDisabled();
  await readAgain(); // a look at another app
  await act(async () => pressAlert('Đóng'));
  await later(1_000);
  expect(screen.queryByRole('button', { name: 'Gửi duyệt' })).toBeNull();
  expect(screen.getByText('1 Lê Duẩn')).toBeTruthy();
});

test('a first entry without an answer leads back to the checklist once it is found to be saved', async () => {
  const view = entering(empty);
  const server = await openReview(view);
  await user.press(screen.getByRole('button', { name: 'Căn cước công dân, Cần bổ sung' }));
  await later(200);
  await user.type(address(), '12 Lê Lợi');

  const saved = aField('address', {
    label: 'Địa chỉ',
    value: '12 Lê Lợi',
    status: 'SUBMITTED',
    submittedRevision: view.revision + 1,
    editable: false,
  });
  const next = entering(saved, { revision: view.revision + 1, initialDossierSections: { identity: 'pending' } });
  server.answer(SEND, 'lost');
  server.answer(READ, { data: next });
  await user.press(screen.getByRole('button', { name: 'Gửi duyệt' }));
  await later(15_000);
  expect(rootNavigationRef.getRootState()?.routes).toHaveLength(1);
  expect(shownParams()).toEqual(REVIEW);
  expect(screen.getByRole('button', { name: 'Căn cước công dân, Chờ duyệt' })).toBeTruthy();
  expect(server.calls().filter((call) => call === SEND)).toHaveLength(1);
});

test('on a slow connection the button for a correction shows that the dossier is being read', async () => {
  const refused = aField('address', { label: 'Địa chỉ', status: 'REJECTED', reason: 'Chưa khớp.' });
  const server = await openReview(aDossier([refused]), { registrationSection: 'identity' });
  server.answer(READ, { afterMs: 7_000, data: aDossier([refused]) });
  await readAgain();
  await later(1_000);
  expect(screen.getByRole('button', { name: 'Nộp lại', disabled: true, busy: true })).toBeTruthy();
  await later(7_000);
  expect(screen.getByRole('button', { name: 'Nộp lại', disabled: false, busy: false })).toBeTruthy();
});

test('after a failed read the known dossier stays, but nothing can be sent until a read succeeds', async () => {
  const refused = aField('address', { label: 'Địa chỉ', status: 'REJECTED', reason: 'Chưa khớp.' });
  const server = await openReview(aDossier([refused]), { registrationSection: 'identity' });
  const send = () => screen.getByRole('button', { name: 'Nộp lại' });
  server.answer(READ, { status: 400 });
  await readAgain();
  expect(screen.getByText('Chưa khớp.')).toBeTruthy();
  expect(send()).toBeDisabled();

  server.answer(READ, { data: aDossier([refused]) });
  await user.press(screen.getByRole('button', { name: 'Thử lại' }));
  await later(200);
  await user.press(send());
  expect(shownParams()).toEqual({ fieldKey: 'address', registrationSection: 'identity', resubmit: true });
});
