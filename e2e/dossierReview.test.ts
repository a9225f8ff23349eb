// The sections of a driver's dossier during the review: approved values, proposed values, and rejected ones.
import type { Page } from '@playwright/test';
import { expect, startSignedIn, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { button, closeDialog, DRIVER, photograph, press, says, tapNotification } from './phone.ts';

/**
 * Plays one decision of an operator on this driver's dossier. The extra properties say what it
 * concerns: keys for chosen fields, a reason for a rejection, or fields and view for a prepared
 * state.
 */
const decide = (service: LocalService, step: string, more: object = {}) =>
  service.play('driver-dossiers', DRIVER, { as: 'operator', step, ...more });

const field = (driver: Page, name: string) => driver.getByRole('textbox', { name });

/**
 * Signs in before the first page opens, then walks through the menu to the list of sections. Tests
 * that need a special dossier prepare it before this call.
 */
async function openChecklist(driver: Page, service: LocalService) {
  await startSignedIn(driver, service, 'driver', DRIVER);
  await driver.goto('/');
  await press(driver, 'Mở menu tài xế');
  await press(driver, /^Cài đặt/);
  await press(driver, /^Thông tin tài xế/);
}

test('an identity card with a new number: the old one stays in use until the whole new card is approved', async ({
  driver,
  service,
}) => {
  // Prepares the dossier so that the test can type into the number's field below.
  await decide(service, 'set', { fields: { idNumber: { editEnabled: true } } });
  await openChecklist(driver, service);
  await press(driver, 'Căn cước công dân, Đã xác minh');
  await press(driver, 'Cập nhật');
  await field(driver, 'Số CCCD').fill('079088004321');
  // Sent with the new number alone, this must be refused: a new number needs new photos of the
  // card. The dialog has to be closed before the photos can be taken.
  await press(driver, 'Gửi duyệt');
  await says(driver, /Bổ sung đủ ảnh cccd mặt trước/i);
  await closeDialog(driver);
  await photograph(driver, 'CCCD mặt trước', 'cccd-front');
  await photograph(driver, 'CCCD mặt sau', 'cccd-back');
  await press(driver, 'Gửi duyệt');

  await press(driver, 'Căn cước công dân, Chờ duyệt');
  // While the decision is open, both numbers are shown: 079088001234 in use and 079088004321
  // proposed.
  await says(driver, 'Đang sử dụng: 079088001234');
  await says(driver, 'Đề nghị: 079088004321 · Chờ xác minh');
  await expect(button(driver, 'Cập nhật')).toBeDisabled();

  // A split decision: three parts are approved and the back of the card is rejected. The number
  // must then read as verified but still waiting for the whole set, not as in use.
  await decide(service, 'verify', { keys: ['idNumber', 'personalTaxCode', 'document:cccdFront'] });
  await decide(service, 'reject', { keys: ['document:cccdBack'], reason: 'Ảnh bị loá.' });
  await says(driver, 'Đề nghị: 079088004321 · Đã xác minh · Chờ áp dụng cả bộ');
  await says(driver, 'Ảnh bị loá.');
  await press(driver, 'Nộp lại');
  // Only the rejected side is replaced. The number and the front are not entered again, and the
  // final approval still has to bring the new number into use.
  await press(driver, /^Xóa CCCD mặt sau/);
  await photograph(driver, 'CCCD mặt sau', 'cccd-back');
  await press(driver, 'Nộp lại');

  await press(driver, 'Căn cước công dân, Chờ duyệt');
  await decide(service, 'verify');
  await says(driver, '079088004321');
  // The number alone proves little, since the proposal contained it as well. Only when no line
  // starts with "Đề nghị" is it the value in use.
  await expect(driver.getByText(/^Đề nghị/)).toHaveCount(0);
});

test('a rejected name can be edited, although its section does not list it', async ({ driver, service }) => {
  // The rejection comes before the app opens, so the section is already marked "Cần sửa" on the
  // first look.
  await decide(service, 'reject', { keys: ['fullName'], reason: 'Tên chưa khớp với CCCD.' });
  await openChecklist(driver, service);
  await press(driver, 'Căn cước công dân, Cần sửa');
  await says(driver, 'Tên chưa khớp với CCCD.');
  await press(driver, 'Nộp lại');
  await field(driver, 'Họ và tên').fill('Trần Văn Hưng');
  await press(driver, 'Nộp lại');
  await expect(button(driver, 'Căn cước công dân, Chờ duyệt')).toBeVisible();
  await decide(service, 'verify');
  await expect(button(driver, 'Căn cước công dân, Đã xác minh')).toBeVisible();
});

test('one side of the licence is rejected and the other is missing: each can be sent alone', async ({
  driver,
  service,
}) => {
  // Makes the back of the licence missing: it has no picture, no approved value, and was never
  // submitted. The front is rejected next, so the two sides need different treatment.
  await decide(service, 'set', {
    fields: { 'document:licenseBack': { value: [], approvedValue: null, status: 'SUBMITTED', submitted: false } },
  });
  await decide(service, 'reject', { keys: ['document:licenseFront'] });
  await startSignedIn(driver, service, 'driver', DRIVER);
  await driver.goto('/');
  await press(driver, 'Bổ sung hồ sơ'); // shown at once, because the driver cannot work without a licence
  await press(driver, 'Bằng lái xe, Cần bổ sung');
  await press(driver, 'Nộp lại');
  await press(driver, /^Xóa Bằng lái mặt trước/);
  await photograph(driver, 'Bằng lái mặt trước', 'license-front');
  await press(driver, 'Nộp lại');

  // With the front sent, the section still reads "Cần bổ sung", because the back is missing. The
  // rejected side went through "Nộp lại"; the missing one goes through "Cập nhật".
  await press(driver, 'Bằng lái xe, Cần bổ sung');
  await press(driver, 'Cập nhật');
  await photograph(driver, 'Bằng lái mặt sau', 'license-back');
  await press(driver, 'Gửi duyệt');
  await expect(button(driver, 'Bằng lái xe, Chờ duyệt')).toBeVisible();
});

test('a tapped notification opens another section, and the open form keeps its entries below', async ({
  driver,
  service,
}) => {
  // An address that was never given, so the text found at the end can only be what this test
  // typed.
  const empty = { value: '', approvedValue: null, status: 'SUBMITTED', submitted: false };
  const view = { initialDossierSections: { identity: 'entry' } };
  await decide(service, 'set', { fields: { temporaryAddress: empty }, view });
  await openChecklist(driver, service);
  await press(driver, /^Căn cước công dân/);
  await field(driver, 'Địa chỉ hiện tại').fill('85 Lê Lợi');

  // The data, not the visible text, says where the tap leads: to the licence section, while the
  // identity form is still open with an unsent address.
  const data = { screen: 'DriverRegistration', registrationSection: 'license' };
  await tapNotification(driver, { id: 'push-1', title: 'Hồ sơ', body: 'Bằng lái xe đã được duyệt.', data });
  await says(driver, 'Bằng lái mặt trước');
  // One step back must uncover the same form. If the notification had replaced it, or opened it
  // afresh, "85 Lê Lợi" would be gone.
  await press(driver, 'Quay lại');
  await expect(field(driver, 'Địa chỉ hiện tại')).toHaveValue('85 Lê Lợi');
});
