/*
 * Rebuilds revision 6 of the rider terms from revision 7, which is itself built from revision 8,
 * so loading this module loads all three. Of the 28 sections, 24 are taken over by heading and
 * four are written out. Lookups go one step back only: a heading here finds the wording of
 * revision 7, even where revision 8 says something else.
 */
import { olderRevision } from './olderRevision.ts';
import { riderTerms7 } from './riderTerms7.ts';

/**
 * 'Chuyến đặt trước' shows the chain: it resolves to the single paragraph given in riderTerms7,
 * not to the two paragraphs of riderTerms8. 'Đồ thất lạc' is not reworded in either step, so its
 * text comes from riderTerms8. The sixteenth section has a different heading here than in revision
 * 7, where it is 'Hành lý và nhu cầu hỗ trợ'. It has to be given in full, because its own heading
 * would not be found there and the load would fail.
 */
export const riderTerms6 = olderRevision(riderTerms7, [
  'Phạm vi và vai trò của các bên',
  'Định nghĩa và thứ tự áp dụng',
  'Các văn bản kèm theo',
  'Bên giao kết và thông tin pháp lý',
  'Điều kiện sử dụng tài khoản',
  'Trẻ em và người được đặt xe giúp',
  {
    heading: 'Báo giá và khả năng phục vụ',
    body: 'Ứng dụng hiển thị giá của từng loại xe trước khi bạn đặt. Giá và thời gian đến là dự kiến tại thời điểm tra cứu; Zuvo không bảo đảm luôn có xe ở mọi khu vực và mọi thời điểm.',
  },
  'Xác lập và lưu thông tin chuyến',
  'Chuyến đặt trước',
  'Giá, thuế và phụ phí',
  'Thanh toán, mã ưu đãi và ví thưởng',
  {
    heading: 'Sai sót thanh toán, hoàn tiền và hóa đơn',
    body: 'Khi số tiền không đúng, hãy gửi yêu cầu hỗ trợ từ chi tiết chuyến đi. Khoản thu thừa được hoàn lại sau khi kiểm tra. Doanh nghiệp có thể yêu cầu hóa đơn giá trị gia tăng cho chuyến đã hoàn thành.',
  },
  'Thay đổi lộ trình',
  'Hủy chuyến, chờ đón và tìm tài xế khác',
  'An toàn và ứng xử',
  {
    heading: 'Vật nuôi, hành lý và nhu cầu đặc biệt',
    body: `Hãy hỏi tài xế trước khi mang theo vật nuôi hoặc hành lý cồng kềnh. Vật nuôi phải ở trong lồng, túi hoặc có dây giữ, và bạn chịu chi phí làm sạch nếu xe bị bẩn. Tài xế được từ chối khi không thể chở an toàn.

Nếu bạn cần hỗ trợ lên xuống xe, hãy ghi chú khi đặt để tài xế chuẩn bị.`,
  },
  'Tin nhắn, cuộc gọi và nội dung của bạn',
  'Quyền đối với nội dung tải lên',
  'Quy tắc vận hành nền tảng',
  'Hỗ trợ và khiếu nại',
  'Đồ thất lạc',
  {
    heading: 'Người tiêu dùng dễ bị tổn thương',
    body: 'Người cao tuổi, người khuyết tật, trẻ em, phụ nữ mang thai và những người khác được pháp luật bảo vệ đặc biệt được ưu tiên khi yêu cầu hỗ trợ. Hãy cho Zuvo biết nhu cầu của bạn khi liên hệ.',
  },
  'Tạm khóa và chấm dứt sử dụng',
  'Gián đoạn và sự kiện ngoài khả năng kiểm soát',
  'Quyền đối với ứng dụng',
  'Trách nhiệm và giải quyết tranh chấp',
  'Thông báo, chuyển giao và hiệu lực từng phần',
  'Hiệu lực và cập nhật',
]);
