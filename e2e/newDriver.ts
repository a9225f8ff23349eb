// The steps of a driver's registration on the screens.
import type { Page } from '@playwright/test';
import { button, CODE } from './phone.ts';
import { codeField, enterPhone } from './signIn.ts';

export const NEW_DRIVER = '0912345678';
export const NEW_DRIVER_NAME = 'Nguyễn Hoàng Phương Thảo';

export const choice = (phone: Page, name: string) => phone.getByRole('radio', { name, exact: true });
export const consent = (phone: Page) => phone.getByRole('checkbox');
export const tick = (phone: Page) => consent(phone).click({ position: { x: 20, y: 20 } });
export const enterCode = (phone: Page) => codeField(phone).fill(CODE);

export async function proveNumber(phone: Page) {
  await enterPhone(phone, NEW_DRIVER);
  await enterCode(phone);
}

export async function chooseVehicle(phone: Page, vehicle: readonly string[]) {
  await button(phone, /^Khu vực/).click();
  await phone.getByText('TP. Hồ Chí Minh', { exact: true }).click();
  for (const name of vehicle) await choice(phone, name).click();
}

export async function fillInPerson(phone: Page) {
  await phone.getByLabel('Họ tên').fill(NEW_DRIVER_NAME);
  await phone.getByLabel('Gmail').fill('phuong.thao@gmail.com');
  await phone.getByLabel('Số CCCD').fill('079 190 001 234');
  await phone.getByRole('textbox', { name: 'Ngày sinh' }).fill('28021990');
  await choice(phone, 'Nữ').click();
}

export async function fillInForm(phone: Page, vehicle: readonly string[] = ['Xe máy', 'Xăng']) {
  await chooseVehicle(phone, vehicle);
  await button(phone, 'Tiếp tục').click();
  await fillInPerson(phone);
  await tick(phone);
}
