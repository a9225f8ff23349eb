// The news to start with, latest first: more than one page, with and without pictures and summaries.

interface FirstArticle {
  /**
   * The one short text that each article has, so a list can rely on it where the summary is
   * missing.
   */
  title: string;
  /**
   * Six of the 22 articles leave this out, so whatever shows an article must cope without it.
   * Those six have no picture either, which makes them the barest case: a title and a content.
   */
  summary?: string;
  /**
   * Plain text without markup. Paragraphs are parted by an empty line, written as \n\n; three
   * articles, the first, second and fourth, have two paragraphs, and the others have one.
   */
  content: string;
  /**
   * Left out of twelve articles. The ten that have a picture also have a summary, so the list
   * holds three combinations: both (10), a summary alone (6), and neither (6). No article has a
   * picture without a summary.
   */
  imageUrl?: string;
}

/**
 * A path on the server without host or port, so it has to be resolved against the address at which
 * the service runs. Four articles share this picture. The rider's news notification in
 * firstNotices.ts spells out the same path, so moving the file means changing both places.
 */
const RIDER_PICTURE = '/uploads/ui-media/cover-rider.png';
/**
 * Used by four articles too, and written out again in the driver's news notification in
 * firstNotices.ts. The two pictures that are not shared, one of a car and one of a bike, stand
 * directly in their articles and come from the folder of the vehicle catalogue instead.
 */
const DRIVER_PICTURE = '/uploads/ui-media/cover-driver.png';

/**
 * The position in the array is all that tells the age of an article, as the entries carry no date:
 * a newer one belongs at the top, and the welcome to the city stays last as the oldest. When
 * adding or removing entries, keep enough for more than one page and keep some without summary or
 * picture, since those cases are what the list is there to show. Figures in the texts, such as
 * booking from 30 minutes to 7 days ahead or deleting recordings after 7 days, are plain words
 * that do not follow the app's rules by themselves.
 */
