/*
 * Defines revision 6 of the driver agreement on the basis of revision 7. The module holds a list
 * of entries and passes it with the newer text to `olderRevision`, whose result is the export.
 * Most entries bring a heading with the wording of this revision, while two consist of a heading
 * alone. Because `driverAgreement7` is an input, an edit there has to be weighed for its effect on
 * this revision as well.
 */
import { driverAgreement7 } from './driverAgreement7.ts';
import { olderRevision } from './olderRevision.ts';

/**
 * The headings of the entries are all spelled as in `driverAgreement7` and follow the same order,
 * though the newer text has sections in between that are not listed here, such as the ones on
 * profile photos and vehicle papers. The two bare strings, on vulnerable passengers and on
 * confidentiality, have no wording of their own here and equal a heading of the newer text letter
 * for letter. Keep that spelling in step when a heading changes. No title is given in the list.
 * Only the body on ending the cooperation has a second paragraph, hence its template literal.
 */
export const driverAgreement6 = olderRevision(driverAgreement7, [
  {
    heading: 'Phạm vi hợp tác và vai trò',
    body: 'Thỏa thuận áp dụng khi bạn hoạt động với tư cách tài xế trên Zuvo. Zuvo cung cấp nền tảng kết nối; bạn cùng đơn vị vận tải, nếu có, thực hiện việc vận chuyển và chịu trách nhiệm theo pháp luật.',
  },
  {
    heading: 'Bên giao kết và nghĩa vụ thanh toán',
    body: 'Bên giao kết là đơn vị vận hành được công bố tại trang thông tin pháp lý công khai. Các khoản phải trả được hiển thị trong ứng dụng; bạn chỉ chuyển tiền vào tài khoản nêu tại đó.',
  },
  {
    heading: 'Tính chất hợp tác và thời hạn',
    body: 'Bạn tự chọn thời gian và khu vực hoạt động, được hợp tác với bên khác khi không đang chở khách của Zuvo. Thỏa thuận có hiệu lực từ khi bạn đồng ý cho đến khi một bên chấm dứt.',
  },
  {
    heading: 'Văn bản áp dụng và thứ tự ưu tiên',
    body: 'Chính sách quyền riêng tư, bảng phí và quy định hiển thị trong ứng dụng là một phần của thỏa thuận. Khi có mâu thuẫn, quy định bắt buộc của pháp luật được áp dụng trước.',
  },
  {
    heading: 'Điều kiện hoạt động',
    body: 'Bạn cần đủ tuổi, đủ sức khỏe, có giấy phép lái xe phù hợp và phương tiện có đủ giấy tờ còn hiệu lực. Các mục bắt buộc trong hồ sơ phải được xác minh trước khi bạn nhận chuyến.',
  },
  {
    heading: 'Tài khoản và xác minh',
    body: 'Tài khoản chỉ dành cho bạn và phương tiện đã đăng ký. Không cho mượn, cho thuê hoặc bán tài khoản. Khi ứng dụng yêu cầu ảnh xác minh, bạn phải tự chụp khuôn mặt mình tại thời điểm đó.',
  },
  {
    heading: 'Xét duyệt hồ sơ và thay đổi thông tin',
    body: 'Ứng dụng hiển thị kết quả xét duyệt và lý do cần bổ sung. Bạn chịu trách nhiệm về giấy tờ đã nộp và phải cập nhật ngay khi giấy tờ hết hạn hoặc thông tin thay đổi.',
  },
  {
    heading: 'Bật hoạt động, vị trí và lời mời chuyến',
    body: 'Khi bật hoạt động, bạn cho phép ứng dụng dùng vị trí để gửi lời mời phù hợp. Zuvo không cam kết số lượng chuyến. Không được giả mạo vị trí hoặc dùng công cụ can thiệp vào việc nhận chuyến.',
  },
  {
    heading: 'Nhận, bỏ qua và tự nhận chuyến',
    body: 'Bạn có thể nhận hoặc bỏ qua lời mời trong thời gian hiển thị. Nếu bật tự nhận chuyến, hệ thống nhận thay bạn những chuyến phù hợp, vì vậy hãy tắt chế độ này trước khi nghỉ.',
  },
  {
    heading: 'Thực hiện chuyến đi',
    body: 'Đến đúng điểm đón, kiểm tra đúng khách, đi theo lộ trình hợp lý và cập nhật trạng thái trung thực. Mọi thay đổi điểm đến phải được khách thực hiện trong ứng dụng để giá được tính lại.',
  },
  {
    heading: 'An toàn và ứng xử',
    body: 'Tuân thủ luật giao thông, không lái xe sau khi uống rượu bia hoặc dùng chất kích thích và không dùng điện thoại bằng tay khi xe đang chạy. Tôn trọng khách; khi gặp nguy hiểm, hãy gọi 113.',
  },
  {
    heading: 'Bảo hiểm, tai nạn và thiệt hại',
    body: 'Bạn duy trì bảo hiểm bắt buộc cho phương tiện. Khi xảy ra tai nạn, hãy giúp người bị thương, báo cơ quan chức năng, bên bảo hiểm và Zuvo. Trách nhiệm bồi thường theo lỗi và quy định của pháp luật.',
  },
  {
    heading: 'Dữ liệu và liên hệ với khách',
    body: 'Thông tin của khách chỉ được dùng để thực hiện chuyến. Không lưu lại để quảng cáo, không tiết lộ cho người khác và không liên hệ với khách sau chuyến, trừ khi trả đồ để quên.',
  },
  {
    heading: 'Cước phí và thanh toán',
    body: 'Bạn thu đúng số tiền hiển thị trong ứng dụng và không đòi thêm tiền của khách. Chỉ nhập khoản thu hộ thực tế và chỉ xác nhận chuyển khoản khi tiền đã vào tài khoản của bạn.',
  },
  {
    heading: 'Phí nền tảng, thuế và công nợ',
    body: 'Phí nền tảng và thuế được hiển thị trong chi tiết thu nhập và trừ vào ví tài xế. Khi ví không đủ số dư, bạn cần nạp tiền và chờ duyệt trước khi tiếp tục nhận chuyến mới.',
  },
  {
    heading: 'Đối soát, điều chỉnh và rút tiền',
    body: 'Lịch sử ví ghi lại mọi khoản cộng, trừ và điều chỉnh. Nếu thấy sai lệch, hãy gửi yêu cầu hỗ trợ kèm chứng từ. Tiền rút được chuyển về tài khoản ngân hàng đã được duyệt của bạn.',
  },
  {
    heading: 'Hủy chuyến, chờ khách và bồi hoàn',
    body: 'Chỉ hủy chuyến khi có lý do chính đáng. Nếu khách không đến sau thời gian chờ quy định, bạn có thể hủy mà không bị phạt. Khoản bù, nếu đủ điều kiện, được ghi vào ví tài xế.',
  },
  {
    heading: 'Khuyến mại, giới thiệu và đánh giá',
    body: 'Chương trình thưởng có điều kiện và thời hạn riêng, hiển thị trong ứng dụng. Không tạo tài khoản, chuyến đi hoặc đánh giá giả để nhận thưởng; khoản thưởng do gian lận bị thu hồi.',
  },
  {
    heading: 'Tiêu chuẩn dịch vụ và xử lý vi phạm',
    body: 'Bạn giữ xe sạch, đúng giờ và cư xử lịch sự. Tùy mức độ vi phạm, Zuvo có thể nhắc nhở, tạm dừng nhận chuyến hoặc chấm dứt hợp tác sau khi xem xét sự việc và ý kiến của bạn.',
  },
  {
    heading: 'Nguyên tắc xử lý và quyền khiếu nại',
    body: 'Biện pháp xử lý phải có căn cứ và tương xứng với vi phạm. Bạn được biết lý do, được trình bày ý kiến và được khiếu nại qua yêu cầu hỗ trợ hoặc email liên hệ công khai.',
  },
  'Hỗ trợ hành khách dễ bị tổn thương',
  {
    heading: 'Sự cố, tài sản và khiếu nại của khách',
    body: 'Báo ngay khi có sự cố hoặc khi thấy đồ khách để quên, và thống nhất cách trả lại. Khi có khiếu nại, hãy trả lời trung thực và cung cấp thông tin cần cho việc giải quyết.',
  },
  {
    heading: 'Tạm dừng và chấm dứt hợp tác',
    body: `Bạn có thể ngừng hợp tác bất cứ lúc nào sau khi hoàn thành chuyến đang chạy. Zuvo có thể tạm dừng hoặc chấm dứt khi có vi phạm hoặc rủi ro an toàn và phải nêu rõ lý do.

Sau khi chấm dứt, hai bên đối soát và thanh toán các khoản còn lại.`,
  },
  'Bảo mật và thông tin nội bộ',
  {
    heading: 'Quyền đối với ứng dụng',
    body: 'Bạn được dùng ứng dụng để nhận và thực hiện chuyến. Không sao chép, can thiệp vào phần mềm hoặc sử dụng tên và hình ảnh của Zuvo khi chưa được phép của đơn vị vận hành.',
  },
  {
    heading: 'Gián đoạn và hiệu lực từng phần',
    body: 'Bạn không bị phạt vì chuyến bị ảnh hưởng bởi lỗi hệ thống hoặc sự kiện bất khả kháng. Nếu một nội dung của thỏa thuận không có hiệu lực, các nội dung khác vẫn được áp dụng.',
  },
  {
    heading: 'Hiệu lực và giải quyết tranh chấp',
    body: 'Thỏa thuận có hiệu lực khi bạn đồng ý trong ứng dụng; thay đổi được thông báo trước khi áp dụng. Tranh chấp được thương lượng hoặc hòa giải trước khi đưa ra tòa án có thẩm quyền của Việt Nam.',
  },
]);
