/*
 * Builds one set of driver privacy terms by handing driverPrivacy8 and an ordered list to
 * olderRevision, and exports whatever that call returns. The list mixes two kinds of entry: bare
 * strings, each identical to a section heading in driverPrivacy8, and objects that bring their own
 * heading and body. The call runs once while the module loads, so driverPrivacy8 has to be
 * initialised first, which the import takes care of as long as no import cycle is introduced.
 */
import { driverPrivacy8 } from './driverPrivacy8.ts';
import { olderRevision } from './olderRevision.ts';

/**
 * The 20 entries follow the order of the 22 sections in driverPrivacy8. Fourteen are bare headings
 * with no wording here, so a heading renamed there would no longer equal its string here. The
 * other six reuse a heading from driverPrivacy8 but carry a different, single-paragraph body;
 * 'Nguồn dữ liệu', for example, has two paragraphs there and one here. Two headings are in neither
 * form, the ones on the optional health certificate and on the judicial record, so 14 + 6 + 2 =
 * 22.
 */
export const driverPrivacy7 = olderRevision(driverPrivacy8, [
  'Phạm vi áp dụng',
  'Các bên và vai trò xử lý dữ liệu',
  {
    heading: 'Dữ liệu định danh và hồ sơ',
    body: 'Hồ sơ tài xế gồm số điện thoại, họ tên, ngày sinh, giới tính, căn cước, ảnh chân dung, giấy phép lái xe, mã số thuế và các giấy tờ khác hiển thị trong ứng dụng. Mục không bắt buộc được ghi rõ để bạn tự lựa chọn.',
  },
  'Dữ liệu phương tiện và điều kiện hoạt động',
  'Vị trí, chuyến đi và hiệu suất',
  'Tài chính và liên lạc',
  'Máy ảnh, kiểm tra người thật và thiết bị',
  {
    heading: 'Nguồn dữ liệu',
    body: 'Dữ liệu đến từ hồ sơ bạn nộp, điện thoại của bạn, hoạt động trên ứng dụng và phản hồi của khách. Đơn vị vận tải có thể xác nhận thông tin về bạn và chiếc xe khi việc xét duyệt cần đến.',
  },
  'Mục đích xử lý',
  'Căn cứ xử lý và sự đồng ý',
  {
    heading: 'Dữ liệu nhạy cảm',
    body: 'Vị trí, ảnh khuôn mặt dùng để xác minh, thông tin sức khỏe, lý lịch tư pháp và tài khoản ngân hàng được bảo vệ chặt chẽ hơn dữ liệu thông thường. Zuvo không dùng những dữ liệu này cho quảng cáo.',
  },
  {
    heading: 'Xử lý tự động',
    body: 'Hệ thống tự động chọn tài xế để mời chuyến và kiểm tra điều kiện hoạt động. Ứng dụng nêu lý do khi bạn chưa đủ điều kiện, và bạn có thể đề nghị nhân viên xem xét lại kết quả.',
  },
  'Truy cập và chia sẻ dữ liệu',
  {
    heading: 'Xử lý bởi nhà cung cấp ngoài Việt Nam',
    body: 'Một số dịch vụ kỹ thuật có thể hoạt động trên máy chủ ở nước ngoài. Zuvo chỉ chuyển phần dữ liệu cần thiết, thực hiện thủ tục theo pháp luật Việt Nam và yêu cầu bên nhận bảo mật.',
  },
  'Bảo mật và giới hạn sử dụng',
  {
    heading: 'Sự cố dữ liệu',
    body: 'Khi dữ liệu cá nhân bị lộ, mất hoặc truy cập trái phép, đơn vị vận hành khắc phục sự cố, báo cho cơ quan có thẩm quyền và thông báo cho bạn trong các trường hợp pháp luật quy định.',
  },
  'Lưu trữ và xóa dữ liệu',
  'Quyền của bạn và cập nhật chính sách',
  'Cách thực hiện quyền và khiếu nại',
  'Thông báo và lựa chọn liên lạc',
]);
