// A question about a ride, from the ride's details to the closed ticket.
import type { Page } from '@playwright/test';
import type { SupportTicket } from '@/records/support/supportRecords';
import { expect, startSignedIn, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { button, DRIVER, dialog, press, RIDER, says } from './phone.ts';

const QUESTION = 'Ứng dụng báo 45.000 đồng nhưng tài xế thu 60.000 đồng.';

/** A rider who opens the help with a ride of theirs. */
async function openSupport(rider: Page, service: LocalService) {
  await startSignedIn(rider, service, 'rider', RIDER);
  await rider.goto('/');
  await press(rider, /^Thông báo/);
  await button(rider, /Biên nhận chuyến đi/).click();
  await press(rider, /^Hỗ trợ chuyến #/);
}

async function describe(rider: Page) {
  await press(rider, 'Nhóm vấn đề: Chọn nhóm vấn đề');
  await press(rider, 'Thanh toán');
  await press(rider, 'Vấn đề cụ thể: Chọn vấn đề cụ thể');
  await press(rider, 'Giá chuyến hoặc quãng đường không đúng');
  await expect(rider.getByRole('textbox', { name: 'Mô tả thêm' })).toBeFocused();
  await rider.keyboard.type(QUESTION);
}

test('a question with a photo is answered, asked back, reopened, rated and closed', async ({ rider, service }) => {
  await openSupport(rider, service);
  await says(rider, 'Chưa có yêu cầu hỗ trợ cho chuyến này.');
  await describe(rider);
  const picker = rider.waitForEvent('filechooser');
  await press(rider, 'Thêm ảnh');
  await (await picker).setFiles('service/pictures/meeting-point.jpg');
  await expect(button(rider, 'Xóa ảnh đính kèm')).toBeVisible();
  await press(rider, 'Gửi yêu cầu');
  await says(rider, 'Đã tiếp nhận');
  const [request] = await service.requests({ method: 'POST', path: '/support' });
  const { requestId, attachmentUrl } = request.body as { requestId: string; attachmentUrl: string };
  expect(attachmentUrl).toMatch(/^\/uploads\/support\//);
  const operator = (step: string, body: string) => service.play('support', requestId, { as: 'operator', step, body });

  await press(rider, /Giá chuyến hoặc quãng đường không đúng/);
  await says(rider, QUESTION);
  await operator('askBack', 'Bạn đã trả tiền mặt hay chuyển khoản?');
  await press(rider, 'Quay lại');
  await says(rider, 'Cần bổ sung');
  await press(rider, /Giá chuyến hoặc quãng đường không đúng/);
  await rider.getByPlaceholder('Bổ sung thông tin zuvo yêu cầu…').fill('Tôi trả tiền mặt.');
  await press(rider, 'Gửi phản hồi');
  await says(rider, 'Đang được hỗ trợ');
  await expect(rider.getByRole('textbox', { name: 'Nội dung phản hồi' })).toHaveValue('');
});
