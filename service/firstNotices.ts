// The notifications to start with: one for each place that a tap can lead to.
import { type Account, allAccounts } from './base/accounts.ts';
import { now, timeText } from './base/clock.ts';
import { type Notice, notify } from './base/notices.ts';
import type { Resource } from './base/routes.ts';
import { FIRST_DELIVERY_ID } from './deliveries/firstDelivery.ts';
import { ridesOf } from './rides/ride.ts';
import { ticketsOf } from './support.ts';

/**
 * The part of a notice that the lists below write out. The ride id and the times are missing here
 * because addEarlier works them out from the data and the position.
 */
type FirstNotice = Pick<Notice, 'type' | 'title' | 'body' | 'data'>;

/**
 * The gap between two neighbouring notices, and also the age of the newest one. The 13 notices of
 * a rider reach back 13 × 7 = 91 hours, the 12 of a driver 84 hours.
 */
const HOURS_BETWEEN = 7;

export const firstNotices: Resource = {
  // Rides and support tickets must exist before this runs. The notices take their ids at this
  // moment, and a ride or ticket added later is not linked to them.
  seed() {
    for (const account of allAccounts()) {
      // The last ride in the account's list, or undefined when there is none. The notices about a
      // ride are still added then, but without an id to open.
      const ride = ridesOf(account.id).at(-1);
      const ticket = ticketsOf(account).at(-1);
      // Any account that is not a rider gets the driver's list. Both functions take the same two
      // ids in the same order, which is what lets one call serve either.
      const notices = (account.role === 'rider' ? forRider : forDriver)(ride?.id, ticket?.id);
      // Turns the index, which counts from the oldest, into a place that counts from the newest.
      // With 13 notices, index 0 gets place 13 and index 12 gets place 1. Going from oldest to
      // newest also means that notify receives them in the order of their times.
      for (const [index, notice] of notices.entries()) addEarlier(account, notice, notices.length - index);
    }
  },
  // Answers no requests of its own; the notices reach the accounts through notify.
  routes() {},
};

/** Notifications with a low `place` are the latest, and unread. */
function addEarlier(account: Account, notice: FirstNotice, place: number) {
  // Place 1 lies 7 hours, or 25,200,000 ms, before now, and each further place another 7 hours. No
  // notice gets the present time, so one sent after the seed is newer than all of these.
  const createdAt = timeText(now() - place * HOURS_BETWEEN * 3600_000);
  // Places 1 to 6 stay unread, which in both lists begins with the notice about the news. Older
  // ones count as read at the moment they were created: seven for a rider and six for a driver.
  const readAt = place > 6 ? createdAt : null;
  // Copies the ride id out of the data, so the two stay equal. It becomes null when the notice has
  // no data, when its data names no ride, or when the account has no ride yet.
  notify(account, { ...notice, rideId: (notice.data?.rideId as string | undefined) ?? null, createdAt, readAt });
}

/** Oldest first. */
const forRider = (rideId?: string, supportTicketId?: string): FirstNotice[] => [
  {
    type: 'REGISTRATION_COMPLETED',
    title: 'Chào mừng bạn đến với Zuvo',
    body: 'Tài khoản của bạn đã sẵn sàng. Hãy đặt chuyến đi đầu tiên.',
    data: { screen: 'RiderHome' },
  },
  {
    type: 'ADMIN_MESSAGE',
    title: 'Bổ sung người liên hệ khẩn cấp',
    body: 'Thêm một người thân để chúng tôi liên hệ khi cần.',
    data: { screen: 'RiderPersonalInfo', fieldKeys: ['emergencyContact'] },
  },
  {
    type: 'ADMIN_MESSAGE',
    title: 'Yêu cầu hỗ trợ đã có phản hồi',
    body: 'Chúng tôi đã trả lời câu hỏi của bạn về chuyến đi ra sân bay.',
    data: { supportTicketId },
  },
  {
    type: 'ADMIN_MESSAGE',
    title: 'Ví thưởng có thay đổi',
    body: 'Xem số dư và các khoản được dùng cho chuyến đi.',
    data: { screen: 'RiderWallet' },
  },
  {
    type: 'ADMIN_MESSAGE',
    title: 'Đơn giao hàng đã đến nơi',
    body: 'Mở để xem lại tuyến giao và cước.',
    data: { deliveryId: FIRST_DELIVERY_ID },
  },
  {
    type: 'ADMIN_MESSAGE',
    title: 'Ảnh CCCD chưa rõ',
    body: 'Vui lòng chụp lại mặt trước và mặt sau ở nơi đủ sáng, không bị loá và thấy trọn bốn góc.',
    data: { screen: 'RiderDocumentsUpdate', fieldKeys: ['cccdFrontUrl', 'cccdBackUrl'] },
  },
  {
    type: 'ADMIN_MESSAGE',
    title: 'Cập nhật ảnh đại diện',
    body: 'Một ảnh rõ mặt giúp tài xế nhận ra bạn nhanh hơn.',
    data: { screen: 'RiderPersonalInfo', fieldKeys: ['avatar'] },
  },
  {
    type: 'ADMIN_MESSAGE',
    title: 'Bản tin mới cho bạn',
    body: 'Đặt xe theo giờ hẹn, điểm đón mới tại sân bay và nhiều tin khác.',
    data: { screen: 'News', imageUrl: '/uploads/ui-media/cover-rider.png' },
  },
  {
    type: 'ADMIN_MESSAGE',
    title: 'Biên nhận chuyến đi',
    body: 'Chuyến đi của bạn đã hoàn tất. Biên nhận nằm trong lịch sử.',
    data: { rideId, status: 'COMPLETED' },
  },
  {
    type: 'REFERRAL_COMMISSION_PAID',
    title: 'Bạn nhận được thưởng giới thiệu',
    body: '20.000 ₫ đã được cộng vào ví thưởng.',
  },
  {
    type: 'RIDE_STATUS_UPDATED',
    title: 'Chưa tìm được tài xế',
    body: 'Hiện chưa có tài xế gần bạn. Vui lòng đặt lại sau ít phút.',
    data: { type: 'RIDE_SEARCH_FAILED' },
  },
  {
    type: 'RIDE_SCHEDULED_CREATED',
    title: 'Chuyến đi của bạn',
    body: 'Mở để xem điểm đón, điểm đến và tài xế.',
    data: { rideId },
  },
  {
    type: 'VOUCHER_REFERRAL',
    title: 'Bạn có một ưu đãi',
    body: 'Giảm 20%, tối đa 20.000 ₫ cho chuyến đi tiếp theo. Ưu đãi tự hiện khi bạn đặt xe.',
  },
];

