import type { LegalText } from './legalText';

export const riderPrivacy8: LegalText = {
  title: 'Chính sách quyền riêng tư — Khách hàng',
  sections: [
    {
      heading: 'Phạm vi áp dụng',
      body: 'Chính sách này áp dụng cho người dùng ứng dụng Zuvo để đặt chuyến đi hoặc sử dụng các dịch vụ đi kèm. Nội dung cho biết Zuvo xử lý dữ liệu cá nhân nào, để làm gì, chia sẻ với ai và bạn có những quyền gì.\n\nDịch vụ của bên thứ ba mà bạn mở từ ứng dụng áp dụng chính sách riêng của bên đó.',
    },
    {
      heading: 'Các bên và vai trò xử lý dữ liệu',
      body: 'Đơn vị vận hành Zuvo quyết định mục đích và cách thức xử lý dữ liệu trong ứng dụng. Thông tin về đơn vị vận hành được công bố tại trang thông tin pháp lý công khai.\n\nTài xế nhận thông tin cần thiết để thực hiện chuyến đi và chỉ được dùng thông tin đó cho chuyến đi.',
    },
    {
      heading: 'Dữ liệu tài khoản',
      body: 'Khi đăng ký, bạn cung cấp số điện thoại và họ tên; email, ảnh đại diện và mã giới thiệu là thông tin không bắt buộc. Zuvo lưu thời điểm và phiên bản của điều khoản mà bạn đã đồng ý, cùng các lần đăng nhập để bảo vệ tài khoản.',
    },
    {
      heading: 'Dữ liệu vị trí và chuyến đi',
      body: 'Zuvo xử lý điểm đón, điểm đến, lộ trình, thời gian và giá của chuyến đi. Nếu bạn cho phép, vị trí của thiết bị được dùng để gợi ý điểm đón và giúp tài xế tìm thấy bạn. Bạn có thể tắt quyền vị trí và tự nhập địa chỉ.',
    },
    {
      heading: 'Thanh toán, khuyến mại và hỗ trợ',
      body: 'Zuvo lưu phương thức thanh toán đã chọn, số tiền, khuyến mại đã dùng và giao dịch của ví thưởng. Khi bạn yêu cầu hỗ trợ, nội dung trao đổi và tệp bạn gửi được lưu để giải quyết yêu cầu.',
    },
    {
      heading: 'Dữ liệu thiết bị và quyền truy cập',
      body: 'Ứng dụng ghi nhận loại thiết bị, phiên bản hệ điều hành, phiên bản ứng dụng và mã nhận thông báo. Quyền vị trí, máy ảnh, micrô và thông báo chỉ được dùng khi bạn cho phép và có thể thu hồi trong cài đặt của thiết bị.',
    },
    {
      heading: 'Nguồn dữ liệu',
      body: 'Dữ liệu đến từ thông tin bạn nhập, từ thiết bị trong khi bạn sử dụng ứng dụng, từ tài xế của chuyến đi và từ người đặt chuyến giúp bạn. Nếu bạn đăng nhập qua một dịch vụ khác, Zuvo nhận thông tin mà dịch vụ đó được bạn cho phép chia sẻ.',
    },
    {
      heading: 'Mục đích xử lý',
      body: 'Dữ liệu được dùng để tạo và bảo vệ tài khoản, kết nối bạn với tài xế, tính giá, thực hiện và hỗ trợ chuyến đi, xử lý thanh toán, phòng chống gian lận, bảo đảm an toàn và thực hiện nghĩa vụ theo pháp luật.',
    },
    {
      heading: 'Căn cứ xử lý và sự đồng ý',
      body: 'Zuvo xử lý dữ liệu trên cơ sở sự đồng ý của bạn, để thực hiện thỏa thuận với bạn hoặc theo yêu cầu của pháp luật. Bạn có thể rút lại sự đồng ý; việc rút lại không ảnh hưởng đến việc xử lý đã thực hiện trước đó.',
    },
    {
      heading: 'Dữ liệu nhạy cảm và trẻ em',
      body: 'Dữ liệu vị trí được bảo vệ như dữ liệu cá nhân nhạy cảm và chỉ được xử lý cho các mục đích nêu tại đây. Trẻ em sử dụng dịch vụ dưới sự đồng ý và giám sát của cha, mẹ hoặc người giám hộ.',
    },
    {
      heading: 'Xử lý tự động',
      body: 'Hệ thống tự động ước tính giá, chọn tài xế phù hợp và phát hiện dấu hiệu bất thường. Nếu một kết quả tự động ảnh hưởng đáng kể đến bạn, bạn có thể đề nghị nhân viên hỗ trợ xem xét lại.',
    },
    {
      heading: 'Chia sẻ dữ liệu',
      body: 'Tài xế nhận tên, điểm đón, điểm đến và cách liên hệ trong phạm vi chuyến đi. Nhà cung cấp bản đồ, tin nhắn, thanh toán và hạ tầng nhận phần dữ liệu cần cho công việc của họ. Cơ quan có thẩm quyền nhận dữ liệu khi pháp luật yêu cầu. Zuvo không bán dữ liệu cá nhân.',
    },
    {
      heading: 'Xử lý bởi nhà cung cấp ngoài Việt Nam',
      body: 'Một số nhà cung cấp hạ tầng có thể xử lý dữ liệu ngoài Việt Nam. Khi đó, Zuvo thực hiện các thủ tục mà pháp luật quy định và yêu cầu nhà cung cấp bảo vệ dữ liệu theo thỏa thuận bằng văn bản.',
    },
    {
      heading: 'Bảo mật và giới hạn sử dụng',
      body: 'Dữ liệu được mã hóa khi truyền và chỉ những người cần dùng cho công việc mới được truy cập. Bạn cần giữ bí mật mã PIN, mã xác minh và báo ngay cho Zuvo khi nghi ngờ có người khác sử dụng tài khoản của mình.',
    },
    {
      heading: 'Sự cố dữ liệu',
      body: 'Khi phát hiện sự cố ảnh hưởng đến dữ liệu cá nhân, Zuvo khoanh vùng sự cố, hạn chế thiệt hại, thông báo cho cơ quan có thẩm quyền và cho người bị ảnh hưởng theo quy định của pháp luật.',
    },
    {
      heading: 'Lưu trữ và xóa dữ liệu',
      body: 'Dữ liệu được lưu trong thời gian cần cho mục đích xử lý và theo thời hạn mà pháp luật quy định đối với hồ sơ giao dịch, kế toán và giải quyết tranh chấp. Sau đó, dữ liệu được xóa hoặc khử nhận dạng.',
    },
    {
      heading: 'Quyền và lựa chọn của bạn',
      body: 'Bạn có quyền biết, đồng ý, rút lại sự đồng ý, truy cập, chỉnh sửa, xóa, hạn chế xử lý, phản đối xử lý và yêu cầu cung cấp dữ liệu của mình theo quy định của pháp luật.',
    },
    {
      heading: 'Cách thực hiện quyền',
      body: 'Bạn có thể xem và sửa phần lớn thông tin trong mục Tài khoản. Với yêu cầu khác, hãy gửi đến email liên hệ công khai. Zuvo có thể xác minh danh tính của bạn trước khi thực hiện để tránh tiết lộ dữ liệu cho người khác.',
    },
    {
      heading: 'Thông báo và lựa chọn liên lạc',
      body: 'Zuvo gửi thông báo cần thiết về chuyến đi, thanh toán và an toàn tài khoản. Bạn có thể tắt tin khuyến mại trong phần cài đặt thông báo mà không ảnh hưởng đến các thông báo cần thiết.',
    },
    {
      heading: 'Liên hệ và cập nhật',
      body: 'Thông tin liên hệ của đơn vị vận hành có tại trang thông tin pháp lý công khai. Khi chính sách thay đổi, Zuvo công bố phiên bản mới và đề nghị bạn đồng ý lại nếu pháp luật yêu cầu.',
    },
    {
      heading: 'Khiếu nại về dữ liệu',
      body: 'Nếu cho rằng dữ liệu của mình bị xử lý không đúng, bạn có thể gửi khiếu nại đến email liên hệ công khai. Bạn cũng có quyền khiếu nại, tố cáo hoặc khởi kiện theo quy định của pháp luật.',
    },
  ],
};
