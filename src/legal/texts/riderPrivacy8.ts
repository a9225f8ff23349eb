/*
 * Holds the rider privacy policy of revision 8 as plain data: a title and 21 sections, each
 * written out in full. It is also the base of revision 7, which takes the title and 14 of these
 * sections from here when it is loaded. An edit here can therefore alter two revisions at once,
 * and the headings serve as lookup keys as well as visible text. LEGAL_TEXTS hands the object out
 * through a function, and the test on that map checks the length, punctuation and uniqueness of
 * what is written here.
 */
import type { LegalText } from './legalText';

/**
 * Bodies are template literals, so their line breaks are part of the text. The empty line
 * separates paragraphs, and continuation lines start at the left margin because indentation would
 * become part of the paragraph. Renaming a heading that riderPrivacy7 lists as a string makes that
 * module throw on load. Rewording such a section changes revision 7 too: the 7 and 30 days for
 * recordings under 'Dữ liệu thiết bị và quyền truy cập' stand in both revisions. 'Xử lý tự động'
 * is one of seven sections that revision 7 words for itself, so editing it leaves the older text
 * alone.
 */
export const riderPrivacy8: LegalText = {
  title: 'Chính sách quyền riêng tư — Khách hàng',
  sections: [
    {
      heading: 'Phạm vi áp dụng',
      body: `Chính sách này áp dụng khi bạn tạo tài khoản, đặt xe, đi chuyến hoặc liên hệ hỗ trợ qua ứng dụng Zuvo dành cho khách hàng. Nội dung cho biết Zuvo xử lý dữ liệu cá nhân nào, để làm gì, chia sẻ với ai, lưu trong bao lâu và bạn có những quyền gì.

Thông tin về người đi cùng hoặc người được bạn đặt xe giúp cũng được bảo vệ theo chính sách này. Ứng dụng bản đồ, ứng dụng ngân hàng và trang web khác mà bạn mở từ Zuvo có chính sách riêng của bên cung cấp.`,
    },
    {
      heading: 'Các bên và vai trò xử lý dữ liệu',
      body: `Đơn vị vận hành Zuvo quyết định mục đích, phương tiện xử lý và trực tiếp xử lý dữ liệu cá nhân nêu tại đây. Tên và cách liên hệ của đơn vị vận hành được công bố tại trang thông tin pháp lý công khai.

Nhà cung cấp hạ tầng, bản đồ, tin nhắn và cuộc gọi chỉ xử lý dữ liệu theo thỏa thuận với đơn vị vận hành. Tài xế và đơn vị vận tải thực hiện chuyến đi nhận thông tin của chuyến và chịu trách nhiệm dùng thông tin đó đúng mục đích vận chuyển.`,
    },
    {
      heading: 'Dữ liệu tài khoản',
      body: `Để mở tài khoản, bạn cung cấp số điện thoại và tên hiển thị. Email, ảnh đại diện, mã giới thiệu và người liên hệ khẩn cấp là thông tin tùy chọn. Zuvo lưu kết quả xác minh số điện thoại, thời điểm bạn đồng ý và phiên bản của từng văn bản bạn đã đồng ý.

Một số tính năng cần thêm thông tin, chẳng hạn giấy tờ tùy thân, mã số thuế và tài khoản ngân hàng để nhận tiền rút từ ví thưởng, hoặc thông tin doanh nghiệp để yêu cầu hóa đơn. Bạn chỉ cần cung cấp các thông tin này khi sử dụng tính năng tương ứng.`,
    },
    {
      heading: 'Dữ liệu vị trí và chuyến đi',
      body: `Khi được bạn cho phép, ứng dụng dùng vị trí của điện thoại để gợi ý điểm đón, hiển thị xe ở gần và tính đường đi. Trong lúc tài xế đang đến đón, vị trí của bạn được chia sẻ với tài xế khi bạn chọn chia sẻ hoặc khi tài xế đề nghị, để hai bên dễ tìm thấy nhau. Ứng dụng dành cho khách hàng không theo dõi vị trí của bạn ở chế độ nền.

Với mỗi chuyến, Zuvo lưu điểm đón, điểm dừng, điểm đến và các lần thay đổi, thời gian, quãng đường, loại xe, ghi chú cho tài xế, số người đi và thông tin người đi cùng nếu bạn nhập. Trong chuyến, hành trình được ghi nhận từ điện thoại của tài xế.

Tin nhắn, ảnh và vị trí bạn gửi cho tài xế được lưu theo chuyến. Với cuộc gọi trong ứng dụng, Zuvo lưu thời điểm, trạng thái và thời lượng, không ghi âm nội dung.`,
    },
    {
      heading: 'Thanh toán, khuyến mại và hỗ trợ',
      body: `Zuvo lưu giá chuyến, phương thức thanh toán, mã ưu đãi đã dùng, phần thưởng giới thiệu và các giao dịch của ví thưởng. Khi bạn chuyển khoản, việc chuyển tiền diễn ra trong ứng dụng ngân hàng của bạn; Zuvo không nhận mật khẩu, mã xác thực hay số dư tài khoản ngân hàng.

Khi bạn gửi yêu cầu hỗ trợ, đánh giá tài xế hoặc báo cáo một sự việc, nội dung, hình ảnh và kết quả giải quyết được lưu cùng chuyến đi liên quan.`,
    },
    {
      heading: 'Dữ liệu thiết bị và quyền truy cập',
      body: `Ứng dụng ghi nhận loại hệ điều hành, phiên bản ứng dụng, mã nhận thông báo và dữ liệu kỹ thuật cần để kết nối, duy trì đăng nhập và khắc phục lỗi.

Quyền vị trí, thông báo, máy ảnh, thư viện ảnh và micrô chỉ được yêu cầu cho tính năng cần đến chúng. Micrô được dùng cho cuộc gọi trong ứng dụng và khi bạn tự bật ghi âm an toàn. Bản ghi âm chỉ nằm trên điện thoại của bạn, không được tải lên Zuvo và tự xóa sau 7 ngày, hoặc sau 30 ngày nếu bạn đã dùng nút SOS. Tài xế cũng có thể ghi âm trên điện thoại của họ theo cách tương tự.

Bạn có thể thu hồi từng quyền trong phần cài đặt của điện thoại.`,
    },
    {
      heading: 'Nguồn dữ liệu',
      body: `Phần lớn dữ liệu do bạn nhập hoặc phát sinh từ điện thoại khi bạn sử dụng ứng dụng. Một phần đến từ tài xế của chuyến, chẳng hạn trạng thái chuyến, khoản thu hộ và xác nhận thanh toán; một phần đến từ người đã đặt xe giúp bạn hoặc người giới thiệu bạn.

Nếu ứng dụng có hỗ trợ và bạn chọn đăng nhập bằng tài khoản của dịch vụ khác, Zuvo nhận thông tin mà bạn cho phép dịch vụ đó chia sẻ.`,
    },
    {
      heading: 'Mục đích xử lý',
      body: `Zuvo xử lý dữ liệu để tạo và bảo vệ tài khoản, báo giá, tìm tài xế, thực hiện chuyến đi, lập hợp đồng vận tải điện tử, ghi nhận thanh toán và giải quyết yêu cầu hỗ trợ.

Dữ liệu cũng được dùng để phòng ngừa gian lận, bảo đảm an toàn, sửa lỗi, cải thiện chất lượng dịch vụ và thực hiện nghĩa vụ về thuế, kế toán, vận tải. Nếu cần dùng dữ liệu cho mục đích khác, Zuvo sẽ thông báo và xin sự đồng ý của bạn khi pháp luật yêu cầu.`,
    },
    {
      heading: 'Căn cứ xử lý và sự đồng ý',
      body: `Zuvo xử lý dữ liệu khi có sự đồng ý của bạn, khi cần để giao kết và thực hiện thỏa thuận với bạn, hoặc trong các trường hợp khác mà pháp luật cho phép.

Sự đồng ý chỉ có giá trị khi bạn tự nguyện và biết rõ nội dung. Bạn có thể rút lại sự đồng ý bất cứ lúc nào; việc này không làm thay đổi tính hợp pháp của việc xử lý trước đó. Nếu dữ liệu là bắt buộc để cung cấp một tính năng, bạn sẽ không dùng được tính năng ấy sau khi rút lại sự đồng ý.`,
    },
    {
      heading: 'Dữ liệu nhạy cảm và trẻ em',
      body: `Vị trí của cá nhân, hình ảnh giấy tờ tùy thân và thông tin tài khoản ngân hàng được bảo vệ ở mức dành cho dữ liệu cá nhân nhạy cảm. Chỉ người có nhiệm vụ mới được xem, và chỉ trong phạm vi công việc của họ.

Zuvo không chủ ý cho phép trẻ em tự mở tài khoản. Khi bạn đặt xe cho trẻ em, hãy chỉ nhập thông tin thật sự cần cho chuyến đi và bảo đảm cha, mẹ hoặc người giám hộ đã đồng ý. Nếu phát hiện dữ liệu của trẻ em được cung cấp trái quy định, hãy báo qua email liên hệ công khai để được xử lý.`,
    },
    {
      heading: 'Xử lý tự động',
      body: `Hệ thống tự động tính giá dự kiến, gợi ý địa điểm, tìm tài xế phù hợp theo vị trí và loại xe, kiểm tra điều kiện của mã ưu đãi và phát hiện dấu hiệu sử dụng bất thường.

Kết quả tự động có thể khiến một yêu cầu đặt xe hoặc ưu đãi không được chấp nhận. Nếu cho rằng kết quả chưa đúng và ảnh hưởng đến quyền lợi của mình, bạn có thể đề nghị nhân viên xem xét lại và giải thích lý do.`,
    },
    {
      heading: 'Chia sẻ dữ liệu',
      body: `Tài xế nhận tên, số điện thoại khi cần cho chuyến, điểm đón, điểm đến, ghi chú và số người đi. Đơn vị vận tải nhận thông tin cần ghi trong hợp đồng vận tải điện tử. Nhà cung cấp dịch vụ kỹ thuật chỉ nhận phần dữ liệu phục vụ công việc của họ.

Nếu tài khoản của bạn gắn với một tài xế, chẳng hạn do bạn dùng mã giới thiệu của họ, tài xế đó thấy tên, số điện thoại và trạng thái chuyến đang mở của bạn để có thể nhận phục vụ.

Cơ quan nhà nước có thẩm quyền nhận dữ liệu khi có yêu cầu đúng pháp luật. Zuvo không bán dữ liệu cá nhân.`,
    },
    {
      heading: 'Xử lý bởi nhà cung cấp ngoài Việt Nam',
      body: `Một số dịch vụ kỹ thuật, chẳng hạn gửi thông báo đến điện thoại, có thể đặt máy chủ ngoài Việt Nam. Dữ liệu chuyển đi được giới hạn ở phần cần thiết cho dịch vụ đó.

Trước khi chuyển dữ liệu cá nhân ra nước ngoài, đơn vị vận hành thực hiện việc đánh giá, thông báo và các thủ tục mà pháp luật về bảo vệ dữ liệu cá nhân yêu cầu, đồng thời ràng buộc bên nhận bằng thỏa thuận về bảo mật.`,
    },
    {
      heading: 'Bảo mật và giới hạn sử dụng',
      body: `Dữ liệu được mã hóa trên đường truyền và quyền truy cập được phân theo nhiệm vụ. Người được giao xử lý dữ liệu không được sử dụng dữ liệu cho mục đích riêng.

Bạn góp phần bảo vệ tài khoản bằng cách giữ kín mã PIN và mã xác minh, khóa màn hình điện thoại và đăng xuất khỏi thiết bị không còn sử dụng. Zuvo không hỏi mã PIN hoặc mã xác minh của bạn qua điện thoại hay tin nhắn.`,
    },
    {
      heading: 'Sự cố dữ liệu',
      body: `Khi phát hiện dữ liệu cá nhân bị lộ, mất hoặc bị truy cập trái phép, đơn vị vận hành ngăn chặn sự cố, đánh giá mức độ ảnh hưởng và khôi phục an toàn cho hệ thống.

Cơ quan có thẩm quyền và người bị ảnh hưởng được thông báo trong các trường hợp và thời hạn do pháp luật quy định. Thông báo nêu loại dữ liệu liên quan, hậu quả có thể xảy ra và việc bạn nên làm để tự bảo vệ mình.`,
    },
    {
      heading: 'Lưu trữ và xóa dữ liệu',
      body: `Dữ liệu được lưu trong thời gian cần cho từng mục đích. Hồ sơ chuyến đi, thanh toán, thuế và khiếu nại được lưu đủ thời hạn mà pháp luật yêu cầu, kể cả sau khi tài khoản bị xóa. Hết thời hạn, dữ liệu được xóa hoặc khử nhận dạng.

Bạn có thể yêu cầu xóa tài khoản ngay trong ứng dụng, tại phần thông tin khách hàng. Việc xóa không thể hoàn tác. Tệp lưu trên điện thoại của bạn, như bản ghi âm an toàn hoặc ảnh đã tải về, do bạn quản lý.`,
    },
    {
      heading: 'Quyền và lựa chọn của bạn',
      body: `Theo pháp luật về bảo vệ dữ liệu cá nhân, bạn có quyền được biết việc xử lý dữ liệu; đồng ý, không đồng ý hoặc rút lại sự đồng ý; xem, chỉnh sửa, nhận bản cung cấp dữ liệu của mình; yêu cầu xóa hoặc hạn chế xử lý; và phản đối việc xử lý.

Các quyền này có thể bị giới hạn khi pháp luật yêu cầu giữ dữ liệu hoặc khi việc thực hiện xâm phạm quyền của người khác. Trong trường hợp đó, bạn được cho biết lý do.`,
    },
    {
      heading: 'Cách thực hiện quyền',
      body: `Bạn có thể tự xem và sửa tên hiển thị, số điện thoại, email và ảnh đại diện trong phần tài khoản. Với những yêu cầu khác, hãy gửi thư đến email liên hệ công khai, nêu số điện thoại của tài khoản và việc bạn muốn thực hiện.

Trước khi xử lý, Zuvo có thể đề nghị bạn xác minh danh tính để tránh giao dữ liệu cho người khác. Yêu cầu được trả lời trong thời hạn do pháp luật quy định.`,
    },
    {
      heading: 'Thông báo và lựa chọn liên lạc',
      body: `Zuvo gửi thông báo về chuyến đi, thanh toán, tin nhắn, cuộc gọi và an toàn tài khoản. Đây là những thông tin gắn với dịch vụ bạn đang sử dụng.

Bạn có thể tắt âm thanh trong phần cài đặt của ứng dụng, hoặc tắt thông báo trong cài đặt của điện thoại. Khi tắt thông báo, bạn có thể bỏ lỡ lúc tài xế đến điểm đón. Tin quảng cáo chỉ được gửi theo quy định của pháp luật và bạn có quyền từ chối.`,
    },
    {
      heading: 'Liên hệ và cập nhật',
      body: `Mọi câu hỏi về chính sách này được tiếp nhận qua email liên hệ công khai, có tại trang thông tin pháp lý của Zuvo.

Mỗi lần thay đổi, chính sách được công bố thành một phiên bản mới; các phiên bản trước vẫn xem lại được. Nếu thay đổi ảnh hưởng đến quyền của bạn hoặc mở rộng mục đích xử lý, Zuvo thông báo trước và xin lại sự đồng ý khi cần. Bản đang áp dụng luôn mở được từ phần tài khoản.`,
    },
    {
      heading: 'Khiếu nại về dữ liệu',
      body: `Nếu cho rằng dữ liệu của mình bị xử lý sai, hãy gửi khiếu nại đến email liên hệ công khai, kèm mô tả sự việc và tài liệu liên quan nếu có. Người xem xét khiếu nại sẽ thông báo kết quả và biện pháp khắc phục.

Bạn luôn có quyền khiếu nại, tố cáo đến cơ quan có thẩm quyền, khởi kiện và yêu cầu bồi thường thiệt hại theo quy định của pháp luật, kể cả khi chưa gửi khiếu nại cho Zuvo.`,
    },
  ],
};
