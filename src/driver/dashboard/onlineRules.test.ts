import { expect, test } from '@jest/globals';
import type { DriverProfile } from '@/rides/service/driverProfile';
import { dashboardGates } from './dashboardGates';
import { recordRefusal, serverRefusal } from './onlineRefusal';

const TOP_UP = 'Vui lòng nạp tiền vào ví để bật hoạt động và nhận chuyến mới.';
const INCOMPLETE = 'Hồ sơ của bạn còn thiếu mục bắt buộc. Vui lòng bổ sung và chờ xác minh trước khi bật hoạt động.';

const aDriver = (fields: Partial<DriverProfile> = {}): DriverProfile => ({
  id: 'd1',
  isOnline: false,
  autoAcceptEnabled: false,
  onboarding: { pending: false, version: 2 },
  eligibility: { canReceiveRides: true },
  ...fields,
});
const refused = (code: string, more: object = {}) =>
  aDriver({ eligibility: { canReceiveRides: false, code, ...more } });

const dialog = (kind: string, reason: string) => ({ show: 'dialog', kind, reason });
const cannotSwitch = (text: string) => ({ show: 'alert', title: 'Không bật được', text });
const cannotWork = (text: string) => ({ show: 'alert', title: 'Chưa thể hoạt động', text });

test.each([
  ['nothing', aDriver(), undefined],
  ['no record of eligibility', aDriver({ eligibility: undefined }), undefined],
  ['a debt, in our words', refused('WALLET_DEBT', { message: 'Nợ ví.' }), dialog('wallet', TOP_UP)],
  [
    'a least amount',
    refused('REVENUE_TOPUP_REQUIRED', { message: 'Nạp ví.', policy: { minTopupVnd: 50_000 } }),
    dialog('wallet', 'Bạn cần nạp tối thiểu 50.000\u00a0₫ và chờ duyệt để bật hoạt động và nhận chuyến mới.'),
  ],
  [
    'a least amount of 0',
    refused('REVENUE_TOPUP_REQUIRED', { message: 'Nạp ví.', policy: { minTopupVnd: 0 } }),
    dialog('wallet', 'Nạp ví.'),
  ],
  ['no least amount', refused('REVENUE_TOPUP_REQUIRED'), dialog('wallet', TOP_UP)],
  [
    'something missing in the dossier',
    refused('COMPLIANCE_REQUIRED', { message: 'Hồ sơ còn mục cần bổ sung.' }),
    dialog('profile', INCOMPLETE),
  ],
  [
    'a document that has run out',
    refused('COMPLIANCE_REQUIRED', { message: 'Đã hết hạn: bằng lái xe' }),
    dialog('profile', 'Đã hết hạn: bằng lái xe'),
  ],
  [
    'a dossier under review',
    refused('COMPLIANCE_REQUIRED', { message: 'Hồ sơ đang chờ duyệt.' }),
    cannotWork('Hồ sơ đang chờ duyệt.'),
  ],
  [
    'a contract that the server waits for itself',
    refused('CAR_CONTRACT_PROFILE_REQUIRED', { profileNeedsSupplement: false }),
    cannotWork('Hồ sơ chưa đủ điều kiện nhận chuyến.'),
  ],
  ['a contract', refused('CAR_CONTRACT_PROFILE_REQUIRED'), dialog('profile', INCOMPLETE)],
  [
    'an unfinished registration',
    aDriver({ onboarding: { pending: true, version: 2 } }),
    cannotWork('Hồ sơ chưa đủ điều kiện nhận chuyến.'),
  ],
  ['another reason', refused('SUSPENDED'), cannotWork('Tài khoản hiện chưa đủ điều kiện nhận chuyến.')],
])('what a driver sees before going online if their record has %s', (_, driver, shown) => {
  expect(recordRefusal(driver, false)?.refusal).toEqual(shown);
});

test.each([
  // code                          text                  online  return  shown
  ['DRIVER_FORCED_OFFLINE', 'Đã tắt.', true, true, null],
  ['DRIVER_FORCED_OFFLINE', 'Đã tắt.', true, false, cannotSwitch('Đã tắt.')],
  ['VERIFICATION_SELFIE_REQUIRED', 'Cần ảnh.', true, true, { ...cannotSwitch('Cần ảnh.'), show: 'selfie' }],
  ['REVENUE_TOPUP_REQUIRED', 'Nạp 50.000đ.', true, false, dialog('wallet', 'Nạp 50.000đ.')],
  ['INSUFFICIENT_CREDIT', 'Thiếu tiền.', true, true, null],
  ['COMPLIANCE_REQUIRED', 'Hồ sơ có mục cần sửa', true, false, dialog('profile', 'Hồ sơ có mục cần sửa')],
  ['COMPLIANCE_REQUIRED', 'Chờ duyệt.', true, false, cannotWork('Chờ duyệt.')],
  ['COMPLIANCE_REQUIRED', 'Chờ duyệt.', true, true, null],
  ['WALLET_DEBT', 'Đang có chuyến.', false, false, cannotSwitch('Đang có chuyến.')],
  [undefined, 'Lỗi.', true, true, cannotSwitch('Lỗi.')],
])('the server refuses with %s, "%s" (online: %s, by itself: %s)', (code, text, goesOnline, byItself, shown) => {
  expect(serverRefusal({ code, text, goesOnline, byItself })).toEqual(shown);
});

test('the home opens its gates one after the other, and a running ride needs no introduction', () => {
  const ready = {
    driver: aDriver(),
    account: 'd1',
    isStarting: false,
    isUpdateCleared: true,
    hasSynced: true,
    hasIntroduced: true,
    isOnRide: false,
  };
  const open = (change: Partial<typeof ready>) => {
    const { screenReady, serviceReady, onlineReady, locationActive } = dashboardGates({ ...ready, ...change });
    return [screenReady, serviceReady, onlineReady, locationActive].map(Number).join('');
  };
  expect(open({})).toBe('1111');
  expect(open({ hasIntroduced: false })).toBe('1100');
  expect(open({ hasIntroduced: false, isOnRide: true })).toBe('1101');
  expect(open({ driver: refused('WALLET_DEBT') })).toBe('1111'); // the switch says why
  expect(open({ driver: refused('COMPLIANCE_REQUIRED') })).toBe('1000');
  for (const closed of [{ hasSynced: false }, { account: 'd2' }, { isStarting: true }, { isUpdateCleared: false }]) {
    expect(open(closed)).toBe('0000');
  }
});
