/*
 * Rebuilds revision 7 of the rider terms from revision 8 and serves as the base for revision 6.
 * Five of the 28 sections have their own wording and 23 are taken over by heading. The result is
 * an ordinary LegalText, which is why riderTerms6 can pass it to olderRevision in turn. Both steps
 * run at load time, newest first.
 */
import { olderRevision } from './olderRevision.ts';
import { riderTerms8 } from './riderTerms8.ts';

/**
 * A change here can reach revision 6, which names all five sections written out below by heading
 * only. Rewording 'Thay đổi lộ trình', for instance, alters revisions 6 and 7 but not 8. Headings
 * must match riderTerms8 letter for letter, including accents, and renaming one breaks riderTerms6
 * as well if it is listed there. A section left out of this list is simply missing from the
 * result, without an error; the count of 28 in the test catches that.
 */
export const riderTerms7 = olderRevision(riderTerms8, [
  'Phạm vi và vai trò của các bên',
  'Định nghĩa và thứ tự áp dụng',
  'Các văn bản kèm theo',
  'Bên giao kết và thông tin pháp lý',
  'Điều kiện sử dụng tài khoản',
  {
    heading: 'Trẻ em và người được đặt xe giúp',
    body: 'Bạn có thể đặt xe cho người khác khi họ đồng ý để bạn cung cấp thông tin cần thiết. Người đặt chịu trách nhiệm thanh toán và cho người đi biết quy tắc an toàn. Trẻ em cần đi cùng người lớn có khả năng chăm sóc.',
  },
  'Báo giá và khả năng phục vụ',
  'Xác lập và lưu thông tin chuyến',
  {
    heading: 'Chuyến đặt trước',
    body: 'Bạn có thể hẹn giờ đón trong khoảng thời gian mà ứng dụng cho phép. Hệ thống tìm tài xế trước giờ hẹn và thông báo kết quả; việc đặt trước không bảo đảm chắc chắn có xe.',
  },
  'Giá, thuế và phụ phí',
  'Thanh toán, mã ưu đãi và ví thưởng',
  'Sai sót thanh toán, hoàn tiền và hóa đơn',
  {
    heading: 'Thay đổi lộ trình',
    body: 'Sau khi có tài xế, bạn có thể đổi điểm đón hoặc điểm đến khi ứng dụng còn cho phép. Giá mới và phí thay đổi, nếu có, được hiển thị để bạn đồng ý trước khi áp dụng.',
  },
  'Hủy chuyến, chờ đón và tìm tài xế khác',
  'An toàn và ứng xử',
  'Hành lý và nhu cầu hỗ trợ',
  {
    heading: 'Tin nhắn, cuộc gọi và nội dung của bạn',
    body: 'Tin nhắn và cuộc gọi trong ứng dụng dùng để trao đổi về chuyến đi. Không gửi nội dung xúc phạm, lừa đảo hoặc thông tin riêng của người khác. Bạn có thể chặn liên hệ trong một chuyến và báo cáo hội thoại.',
  },
  'Quyền đối với nội dung tải lên',
  {
    heading: 'Quy tắc vận hành nền tảng',
    body: 'Tài xế được tìm theo vị trí, loại xe và điều kiện của chuyến. Zuvo có thể loại đánh giá gian dối, chặn yêu cầu đặt xe ảo và các hành vi lợi dụng ưu đãi hoặc can thiệp trái phép vào hệ thống.',
  },
  'Hỗ trợ và khiếu nại',
  'Đồ thất lạc',
  'Người tiêu dùng dễ bị tổn thương',
  'Tạm khóa và chấm dứt sử dụng',
  'Gián đoạn và sự kiện ngoài khả năng kiểm soát',
  'Quyền đối với ứng dụng',
  'Trách nhiệm và giải quyết tranh chấp',
  'Thông báo, chuyển giao và hiệu lực từng phần',
  'Hiệu lực và cập nhật',
]);
