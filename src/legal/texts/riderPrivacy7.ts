/*
 * Rebuilds revision 7 of the rider privacy policy from revision 8. Fourteen of the 21 sections are
 * named by heading and taken over as they stand there, and seven carry their own wording. The
 * lookup runs once, when this module is loaded, so loading revision 7 also loads revision 8, and a
 * heading that does not match exactly stops the load with an error.
 */
import { olderRevision } from './olderRevision.ts';
import { riderPrivacy8 } from './riderPrivacy8.ts';

/**
 * The list order is the order of the sections in the result. Before a section named here only by
 * heading is reworded in riderPrivacy8, its present text has to be written out here in full, or
 * the archived policy changes with it. For example, 'Nguồn dữ liệu' has no body here, while 'Sự cố
 * dữ liệu' has one and stays as it is whatever happens to that section in revision 8. The title
 * comes from revision 8 too.
 */
export const riderPrivacy7 = olderRevision(riderPrivacy8, [
  'Phạm vi áp dụng',
  'Các bên và vai trò xử lý dữ liệu',
  'Dữ liệu tài khoản',
  {
    heading: 'Dữ liệu vị trí và chuyến đi',
    body: 'Khi được bạn cho phép, ứng dụng dùng vị trí của điện thoại để gợi ý điểm đón và giúp tài xế tìm thấy bạn. Zuvo lưu điểm đón, điểm đến, thời gian, quãng đường, loại xe và các thay đổi của từng chuyến.',
  },
  {
    heading: 'Thanh toán, khuyến mại và hỗ trợ',
    body: 'Zuvo lưu giá chuyến, phương thức thanh toán, mã ưu đãi, giao dịch của ví thưởng và nội dung yêu cầu hỗ trợ. Thông tin đăng nhập ngân hàng của bạn không được gửi cho Zuvo khi bạn chuyển khoản.',
  },
  'Dữ liệu thiết bị và quyền truy cập',
  'Nguồn dữ liệu',
  'Mục đích xử lý',
  'Căn cứ xử lý và sự đồng ý',
  {
    heading: 'Dữ liệu nhạy cảm và trẻ em',
    body: 'Vị trí, giấy tờ tùy thân và thông tin ngân hàng được bảo vệ như dữ liệu cá nhân nhạy cảm. Thông tin của trẻ em chỉ được cung cấp khi thật sự cần cho chuyến đi và có sự đồng ý của cha, mẹ hoặc người giám hộ.',
  },
  {
    heading: 'Xử lý tự động',
    body: 'Hệ thống tự động tính giá dự kiến, tìm tài xế và phát hiện dấu hiệu bất thường. Bạn có thể đề nghị nhân viên xem xét lại nếu kết quả tự động ảnh hưởng đến quyền lợi của mình.',
  },
  'Chia sẻ dữ liệu',
  {
    heading: 'Xử lý bởi nhà cung cấp ngoài Việt Nam',
    body: 'Một số dịch vụ kỹ thuật có thể xử lý dữ liệu ngoài Việt Nam. Việc chuyển dữ liệu được giới hạn ở phần cần thiết và thực hiện theo thủ tục của pháp luật về bảo vệ dữ liệu cá nhân.',
  },
  'Bảo mật và giới hạn sử dụng',
  {
    heading: 'Sự cố dữ liệu',
    body: 'Khi xảy ra sự cố ảnh hưởng đến dữ liệu cá nhân, đơn vị vận hành ngăn chặn, khắc phục và thông báo cho cơ quan có thẩm quyền cùng người bị ảnh hưởng theo quy định của pháp luật.',
  },
  'Lưu trữ và xóa dữ liệu',
  'Quyền và lựa chọn của bạn',
  'Cách thực hiện quyền',
  {
    heading: 'Thông báo và lựa chọn liên lạc',
    body: 'Zuvo gửi thông báo cần thiết về chuyến đi, thanh toán và tài khoản. Bạn có thể tắt thông báo trong cài đặt của điện thoại và từ chối tin quảng cáo mà vẫn tiếp tục sử dụng dịch vụ.',
  },
  'Liên hệ và cập nhật',
  'Khiếu nại về dữ liệu',
]);
