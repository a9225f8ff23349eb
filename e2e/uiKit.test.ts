// The shared fields and controls in the gallery, used by mouse, finger and keyboard.
import { expect, test } from '@playwright/test';
import { serveGallery } from './gallery';
import { pull, tabTo } from './phone.ts';

test.use({ viewport: { width: 360, height: 740 } });
const { open } = serveGallery(9);

test('a form of ten fields is filled in by keyboard alone, and each field is visible in turn', async ({ page }) => {
  await open(page, 'forms');
  const fields = page.getByRole('textbox');
  await fields.first().focus();
  for (let field = 0; field < 10; field++) {
    await expect(fields.nth(field)).toBeFocused();
    await page.keyboard.type(`Nguyễn ${field}`);
    await page.waitForTimeout(400); // the form has scrolled
    await expect(fields.nth(field)).toBeInViewport({ ratio: 1 });
    await expect(fields.nth(field)).toHaveValue(`Nguyễn ${field}`);
    await page.keyboard.press('Tab');
  }

  await page.getByRole('button', { name: 'Xem mục còn thiếu' }).click();
  await expect(page.getByRole('radiogroup', { name: 'Loại tài xế' })).toBeInViewport({ ratio: 1 });
});

test('a date is typed, picked by touch, and picked by keyboard', async ({ page }) => {
  await open(page, 'pickers');
  const date = page.getByRole('textbox', { name: 'Ngày sinh' });
  await date.pressSequentially('050320049');
  await expect(date).toHaveValue('05/03/2004');
  for (const key of ['Home', 'ArrowRight', 'Backspace', '1']) await page.keyboard.press(key); // corrects one digit
  await expect(date).toHaveValue('15/03/2004');
  for (const key of ['Backspace', 'Tab']) await page.keyboard.press(key);
  await expect(date).toHaveValue('05/03/2004');

  const openCalendar = page.getByRole('button', { name: 'Chọn ngày sinh' });
  await openCalendar.tap();
  await page.getByRole('button', { name: 'Chọn năm' }).tap();
  await page.getByRole('button', { name: 'Năm 2008' }).tap();
  await page.getByRole('button', { name: 'Tháng 12' }).tap();
  await expect(page.getByRole('button', { name: 'Lịch sau' })).toBeDisabled(); // the latest date that the field allows
  await page.getByRole('button', { name: '31/12/2008' }).tap();
  await page.getByRole('button', { name: 'Chọn ngày', exact: true }).tap();
  await expect(date).toHaveValue('31/12/2008');

  await openCalendar.press('Enter');
  await tabTo(page, page.getByRole('button', { name: '15/12/2008' }));
  await page.keyboard.press('Enter');
  await tabTo(page, page.getByRole('button', { name: 'Chọn ngày', exact: true }));
  await page.keyboard.press('Enter');
  await expect(date).toHaveValue('15/12/2008');
  await expect(openCalendar).toBeFocused();
});

test('an option is found among 500, and a value that is not in the list is entered', async ({ page }) => {
  await open(page, 'pickers');
  await page.getByRole('button', { name: 'Phường: Phường 12' }).tap();
  await page.getByRole('textbox', { name: 'Tìm phường' }).fill('phuong 499');
  await page.getByRole('button', { name: 'Phường 499' }).tap();
  await expect(page.getByRole('button', { name: 'Phường: Phường 499' })).toBeVisible();

  const bank = page.getByRole('button', { name: 'Ngân hàng:' });
  await bank.press('Enter');
  await tabTo(page, page.getByRole('textbox', { name: 'Tìm ngân hàng' }));
  await page.keyboard.type('ngoai thuong');
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  await expect(bank).toHaveAccessibleName('Ngân hàng: Ngân hàng A');

  await bank.tap();
  await page.getByRole('textbox', { name: 'Tìm ngân hàng' }).fill('Quỹ tín dụng');
  await page.getByRole('button', { name: 'Khác · Nhập ngân hàng' }).tap();
  await page.getByRole('textbox', { name: 'Nhập ngân hàng' }).press('End');
  await page.keyboard.type(' Bình Thạnh ');
  await page.keyboard.press('Enter');
  await expect(bank).toHaveAccessibleName('Ngân hàng: Quỹ tín dụng Bình Thạnh');
});

test('a step is confirmed by a full swipe or a key, not by a tap or a short pull', async ({ page }) => {
  await open(page, 'controls');
  const thumb = page.getByRole('button', { name: 'Đã đến điểm đón' });
  await thumb.tap();
  await thumb.click();
  await pull(page, thumb, 100);
  await expect(page.getByText('Chưa xác nhận')).toBeVisible();
  await pull(page, thumb, 140);
  await expect(page.getByText('Đã xác nhận')).toBeVisible();

  await page.reload();
  await thumb.press('Enter');
  await expect(page.getByText('Đã xác nhận')).toBeVisible();
});

test('a tap closes the photo viewer, although the photo is still loading', async ({ page }) => {
  await page.route('**/missing.jpg', () => {}); // no answer
  await open(page, 'photos');
  await page.getByRole('button', { name: 'Không tải được' }).tap();
  const viewer = page.getByRole('button', { name: 'Đóng ảnh' });
  await viewer.tap();
  await expect(viewer).toBeHidden();
});
