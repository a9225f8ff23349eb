/*
 * Holds the full wording of a driver privacy policy as one plain object: a title taken from a
 * shared constant and an ordered array of sections, each with a heading and a body. Nothing is
 * computed beyond reading that title when the module loads. The object is also the first argument
 * from which driverPrivacy7 is built, and the headings serve there as exact strings, so a heading
 * here is both displayed text and a name that other code repeats. The LegalText import is
 * type-only and leaves no dependency at run time.
 */
import { DRIVER_PRIVACY_POLICY_TITLE } from './driverPrivacyTitle.ts';
import type { LegalText } from './legalText';

/**
 * Bodies are template literals so that paragraphs can be split by a real blank line, which puts
 * two newline characters in the string. Continuation paragraphs start at column zero because
 * indentation inside the backticks would become part of the text; a formatter or manual re-indent
 * would change the wording's whitespace. Most bodies have two paragraphs, while those on location
 * and on camera checks have three. A backtick or a dollar sign followed by a brace would need
 * escaping. Headings are unique, and that must stay so for a heading string to point to one
 * section. Rewording a section that driverPrivacy7 lists by heading alone leaves no copy of the
 * earlier wording in that list.
 */
export const driverPrivacy8: LegalText = {
  title: DRIVER_PRIVACY_POLICY_TITLE,
  sections: [
    {
      heading: 'Phạm vi áp dụng',
      body: `Chính sách này áp dụng cho người đăng ký và người đang hoạt động với tư cách tài xế trên ứng dụng Zuvo dành cho tài xế. Nội dung nói rõ Zuvo cần dữ liệu nào để xét duyệt hồ sơ, giao chuyến, tính tiền và bảo đảm an toàn.

Nếu bạn đồng thời là khách đặt xe, dữ liệu của bạn trong ứng dụng khách hàng được xử lý theo chính sách dành cho khách hàng. Ứng dụng chỉ đường, ứng dụng ngân hàng và dịch vụ khác mà bạn tự mở có quy định riêng.`,
    },
    {
      heading: 'Các bên và vai trò xử lý dữ liệu',
      body: `Đơn vị vận hành Zuvo quyết định mục đích, phương tiện xử lý và trực tiếp xử lý dữ liệu nêu tại đây. Thông tin của đơn vị này có tại trang thông tin pháp lý công khai.

Doanh nghiệp vận tải hoặc hợp tác xã quản lý xe của bạn là bên độc lập, chịu trách nhiệm về dữ liệu họ giữ. Nhà cung cấp kỹ thuật xử lý dữ liệu theo thỏa thuận với đơn vị vận hành. Khi bạn nhận thông tin của khách, bạn cũng có nghĩa vụ bảo vệ thông tin đó.`,
    },
    {
      heading: 'Dữ liệu định danh và hồ sơ',
      body: `Khi đăng ký, bạn cung cấp số điện thoại, họ tên, ngày sinh, giới tính, số căn cước, khu vực hoạt động và loại xe. Hồ sơ xác minh gồm ảnh chân dung, căn cước, giấy phép lái xe, mã số thuế và các giấy tờ hiển thị trong ứng dụng. Email, nơi ở hiện tại và người liên hệ khẩn cấp là thông tin bổ sung.

Zuvo lưu kết quả xét duyệt từng mục, lý do cần sửa, ngày hết hạn giấy tờ và các lần cập nhật để biết hồ sơ đang ở trạng thái nào. Trước khi nhập người liên hệ khẩn cấp, hãy hỏi ý kiến người đó.`,
    },
    {
      heading: 'Giấy khám sức khỏe không bắt buộc',
      body: `Bạn có thể nộp giấy khám sức khỏe để bổ sung hồ sơ; việc không nộp không làm hồ sơ bị từ chối. Zuvo chỉ xem thông tin người khám, kết luận, ngày khám và xác nhận của cơ sở y tế.

Nội dung về sức khỏe không hiển thị cho khách hàng, không dùng để quảng cáo và không dùng để xếp thứ tự giao chuyến. Bạn có thể yêu cầu xóa giấy này khỏi hồ sơ bất cứ lúc nào, trừ khi pháp luật buộc phải lưu.`,
    },
    {
      heading: 'Giới hạn xử lý Phiếu lý lịch tư pháp',
      body: `Phiếu lý lịch tư pháp số 1 là mục tự nguyện. Nếu bạn nộp, người được giao xét duyệt chỉ kiểm tra họ tên, ngày cấp và kết quả ghi trên phiếu để đánh giá an toàn cho hành khách.

Zuvo không yêu cầu Phiếu lý lịch tư pháp số 2, không suy đoán ngoài nội dung trên phiếu và không chia sẻ phiếu cho khách hàng hay tài xế khác. Quyết định bất lợi liên quan đến phiếu phải do con người xem xét và bạn được quyền giải trình trước.`,
    },
    {
      heading: 'Dữ liệu phương tiện và điều kiện hoạt động',
      body: `Zuvo lưu biển số, nhãn hiệu, dòng xe, màu, năm sản xuất, loại nhiên liệu, số chỗ và ảnh các phía của xe. Giấy tờ có thể gồm đăng ký xe, kiểm định, bảo hiểm bắt buộc, giấy tờ về quyền sử dụng xe, hồ sơ với đơn vị vận tải, phù hiệu và nhãn xe hợp đồng.

Dữ liệu này giúp xác định xe được chạy dịch vụ nào, cho bạn biết giấy tờ nào đã hết hạn và cho khách nhận ra đúng xe. Nếu giấy tờ ghi thông tin của chủ xe, Zuvo chỉ dùng để đối chiếu quyền sử dụng xe.`,
    },
    {
      heading: 'Vị trí, chuyến đi và hiệu suất',
      body: `Khi bạn bật hoạt động, vị trí được dùng để mời những chuyến gần bạn, cho khách đang tìm xe biết có xe ở gần và cho khách của chuyến theo dõi xe đang đến. Trong lúc chở khách, ứng dụng ghi lại hành trình, kể cả khi bạn tắt màn hình hoặc mở bản đồ khác, để tính đúng quãng đường khi khách đổi điểm đến. Vị trí nền cũng giúp điện thoại nhắc bạn khi gần điểm đón hoặc điểm trả. Việc dùng vị trí nền chỉ bắt đầu sau khi bạn đồng ý và cấp quyền.

Ngoài ra, khi bạn mở ứng dụng và đã cho phép dùng vị trí, vị trí đầu tiên của mỗi ngày theo giờ Việt Nam được lưu lại, kể cả khi bạn chưa bật hoạt động, để nghiên cứu khu vực hoạt động. Mỗi tài xế chỉ có một bản ghi như vậy trong một ngày.

Zuvo còn lưu lời mời chuyến, việc nhận, bỏ qua, hủy, thời gian chờ, kết quả chuyến và đánh giá của khách.`,
    },
    {
      heading: 'Tài chính và liên lạc',
      body: `Zuvo xử lý thu nhập, phí nền tảng, thuế, khoản thu hộ, số dư ví, yêu cầu nạp tiền, thưởng giới thiệu và lệnh rút tiền. Tài khoản ngân hàng và mã QR của bạn được dùng để chi trả và được hiển thị cho khách của chuyến khi họ chọn chuyển khoản.

Tin nhắn, ảnh và vị trí bạn gửi cho khách được lưu theo từng chuyến. Với cuộc gọi trong ứng dụng, Zuvo lưu thời điểm, trạng thái và thời lượng, không ghi âm nội dung.`,
    },
    {
      heading: 'Máy ảnh, kiểm tra người thật và thiết bị',
      body: `Trước khi bắt đầu làm việc trong ngày, sau khi đăng nhập lại hoặc sau thời gian nghỉ dài, bạn cần chụp ảnh xác minh. Điện thoại nhận biết khuôn mặt và động tác gật đầu ngay trên máy; chỉ ảnh chụp được gửi về Zuvo để xác nhận đúng người đang dùng tài khoản.

Micrô được dùng cho cuộc gọi và khi bạn tự bật ghi âm an toàn. Bản ghi âm ở lại trên điện thoại, không được tải lên Zuvo và tự xóa sau 7 ngày, hoặc sau 30 ngày nếu bạn đã dùng nút SOS. Khách cũng có thể ghi âm trên điện thoại của họ theo cách tương tự.

Ứng dụng còn ghi nhận hệ điều hành, phiên bản ứng dụng, mã nhận thông báo và dữ liệu kết nối.`,
    },
    {
      heading: 'Nguồn dữ liệu',
      body: `Dữ liệu đến từ hồ sơ bạn nộp, điện thoại của bạn và hoạt động trên ứng dụng. Khách hàng cung cấp đánh giá, tin nhắn và phản ánh; đơn vị vận tải có thể xác nhận quan hệ với bạn và tình trạng của xe.

Khi cần kiểm tra giấy tờ, Zuvo có thể đối chiếu với nguồn tra cứu hợp pháp của cơ quan nhà nước. Người giới thiệu bạn chỉ góp phần tạo ra thông tin về quan hệ giới thiệu giữa hai tài khoản.`,
    },
    {
      heading: 'Mục đích xử lý',
      body: `Dữ liệu được dùng để xác minh danh tính và điều kiện hành nghề, mời chuyến, hướng dẫn đường đi, lập hợp đồng vận tải điện tử, tính thu nhập, đối soát và chi trả.

Zuvo cũng cần dữ liệu để xử lý tai nạn, phản ánh và tranh chấp; phát hiện cho mượn tài khoản hoặc giả mạo vị trí; thực hiện nghĩa vụ về thuế và vận tải; cải thiện dịch vụ.`,
    },
    {
      heading: 'Căn cứ xử lý và sự đồng ý',
      body: `Phần lớn dữ liệu được xử lý để xét duyệt, giao kết và thực hiện thỏa thuận đối tác với bạn, hoặc để thực hiện nghĩa vụ theo pháp luật. Những việc cần sự đồng ý riêng, như dùng vị trí nền hoặc giấy tờ không bắt buộc, được hỏi riêng.

Bạn có thể rút lại sự đồng ý trong cài đặt của điện thoại hoặc gửi yêu cầu cho Zuvo. Khi thiếu dữ liệu bắt buộc, chẳng hạn ảnh xác minh hoặc vị trí lúc nhận chuyến, bạn có thể không bật được hoạt động; phần đã xử lý trước đó vẫn hợp pháp.`,
    },
    {
      heading: 'Dữ liệu nhạy cảm',
      body: `Vị trí, ảnh khuôn mặt dùng để xác minh, tình trạng sức khỏe, lý lịch tư pháp và thông tin ngân hàng là những dữ liệu cần bảo vệ chặt chẽ hơn. Zuvo chỉ thu thập khi có mục đích cụ thể, tách quyền xem theo nhiệm vụ và không dùng cho quảng cáo.

Hãy cẩn thận với những dữ liệu này: không gửi giấy tờ nhạy cảm qua hội thoại với khách hoặc cho người tự xưng là nhân viên ngoài các kênh chính thức.`,
    },
    {
      heading: 'Xử lý tự động',
      body: `Hệ thống tự động chọn tài xế để mời chuyến dựa trên vị trí, loại xe, dịch vụ bạn bật, điểm đến mong muốn và tình trạng hoạt động. Hệ thống cũng kiểm tra hạn giấy tờ, số dư ví và dấu hiệu bất thường để xác định bạn có thể bật hoạt động hay không.

Ứng dụng nêu lý do khi bạn chưa đủ điều kiện. Việc chấm dứt hợp tác không được quyết định chỉ bằng kết quả tự động; bạn có quyền đề nghị người có thẩm quyền xem xét lại và bổ sung chứng cứ.`,
    },
    {
      heading: 'Truy cập và chia sẻ dữ liệu',
      body: `Khách của chuyến thấy tên, ảnh, biển số, thông tin xe, đánh giá và vị trí xe khi bạn đến đón và trong chuyến. Hợp đồng vận tải điện tử có thêm số điện thoại và số giấy phép lái xe của bạn.

Đơn vị vận tải, bên bảo hiểm, ngân hàng, cơ quan thuế và cơ quan có thẩm quyền nhận phần dữ liệu cần cho nhiệm vụ của họ theo thỏa thuận hoặc quy định. Tài xế khác không được xem hồ sơ của bạn. Zuvo không bán dữ liệu của tài xế.`,
    },
    {
      heading: 'Xử lý bởi nhà cung cấp ngoài Việt Nam',
      body: `Dịch vụ gửi thông báo và một số hạ tầng kỹ thuật có thể hoạt động trên máy chủ ở nước ngoài. Hồ sơ giấy tờ không được chuyển cho các dịch vụ này nếu họ không cần đến.

Mọi việc chuyển dữ liệu cá nhân ra nước ngoài đều phải được đánh giá tác động và thực hiện thủ tục theo pháp luật Việt Nam. Bên nhận phải cam kết bảo mật, chỉ xử lý theo yêu cầu và xóa dữ liệu khi kết thúc dịch vụ.`,
    },
    {
      heading: 'Bảo mật và giới hạn sử dụng',
      body: `Dữ liệu được mã hóa khi truyền; ảnh giấy tờ chỉ mở được với phiên đăng nhập của bạn hoặc người có nhiệm vụ xét duyệt. Người xét duyệt không được sao chép hồ sơ để dùng riêng.

Bạn cần giữ kín mã PIN và mã xác minh, không cho người khác dùng tài khoản và đăng xuất trước khi đổi, bán hoặc sửa điện thoại. Nếu mất điện thoại, hãy đăng nhập trên máy khác để phiên cũ bị ngắt và báo cho Zuvo.`,
    },
    {
      heading: 'Sự cố dữ liệu',
      body: `Nếu dữ liệu cá nhân bị lộ, mất, thay đổi hoặc truy cập trái phép, đơn vị vận hành phải ngăn chặn, ghi nhận và khắc phục sự cố, đồng thời báo cho cơ quan có thẩm quyền trong thời hạn luật định.

Bạn được thông báo khi sự cố có thể gây hại cho mình, kèm hướng dẫn như đổi mã PIN hoặc liên hệ ngân hàng. Khi chính bạn làm lộ thông tin của khách hoặc phát hiện việc đó, hãy báo ngay qua email liên hệ công khai.`,
    },
    {
      heading: 'Lưu trữ và xóa dữ liệu',
      body: `Hồ sơ được lưu trong thời gian bạn hợp tác với Zuvo. Dữ liệu về chuyến đi, thu nhập, thuế, tai nạn và tranh chấp tiếp tục được lưu theo thời hạn của pháp luật, sau đó được xóa hoặc khử nhận dạng. Giấy tờ đã được thay thế chỉ giữ lại khi còn cần để đối chiếu.

Bạn có thể xóa tài khoản trong ứng dụng sau khi số dư ví tài xế và ví thưởng đều đã được xử lý xong. Việc xóa không thể hoàn tác và không xóa các tệp bạn tự lưu trên điện thoại.`,
    },
    {
      heading: 'Quyền của bạn và cập nhật chính sách',
      body: `Bạn có quyền được biết, đồng ý hoặc không đồng ý, rút lại sự đồng ý, xem, sửa, nhận bản cung cấp dữ liệu, yêu cầu xóa, hạn chế hoặc phản đối việc xử lý theo quy định của pháp luật. Với từng mục hồ sơ, bạn thấy trạng thái và lý do cần bổ sung.

Mỗi lần sửa đổi, chính sách có số phiên bản mới và được công bố cùng các phiên bản trước. Thay đổi mở rộng việc xử lý dữ liệu của bạn được thông báo trước và chỉ áp dụng sau khi có căn cứ hợp pháp.`,
    },
    {
      heading: 'Cách thực hiện quyền và khiếu nại',
      body: `Hãy cập nhật các mục được phép sửa ngay trong hồ sơ. Với yêu cầu khác, gửi thư đến email liên hệ công khai từ địa chỉ bạn đã đăng ký hoặc nêu số điện thoại của tài khoản. Zuvo có thể xác minh danh tính trước khi cung cấp hay xóa dữ liệu.

Nếu không hài lòng với kết quả, bạn có thể đề nghị xem xét lại, khiếu nại hoặc tố cáo đến cơ quan có thẩm quyền, khởi kiện và yêu cầu bồi thường theo pháp luật. Việc thực hiện các quyền này không làm bạn bị giảm chuyến hay bị phân biệt đối xử.`,
    },
    {
      heading: 'Thông báo và lựa chọn liên lạc',
      body: `Zuvo gửi lời mời chuyến, thay đổi lịch, tin nhắn của khách, cảnh báo an toàn, kết quả xét duyệt và thông tin về ví. Những thông báo này cần cho công việc, vì vậy hãy giữ quyền thông báo khi bạn đang hoạt động.

Bạn có thể chỉnh âm thanh và rung trong phần cài đặt của ứng dụng. Tin giới thiệu chương trình hoặc quảng cáo được tách khỏi thông báo công việc và bạn có quyền từ chối nhận.`,
    },
  ],
};
