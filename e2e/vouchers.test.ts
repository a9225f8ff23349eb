// Promotion codes for a booking: found by the app, typed by the rider, or from a link.
import type { Page } from '@playwright/test';
import { expect, startSignedIn, test } from './fixtures.ts';
import { button, closeDialog, dialog, press, RIDER } from './phone.ts';
import { bookButton, openBookingForm } from './rides.ts';

const code = (rider: Page, name: string) => rider.getByRole('checkbox', { name: new RegExp(`^${name}`) });
const codeField = (rider: Page) => rider.getByRole('textbox', { name: 'Nhập mã giảm giá' });

test('the app applies a code by itself; the rider chooses others, and books at the new price', async ({
  rider,
  service,
}) => {
  await openBookingForm(rider, service);
  await expect(bookButton(rider)).toHaveText(/11\.000/);
  await press(rider, 'Tiền mặt');
  await rider.getByRole('radio', { name: /^Chuyển khoản/ }).click();

  await press(rider, 'Đã áp dụng 1 mã');
  await codeField(rider).fill(' tangban ');
  await press(rider, 'Thêm');
  await expect(dialog(rider)).toContainText('Đang chọn mã phần trăm');
  await closeDialog(rider);
  await expect(code(rider, 'TANGBAN')).toBeDisabled();
  await code(rider, 'CHAOZUVO').click();
  await code(rider, 'TANGBAN').click();
  await press(rider, 'Áp dụng 1 mã');
  await expect(bookButton(rider)).toHaveText(/9\.000/);

  // Selects the code for transfers, which can be combined with the first one.
  await press(rider, 'Đã áp dụng 1 mã');
  await code(rider, 'CHUYENKHOAN').click();
  await press(rider, 'Áp dụng 2 mã');
  await expect(button(rider, 'Đã áp dụng 2 mã')).toBeVisible();
  await bookButton(rider).click();
  await expect(rider.getByText('Đang tìm tài xế', { exact: true })).toBeVisible();

  const [{ body }] = await service.requests({ method: 'POST', path: '/rides/' });
  expect(body).toMatchObject({ voucherCodes: ['TANGBAN', 'CHUYENKHOAN'], paymentMethod: 'BANK_TRANSFER' });
  const checks = await service.requests({ method: 'POST', path: '/vouchers/*' });
  const questions = checks.map(({ path, body }) => path + JSON.stringify(body));
  expect(questions).toEqual([...new Set(questions)]); // no check was repeated
});

test('a code from a link is applied when a destination has been chosen', async ({ rider, service }) => {
  await startSignedIn(rider, service, 'rider', RIDER);
  await rider.goto('/?voucher=tangban');
  await press(rider, 'Bạn muốn đi đâu?');
  await expect(rider.locator('input:focus')).toHaveValue('');
  await rider.keyboard.type('nha tho duc ba');
  await rider.getByRole('button', { name: /^Nhà thờ Đức Bà/ }).click();
  await press(rider, 'Xác nhận điểm đến');
  await expect(bookButton(rider)).toHaveText(/9\.000/);
});
