// A new driver fills in the dossier, and an operator approves it.
import type { Page } from '@playwright/test';
import { expect, test } from './fixtures.ts';
import { choice, fillInForm, NEW_DRIVER, proveNumber } from './newDriver.ts';
import { button, photograph, press } from './phone.ts';

/**
 * A string name matches any part of a label, whatever its case, and fill fails if two text boxes
 * match, so each label must be distinctive on its page. Text already in the box is replaced.
 */
const enter = (phone: Page, label: string, text: string) => phone.getByRole('textbox', { name: label }).fill(text);

/**
 * Opens a picker, narrows it with the search box and taps the option by its whole text. That text
 * may also stand elsewhere on the page, so the last match is taken; without last(), two matches
 * would make the click fail.
 */
async function select(phone: Page, label: RegExp, search: string, option: string) {
  await press(phone, label);
  await phone.getByRole('textbox', { name: /^Tìm/ }).fill(search);
  await phone.getByText(option, { exact: true }).last().click();
}

type FillIn = (phone: Page) => Promise<void>;

/**
 * The picture argument is a prefix: "bike" yields bike-front, bike-rear, bike-side and
 * bike-side-right, so a picture must exist under all four names. Brand and model each serve both
 * as the search text and as the exact option.
 */
async function fillInVehicle(phone: Page, plate: string, brand: string, model: string, picture: string) {
  await enter(phone, 'Biển số xe', plate);
  await select(phone, /^Hãng xe/, brand, brand);
  await select(phone, /^Dòng xe/, model, model);
  await enter(phone, 'Màu xe', 'Trắng');
  await enter(phone, 'Năm sản xuất', '2022');
  await photograph(phone, 'Ảnh xe · Trước xe', `${picture}-front`);
  await photograph(phone, 'Ảnh xe · Sau xe', `${picture}-rear`);
  await photograph(phone, 'Ảnh xe · Bên trái', `${picture}-side`);
  await photograph(phone, 'Ảnh xe · Bên phải', `${picture}-side-right`);
}

/** How each section is filled in, by its title. */
const SECTIONS: Record<string, FillIn> = {
  'Ảnh đại diện': (phone) => photograph(phone, 'Ảnh đại diện', 'portrait-waist'),
  'Căn cước công dân': async (phone) => {
    await enter(phone, 'Địa chỉ thường trú', '12 Nguyễn Trãi, Phường Bến Thành, TP Hồ Chí Minh');
    await photograph(phone, 'CCCD mặt trước', 'cccd-front');
    await photograph(phone, 'CCCD mặt sau', 'cccd-back');
  },
  'Bằng lái xe': async (phone) => {
    await photograph(phone, 'Bằng lái mặt trước', 'license-front');
    await photograph(phone, 'Bằng lái mặt sau', 'license-back');
  },
  'Giấy tờ xe': async (phone) => {
    await choice(phone, 'Xe chính chủ').click();
    await photograph(phone, 'Giấy tờ xe · ảnh 1', 'vehicle-registration');
  },
  'Bảo hiểm xe': (phone) => photograph(phone, 'Bảo hiểm TNDS · ảnh 1', 'liability-insurance-front'),
  'Thông tin ngân hàng': async (phone) => {
    await photograph(phone, 'QR nhận tiền', 'vehicle-registration');
    await enter(phone, 'Tên', 'NGUYEN HOANG PHUONG THAO');
    // The search text differs from the option here: "mb bank" is typed, and the bank is then
    // listed as "MB". The exact match is case-sensitive and covers the whole text, so a longer
    // name containing "MB" is not taken.
    await select(phone, /^Tên ngân hàng/, 'mb bank', 'MB');
    await enter(phone, 'Số tài khoản ngân hàng', '0123456789');
  },
};

/**
 * Added only for the car, which therefore has nine sections to fill in; the motorbike has seven.
 */
const CAR_SECTIONS: Record<string, FillIn> = {
  'Đăng kiểm xe': (phone) => photograph(phone, 'Giấy đăng kiểm · ảnh 1', 'vehicle-inspection-upper'),
  'Giấy tờ HTX': async (phone) => {
    await enter(phone, 'Mã số thuế HTX', '0312345678');
    await photograph(phone, 'Giấy tờ HTX · ảnh 1', 'cooperative-registration');
  },
};

// Registers one test for each vehicle. Its first word also goes into the test's title, which keeps
// the titles different, as Playwright requires within a file.
for (const { vehicle, sections } of [
  {
    vehicle: ['Xe máy', 'Xăng'],
    sections: {
      ...SECTIONS,
      'Thông tin xe': (phone: Page) => fillInVehicle(phone, '59X3-555.55', 'Honda', 'Wave Alpha', 'bike'),
    },
  },
  {
    vehicle: ['Ô tô', '4 khách', 'Xăng'],
    sections: {
      ...SECTIONS,
      ...CAR_SECTIONS,
      'Thông tin xe': (phone: Page) => fillInVehicle(phone, '51H-555.55', 'Toyota', 'Vios', 'car'),
    },
  },
]) {
  test(`from the registration to the first day of work: ${vehicle[0]}`, async ({ driver, service }) => {
    test.setTimeout(180_000);
    await driver.goto('/');
    await proveNumber(driver);
    await fillInForm(driver, vehicle);
    await press(driver, 'Tạo tài khoản');
    await press(driver, 'Bổ sung hồ sơ');

    // The keys are the titles shown in the app, and they are visited in the order in which they
    // were written. A renamed section must be renamed here too, or its button is not found.
    for (const [title, fillIn] of Object.entries(sections)) {
      await press(driver, `${title}, Cần bổ sung`);
      await fillIn(driver);
      await press(driver, 'Gửi duyệt');
      // Waits until the list is back and shows the new state, so that the next round does not look
      // for its section too early.
      await expect(button(driver, `${title}, Chờ duyệt`)).toBeVisible();
    }
    // Catches a section that the app asks for but the tables above lack: its button would still
    // end in "Cần bổ sung".
    await expect(button(driver, /, Cần bổ sung$/)).toHaveCount(0);

    // No keys are named, and the next line expects the decision to reach every section.
    await service.play('driver-dossiers', NEW_DRIVER, { as: 'operator', step: 'verify' });
    for (const title of Object.keys(sections)) await expect(button(driver, `${title}, Đã xác minh`)).toBeVisible();
    await press(driver, 'Quay lại');
    await press(driver, 'Để sau'); // the introduction of the phone's permissions
    await driver.getByRole('switch', { name: 'Đã tắt' }).click();
    // The switch takes a new name once it is on. It must also become enabled, which may take
    // longer than a usual check.
    await expect(driver.getByRole('switch', { name: 'Đang hoạt động' })).toBeEnabled({ timeout: 25_000 });
  });
}
