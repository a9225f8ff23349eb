// A ticket about a ride, from the question to the closed ticket.
import type { Page } from '@playwright/test';
import { expect, startSignedIn, test } from './fixtures.ts';
import { button, closeDialog, dialog, press, RIDER, says } from './phone.ts';

const SUBJECT = 'Giá chuyến hoặc quãng đường không đúng';

/** Opens the latest notification with this title, and presses `wayOn` in it. */
async function openNotice(rider: Page, title: string, wayOn: string) {
  await rider.goto('/');
  await press(rider, /^Thông báo/);
  await button(rider, new RegExp(`^Chưa đọc. ${title}[.]`))
    .first()
    .click();
  await press(rider, wayOn);
}

async function writeQuestion(rider: Page, question: string) {
  await press(rider, 'Nhóm vấn đề: Chọn nhóm vấn đề');
  await press(rider, 'Thanh toán');
  await press(rider, 'Vấn đề cụ thể: Chọn vấn đề cụ thể');
  await press(rider, SUBJECT);
  await expect(rider.getByRole('textbox', { name: 'Mô tả thêm' })).toBeFocused();
  await rider.keyboard.type(question);
  const picker = rider.waitForEvent('filechooser');
  await press(rider, 'Thêm ảnh');
  await (await picker).setFiles('service/pictures/meeting-point.jpg');
  await expect(button(rider, 'Xóa ảnh đính kèm')).toBeVisible();
}

test('a ticket with a photo is asked back, answered, reopened, rated and closed, although answers get lost', async ({
  rider,
  service,
}) => {
  await startSignedIn(rider, service, 'rider', RIDER);
  await openNotice(rider, 'Chuyến đi của bạn', 'Xem chuyến đi');
  await press(rider, /^Hỗ trợ chuyến #/);
  await says(rider, 'Chưa có yêu cầu hỗ trợ cho chuyến này.');
  await writeQuestion(rider, 'Ứng dụng báo 45.000 đồng, tài xế thu 60.000 đồng.');
  await service.answer('POST', '/support/uploads', { delayMs: 3_000 });
  await service.answer('POST', '/support', { cut: 'after' });
  await press(rider, 'Gửi yêu cầu');
  await press(rider, 'Quay lại');
  await press(rider, /^Hỗ trợ chuyến #/);
  await expect(button(rider, 'Đang gửi…')).toBeDisabled();
  await says(rider, 'Đã tiếp nhận', 20_000);
  const requests = await service.requests({ method: 'POST', path: '/support' });
  expect(requests).toHaveLength(1);
  const { requestId, attachmentUrl } = requests[0].body as { requestId: string; attachmentUrl: string };
  expect(attachmentUrl).toMatch(/^\/uploads\/support\//);
  const operator = (step: string, body: string) => service.play('support', requestId, { as: 'operator', step, body });

  await operator('askBack', 'Bạn đã trả tiền mặt hay chuyển khoản?');
  await openNotice(rider, 'Cần bổ sung thông tin hỗ trợ', 'Xem yêu cầu hỗ trợ');
  const reply = rider.getByPlaceholder('Bổ sung thông tin zuvo yêu cầu…');
  await reply.fill('Tôi trả tiền mặt.');
  await service.answer('POST', '/support/*/messages', { cut: 'before' });
  await press(rider, 'Gửi phản hồi');
  await says(rider, /^Không kết nối được/);
  await closeDialog(rider);
  await expect(reply).toHaveValue('Tôi trả tiền mặt.');
  await press(rider, 'Gửi phản hồi');
  await says(rider, 'Đang được hỗ trợ');
  await expect(rider.getByText('Tôi trả tiền mặt.')).toHaveCount(1);

  await operator('resolve', 'Tài xế sẽ trả lại 15.000 đồng.');
  await openNotice(rider, 'Yêu cầu hỗ trợ đã có phản hồi', 'Xem yêu cầu hỗ trợ');
  await press(rider, 'Vẫn cần hỗ trợ');
  await says(rider, 'Đang được hỗ trợ');
  await operator('resolve', 'Chúng tôi đã hoàn 15.000 đồng vào ví thưởng của bạn.');
  await says(rider, 'Chúng tôi đã hoàn 15.000 đồng vào ví thưởng của bạn.'); // the page is still open
  await rider.getByRole('textbox', { name: 'Góp ý thêm (không bắt buộc)' }).fill('Nhanh và rõ ràng.');
  await press(rider, 'Hữu ích');
  await expect(button(rider, 'Hữu ích')).toHaveAttribute('aria-selected', 'true');
  await press(rider, 'Đã ổn, kết thúc hỗ trợ');
  await says(rider, 'Đã kết thúc');
  await expect(button(rider, 'Gửi phản hồi')).toHaveCount(0);
  await expect(dialog(rider)).toHaveCount(0);
});
