/*
 * Opens the driver's wallet with the account card in it, lets the scripted server approve a
 * change, and checks that the open card shows the new account. The same steps run for three
 * triggers: a socket event, a return to the app and a pull to refresh.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, screen } from '@testing-library/react-native';
import { connectSocket } from '@/core/api/connectSocket';
import { clearAllMemoryReadCaches } from '@/core/api/memoryReadCache';
import { scriptServer } from '@/core/api/scriptedServer';
import { testSocket } from '@/core/api/testSocket';
import { appIs, later, openScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { testDevice } from '@/platform/testDevice';
import { WalletScreen } from '@/wallet/driverWallet/WalletScreen';
import { DriverReceivingAccount } from './DriverReceivingAccount';

// Jest lifts this call above the imports, so the factory has to load the fake socket itself.
jest.mock('socket.io-client', () => require('@/core/api/testSocket'));

const PROFILE = 'GET /me/private-profile';
const REQUESTS = 'GET /drivers/me/profile-change-requests';

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  // Cached reads outlive a test, and could otherwise show a later case the account from an earlier
  // one.
  clearAllMemoryReadCaches();
  testSocket.removeAllListeners();
  useAuthStore.setState({
    token: 'token',
    role: 'driver',
    profile: { id: 'driver-1', role: 'driver', phone: '0907654321' },
  });
  // Connecting comes after the old listeners are removed, so that the removal cannot take away new
  // ones.
  connectSocket('token');
});

const Wallet = () => <WalletScreen ReceivingAccount={DriverReceivingAccount} />;

test.each<[string, () => Promise<unknown>]>([
  ['after an event', () => act(async () => testSocket.emit('driver:availabilityChanged'))],
  ['after the return from another app', lookAtAnotherApp],
  ['after a pull to refresh', pullDown],
])('a bank account that an operator has approved appears in the open wallet %s', async (_, happens) => {
  const server = scriptServer({
    'GET /wallet/me': { data: { balance: 0, requests: [] } },
    'GET /wallet/transactions': { data: [] },
    'GET /drivers/me': { data: { id: 'driver-1', isOnline: false } },
    [PROFILE]: { data: { bankName: 'ACB', bankAccount: '11112222', bankAccountHolder: 'TRAN VAN HUNG' } },
    [REQUESTS]: { data: { items: [{ status: 'PENDING', kind: 'PRIVATE_PROFILE', requestedFields: ['bankAccount'] }] } },
  });
  await openScreen('DriverWallet', Wallet);
  await later(100);
  expect(screen.getByText('11112222')).toBeTruthy();
  // This driver has no dossier, so the pending request alone disables the button.
  expect(editButton()).toBeDisabled();

  // The answers change only after the first read, so 33334444 can appear only if the trigger
  // causes another read.
  server.answer(PROFILE, { data: { bankName: 'ACB', bankAccount: '33334444', bankAccountHolder: 'TRAN VAN HUNG' } });
  server.answer(REQUESTS, { data: { items: [] } });
  await happens();
  await later(100);
  expect(screen.getByText('33334444')).toBeTruthy();
  expect(editButton()).toBeEnabled();
  // The list covers the whole test: the state found on opening is not announced, only its change.
  expect(testDevice.records('announcedTexts')).toEqual(['Tài khoản ngân hàng: Đã xác minh']);
});

async function lookAtAnotherApp() {
  await appIs('background');
  await appIs('active');
}

const editButton = () => screen.getByRole('button', { name: 'Chỉnh sửa thông tin nhận tiền' });

function pullDown() {
  // The refresh event goes straight to the native control, which is found by its type.
  const [control] = screen.container.queryAll(({ type }) => type === 'RCTRefreshControl');
  return fireEvent(control, 'refresh');
}
