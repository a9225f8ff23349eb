// Users can read the documents that they have agreed to.
import type { Page } from '@playwright/test';
import { expect, startSignedIn, test } from './fixtures.ts';
import { closeDialog, DRIVER, dialog, press, RIDER } from './phone.ts';
import { openSettings } from './signIn.ts';

async function openDocuments(phone: Page) {
  await phone.goto('/');
  await openSettings(phone);
  await press(phone, 'Hợp đồng và chính sách');
}

test('a driver reads both documents, and opens the current agreement', async ({ driver, service }) => {
  await startSignedIn(driver, service, 'driver', DRIVER);
  await openDocuments(driver);
  await expect(driver.getByRole('heading', { name: 'Chính sách quyền riêng tư — Tài xế' })).toBeVisible();
  await expect(driver.getByText(/^Bản hiện hành · Đã đồng ý \d{2}\/\d{2}\/\d{4}$/)).toHaveCount(2);
  const page = driver.waitForEvent('popup');
  await driver.getByRole('link', { name: 'Điều khoản hiện hành' }).click();
  expect((await page).url()).toBe(`${service.origin}/review-docs/terms/driver?revision=7`);
});

test('a rider whose first read fails tries again', async ({ rider, service }) => {
  await startSignedIn(rider, service, 'rider', RIDER);
  await service.answer('GET', '/me/', { status: 500, times: 3 });
  await rider.goto('/');
  await rider.getByRole('tab', { name: 'Tài khoản' }).click();
  await expect(dialog(rider)).toContainText('Máy chủ đang bận');
  await press(rider, 'OK');
  await press(rider, 'Cài đặt');
  await press(rider, 'Hợp đồng và chính sách');
  await expect(dialog(rider)).toContainText('Máy chủ đang bận');
  await closeDialog(rider);
  await service.forgetAnswers();
  await rider.getByRole('button', { name: 'Thử lại' }).click();
  await expect(rider.getByRole('heading', { name: 'Điều khoản sử dụng dịch vụ — Khách hàng' })).toBeVisible();
  await expect(rider.getByRole('button', { name: 'Thử lại' })).toHaveCount(0);
});