/** Oldest first. */
const forDriver = (rideId?: string, supportTicketId?: string): FirstNotice[] => [
  {
    type: 'REGISTRATION_COMPLETED',
    title: 'Hồ sơ đã được duyệt',
    body: 'Bạn có thể bật nhận chuyến ngay bây giờ.',
  },
  {
    type: 'ADMIN_MESSAGE',
    title: 'Kiểm tra thông tin cá nhân',
    body: 'Vui lòng xem lại họ tên và địa chỉ trong hồ sơ.',
    data: { screen: 'DriverRegistration', registrationSection: 'personal' },
  },
  {
    type: 'ADMIN_MESSAGE',
    title: 'Yêu cầu hỗ trợ đã có phản hồi',
    body: 'Chúng tôi đã trả lời câu hỏi của bạn về phí cầu đường.',
    data: { supportTicketId },
  },
  {
    type: 'ADMIN_MESSAGE',
    title: 'Đơn giao hàng của bạn',
    body: 'Mở để xem điểm lấy và điểm giao.',
    data: { deliveryId: FIRST_DELIVERY_ID },
  },
  {
    type: 'ADMIN_MESSAGE',
    title: 'Có đơn giao hàng chờ nhận',
    body: 'Xem các đơn gần bạn.',
    data: { deliveryOfferId: FIRST_DELIVERY_ID, deliveryId: FIRST_DELIVERY_ID },
  },
  {
    type: 'ADMIN_MESSAGE',
    title: 'Bảo hiểm xe sắp hết hạn',
    body: 'Tải lên bảo hiểm mới để không bị gián đoạn nhận chuyến.',
    data: { screen: 'DriverRegistration', registrationSection: 'insurance' },
  },
  {
    type: 'ADMIN_MESSAGE',
    title: 'Bản tin mới cho tài xế',
    body: 'Điểm đón mới tại sân bay và giờ cấm xe cuối tuần.',
    data: { screen: 'News', imageUrl: '/uploads/ui-media/cover-driver.png' },
  },
  {
    type: 'ADMIN_MESSAGE',
    title: 'Khách quen đang tìm xe',
    body: 'Xem những khách đã từng đi với bạn.',
    data: { screen: 'DriverOpenBoard' },
  },
  {
    type: 'ADMIN_MESSAGE',
    title: 'Chuyến đi đã hoàn tất',
    body: 'Thu nhập của chuyến đã được ghi lại trong lịch sử.',
    data: { rideId, status: 'COMPLETED' },
  },
  {
    type: 'REFERRAL_COMMISSION_PAID',
    title: 'Bạn nhận được thưởng giới thiệu',
    body: '50.000 ₫ đã được cộng vào ví thưởng.',
  },
  {
    type: 'ADMIN_MESSAGE',
    title: 'Nạp tiền thành công',
    body: '500.000 ₫ đã vào ví tài xế.',
    data: { screen: 'DriverWallet' },
  },
  {
    type: 'ADMIN_MESSAGE',
    title: 'Khách đánh giá chuyến đi của bạn',
    body: 'Mở để xem chuyến đi này.',
    data: { rideId },
  },
];