export const FIRST_NEWS: FirstArticle[] = [
  {
    title: 'Đặt xe theo giờ hẹn: yên tâm cho chuyến bay sớm',
    summary: 'Chọn giờ đón trước đến 7 ngày, tài xế được giữ cho bạn.',
    content:
      'Bạn có thể đặt xe trước từ 30 phút đến 7 ngày. Chọn "Đặt trước" khi đặt xe, rồi chọn ngày và giờ đón.\n\nZuvo tìm tài xế trước giờ hẹn và báo cho bạn ngay khi có người nhận. Bạn có thể huỷ miễn phí khi chưa có tài xế.',
    imageUrl: RIDER_PICTURE,
  },
  {
    title: 'Điểm đón mới tại sân bay Tân Sơn Nhất',
    summary: 'Ga quốc nội có thêm khu vực đón tại làn D, tầng trệt nhà xe.',
    content:
      'Từ tuần này, khách đi từ ga quốc nội có thể chọn thêm điểm đón tại làn D, tầng trệt nhà xe TCP.\n\nKhi đặt xe, hãy kéo bản đồ đến đúng làn bạn đang đứng và nhắn cho tài xế số cột gần nhất.',
    imageUrl: DRIVER_PICTURE,
  },
  {
    title: 'Năm việc nên làm trước khi lên xe',
    content:
      'Kiểm tra biển số xe. So ảnh tài xế với người đang đón bạn. Nói điểm đến để tài xế xác nhận. Cài quai mũ bảo hiểm hoặc thắt dây an toàn. Chia sẻ chuyến đi cho người thân nếu bạn đi khuya.',
  },
  {
    title: 'Mùa mưa: đón và trả khách an toàn',
    summary: 'Chọn chỗ có mái che, tránh đoạn đường hay ngập.',
    content:
      'Khi trời mưa lớn, hãy hẹn đón ở nơi có mái che và dễ dừng xe. Nếu đoạn đường phía trước bị ngập, tài xế có thể đề nghị đổi điểm trả gần đó.\n\nThời gian chờ và giá có thể cao hơn ngày thường. Giá luôn hiện trước khi bạn đặt.',
    imageUrl: RIDER_PICTURE,
  },
  {
    title: 'Xe điện: thêm lựa chọn êm và sạch',
    summary: 'Xe máy điện và ô tô điện có mặt trong danh sách chọn xe.',
    content:
      'Bạn có thể chọn xe máy điện hoặc ô tô điện khi đặt chuyến. Nếu chưa có xe điện ở gần, hãy thử lại sau ít phút hoặc chọn loại xe khác.',
    imageUrl: '/uploads/vehicle-catalog/booking-car-4.png',
  },
  {
    title: 'Chuyển khoản cho tài xế bằng mã VietQR',
    content:
      'Khi đến nơi, chọn "Chuyển khoản" để xem mã VietQR của tài xế. Mở ứng dụng ngân hàng, quét mã và kiểm tra tên người nhận trước khi xác nhận.',
  },
  {
    title: 'Giờ làm việc của tổng đài trong dịp Tết',
    summary: 'Hỗ trợ qua ứng dụng hoạt động cả ngày, tổng đài từ 7 giờ đến 22 giờ.',
    content:
      'Trong dịp Tết, bạn vẫn có thể gửi yêu cầu hỗ trợ trong ứng dụng bất cứ lúc nào. Tổng đài làm việc từ 7 giờ đến 22 giờ hằng ngày.',
  },
  {
    title: 'Mời bạn bè, nhận thưởng vào ví',
    summary: 'Gửi mã giới thiệu của bạn và theo dõi phần thưởng trong ví.',
    content:
      'Mỗi tài khoản có một mã giới thiệu riêng. Khi bạn bè đăng ký bằng mã của bạn và hoàn thành chuyến đi, phần thưởng được cộng vào ví thưởng.',
    imageUrl: DRIVER_PICTURE,
  },
  {
    title: 'Gọi trong ứng dụng, không lộ số điện thoại',
    content:
      'Khách và tài xế có thể nhắn tin và gọi cho nhau ngay trong chuyến đi. Cuộc gọi dùng kết nối mạng, không tính cước điện thoại và không hiện số của bạn.',
  },
  {
    title: 'Quên đồ trên xe thì làm gì?',
    summary: 'Mở chuyến đi trong lịch sử và gửi yêu cầu hỗ trợ.',
    content:
      'Mở mục Lịch sử, chọn chuyến đi rồi chọn "Hỗ trợ". Mô tả món đồ và nơi bạn để quên. Chúng tôi sẽ liên hệ với tài xế giúp bạn.',
  },
  {
    title: 'Phố đi bộ Nguyễn Huệ cấm xe cuối tuần',
    summary: 'Từ 18 giờ thứ Bảy đến 24 giờ Chủ nhật.',
    content:
      'Xe không vào được đường Nguyễn Huệ trong giờ phố đi bộ. Hãy chọn điểm đón trên đường Pasteur hoặc Đồng Khởi để gặp tài xế nhanh hơn.',
    imageUrl: RIDER_PICTURE,
  },
  {
    title: 'Mũ bảo hiểm sạch cho mỗi chuyến xe máy',
    content:
      'Tài xế xe máy luôn mang theo mũ cho khách. Nếu mũ hỏng quai hoặc không vừa, bạn có thể đề nghị đổi hoặc huỷ chuyến và cho chúng tôi biết lý do.',
  },
  {
    title: 'Xuất hoá đơn cho chuyến đi công tác',
    summary: 'Gửi thông tin công ty trong phần chi tiết chuyến đi.',
    content:
      'Sau khi chuyến đi hoàn tất, mở chi tiết chuyến và chọn yêu cầu hoá đơn. Nhập đúng mã số thuế và địa chỉ e-mail nhận hoá đơn.',
  },
  {
    title: 'Thêm điểm dừng trên đường đi',
    summary: 'Ghé đón bạn hoặc lấy đồ mà không cần đặt chuyến thứ hai.',
    content:
      'Bạn có thể thêm một điểm dừng giữa điểm đón và điểm đến. Giá đã gồm quãng đường qua điểm dừng và hiện trước khi bạn đặt.',
    imageUrl: '/uploads/vehicle-catalog/booking-bike-scooter.png',
  },
  {
    title: 'Cẩn thận với người tự xưng là nhân viên Zuvo',
    summary: 'Không ai của Zuvo hỏi mã PIN hoặc mã xác minh của bạn.',
    content:
      'Đừng đọc mã PIN hoặc mã xác minh cho bất cứ ai, kể cả người nói rằng họ gọi từ tổng đài. Nếu đã lỡ cung cấp, hãy đổi mã PIN ngay và gửi yêu cầu hỗ trợ.',
  },
  {
    title: 'Đánh giá chuyến đi giúp dịch vụ tốt hơn',
    content:
      'Sau mỗi chuyến đi, hãy dành vài giây để đánh giá. Nhận xét của bạn giúp tài xế phục vụ tốt hơn và giúp chúng tôi xử lý sớm những việc chưa hài lòng.',
  },
  {
    title: 'Đường Lê Lợi thông xe trở lại',
    summary: 'Thời gian đi qua trung tâm Quận 1 ngắn hơn vào giờ cao điểm.',
    content:
      'Đường Lê Lợi đã mở lại cho xe chạy hai chiều. Bản đồ và thời gian dự kiến trong ứng dụng đã được cập nhật.',
    imageUrl: DRIVER_PICTURE,
  },
  {
    title: 'Đi cùng trẻ nhỏ',
    summary: 'Ghi chú cho tài xế để có thêm thời gian lên xe.',
    content:
      'Hãy ghi chú khi đặt xe nếu bạn đi cùng trẻ nhỏ hoặc người lớn tuổi. Tài xế sẽ dừng ở chỗ dễ lên xuống và chờ thêm ít phút.',
  },
  {
    title: 'Cập nhật chính sách quyền riêng tư',
    content:
      'Chính sách quyền riêng tư có thêm phần giải thích về ghi âm chuyến đi và thời gian lưu trữ. Bạn có thể đọc toàn bộ trong phần Tài khoản.',
  },
  {
    title: 'Ghi âm chuyến đi để an tâm hơn',
    summary: 'Bản ghi chỉ nằm trên điện thoại của bạn.',
    content:
      'Trong chuyến đi, bạn có thể bật ghi âm bằng nút an toàn. Bản ghi được lưu trên điện thoại và tự xoá sau 7 ngày, trừ khi bạn giữ lại.',
    imageUrl: RIDER_PICTURE,
  },
  {
    title: 'Mã giảm giá: dùng thế nào cho đúng?',
    summary: 'Mỗi mã có điều kiện về giá tối thiểu và cách thanh toán.',
    content:
      'Mở danh sách ưu đãi khi đặt xe để xem mã nào dùng được cho chuyến này. Giá sau giảm hiện ngay trước khi bạn đặt.',
  },
  {
    title: 'Zuvo có mặt tại Thành phố Hồ Chí Minh',
    summary: 'Cảm ơn bạn đã đồng hành từ những chuyến đầu tiên.',
    content:
      'Chúng tôi bắt đầu với những tuyến đường ở trung tâm và mở rộng dần ra các quận. Mọi góp ý của bạn đều được đọc và trả lời.',
    imageUrl: DRIVER_PICTURE,
  },
];
