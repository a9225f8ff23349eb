/*
 * Holds the rider terms of revision 8 as plain data, with all 28 sections written out in full. It
 * is the root of a chain: revision 7 takes the title and 23 sections from here, and revision 6
 * takes its own from revision 7. Nineteen sections written here thus reach all three revisions
 * unchanged. The older ones refer to sections by heading when they are loaded, so a heading here
 * is both the text a reader sees and the key that keeps the chain together.
 */
import type { LegalText } from './legalText';

/**
 * Check riderTerms7 and riderTerms6 before editing a section. 'Đồ thất lạc' is shared by all three
 * revisions, so new wording would rewrite both archived texts. 'Báo giá và khả năng phục vụ'
 * reaches revision 7 only, as revision 6 has its own version, and 'Chuyến đặt trước' stays within
 * revision 8. To keep an archived text as it was, first copy the old section in full into the
 * revision that still needs it. In the bodies, an empty line starts a new paragraph, and text
 * after it must begin at the left margin, since leading spaces would count as content and fail the
 * paragraph check.
 */
export const riderTerms8: LegalText = {
  title: 'Điều khoản sử dụng dịch vụ — Khách hàng',
  sections: [
    {
      heading: 'Phạm vi và vai trò của các bên',
      body: `Điều khoản này áp dụng khi bạn sử dụng ứng dụng Zuvo dành cho khách hàng để tìm xe, đặt chuyến và sử dụng các tiện ích đi kèm.

Zuvo cung cấp nền tảng kết nối bạn với tài xế và đơn vị vận tải, đồng thời hỗ trợ báo giá, liên lạc, thanh toán và giải quyết khiếu nại. Việc vận chuyển do tài xế cùng đơn vị vận tải của chuyến thực hiện. Cách phân vai này không làm giảm trách nhiệm mà pháp luật giao cho đơn vị vận hành nền tảng.`,
    },
    {
      heading: 'Định nghĩa và thứ tự áp dụng',
      body: `Trong điều khoản này, “chuyến đi” là việc vận chuyển bạn đặt qua ứng dụng; “tài xế” là người nhận và thực hiện chuyến; “đơn vị vận tải” là doanh nghiệp hoặc hợp tác xã chịu trách nhiệm vận chuyển, nếu chuyến có đơn vị này; “ví thưởng” là khoản thưởng giới thiệu ghi nhận trong tài khoản của bạn.

Nếu các văn bản có nội dung khác nhau, quy định bắt buộc của pháp luật được áp dụng trước, sau đó là nội dung riêng bạn đã xác nhận cho từng chuyến, rồi đến điều khoản này. Nội dung chưa rõ được hiểu theo hướng có lợi cho người tiêu dùng.`,
    },
    {
      heading: 'Các văn bản kèm theo',
      body: `Chính sách quyền riêng tư, điều kiện của từng mã ưu đãi và các quy định hiển thị khi bạn sử dụng một tính năng là phần đi kèm điều khoản này.

Hợp đồng vận tải điện tử, khi được lập cho chuyến đi, ghi nhận thỏa thuận về hành trình, phương tiện và giá giữa bạn với bên vận chuyển. Bạn xem lại hợp đồng trong chi tiết chuyến đi.`,
    },
    {
      heading: 'Bên giao kết và thông tin pháp lý',
      body: `Bên cung cấp nền tảng cho bạn là đơn vị vận hành Zuvo. Tên, tình trạng đăng ký, địa chỉ và cách liên hệ của đơn vị này được công bố và cập nhật tại trang thông tin pháp lý công khai.

Thông tin về bên vận chuyển của chuyến được nêu trong hợp đồng vận tải điện tử hoặc chi tiết chuyến đi. Bạn có thể yêu cầu giải thích về các thông tin này qua email liên hệ công khai trước khi đặt xe.`,
    },
    {
      heading: 'Điều kiện sử dụng tài khoản',
      body: `Bạn cần có đủ năng lực giao kết thỏa thuận này, đăng ký bằng số điện thoại do mình sử dụng và cung cấp thông tin đúng. Mỗi người chịu trách nhiệm về hoạt động trên tài khoản của mình, trừ khi tài khoản bị xâm nhập mà không do lỗi của người đó.

Không cho thuê, bán hoặc chuyển tài khoản cho người khác. Khi mất điện thoại, đổi số hoặc nghi ngờ có người lạ đăng nhập, hãy đổi mã PIN và báo ngay cho Zuvo.`,
    },
    {
      heading: 'Trẻ em và người được đặt xe giúp',
      body: `Bạn có thể đặt xe cho người thân hoặc bạn bè. Khi đó, hãy cho họ biết thông tin chuyến, bảo đảm họ đồng ý để bạn cung cấp thông tin và cùng tuân thủ các quy tắc an toàn. Bạn vẫn là người đặt chuyến và chịu trách nhiệm thanh toán.

Trẻ em cần đi cùng người lớn có khả năng chăm sóc. Với ô tô, hãy chuẩn bị thiết bị an toàn phù hợp với độ tuổi và vóc dáng của trẻ theo quy định. Tài xế có thể từ chối chở trẻ em đi một mình nếu không bảo đảm an toàn.`,
    },
    {
      heading: 'Báo giá và khả năng phục vụ',
      body: `Trước khi đặt, ứng dụng hiển thị giá cho từng loại xe theo điểm đón, điểm dừng, điểm đến, thời điểm và ưu đãi bạn chọn. Báo giá chỉ có hiệu lực trong thời gian ngắn; khi hết hiệu lực, ứng dụng lấy giá mới để bạn xem lại.

Thời gian xe đến và thời gian di chuyển là dự kiến, phụ thuộc vào giao thông và thời tiết. Zuvo không bảo đảm luôn có xe tại mọi khu vực và mọi thời điểm.`,
    },
    {
      heading: 'Xác lập và lưu thông tin chuyến',
      body: `Khi bạn bấm đặt xe, bạn gửi yêu cầu vận chuyển với lộ trình, loại xe, giá và phương thức thanh toán đang hiển thị. Chuyến được xác lập khi có tài xế nhận và ứng dụng thông báo cho bạn; trước thời điểm đó, bạn có thể dừng tìm xe.

Thông tin điện tử về chuyến, gồm các lần thay đổi, được lưu lại làm căn cứ thực hiện và giải quyết tranh chấp. Bạn có thể xem lịch sử chuyến trong ứng dụng và đề nghị sửa nếu thông tin không đúng.`,
    },
    {
      heading: 'Chuyến đặt trước',
      body: `Bạn có thể hẹn giờ đón trong khoảng thời gian mà ứng dụng cho phép. Sau khi đặt, yêu cầu được giữ lại và hệ thống tìm tài xế trước giờ đón; việc đặt trước không có nghĩa là chắc chắn đã có xe.

Ứng dụng thông báo khi có tài xế nhận, khi lịch thay đổi hoặc khi không tìm được xe. Hãy có mặt tại điểm đón đúng giờ và hủy sớm nếu bạn không còn nhu cầu để tài xế không phải chờ.`,
    },
    {
      heading: 'Giá, thuế và phụ phí',
      body: `Tổng tiền gồm cước chuyến đi sau ưu đãi và các khoản được liệt kê trong chi tiết giá. Cước đã bao gồm thuế giá trị gia tăng.

Khoản thu hộ như phí cầu đường, phí ra vào bến bãi chỉ được tính khi phát sinh trong chuyến và được ghi thành dòng riêng để bạn kiểm tra trước khi trả tiền. Bạn không phải trả khoản nào mà tài xế yêu cầu ngoài số tiền hiển thị trong ứng dụng.`,
    },
    {
      heading: 'Thanh toán, mã ưu đãi và ví thưởng',
      body: `Bạn có thể trả bằng tiền mặt, chuyển khoản ngân hàng hoặc ví thưởng, tùy phương thức ứng dụng hiển thị. Khi chuyển khoản, hãy kiểm tra tên người nhận, số tiền và chỉ chuyển vào tài khoản hiển thị trong chuyến. Nếu ví thưởng không đủ, phần còn thiếu được trả theo hướng dẫn trên màn hình.

Mã ưu đãi có điều kiện, thời hạn và số lần sử dụng riêng, không đổi được thành tiền. Tiền trong ví thưởng có thể dùng để đi xe hoặc rút về tài khoản ngân hàng của bạn khi tính năng rút tiền đang mở, sau khi giữ lại thuế theo quy định.`,
    },
    {
      heading: 'Sai sót thanh toán, hoàn tiền và hóa đơn',
      body: `Nếu số tiền không đúng hoặc bạn đã trả mà chuyến chưa ghi nhận, hãy gửi yêu cầu hỗ trợ từ chi tiết chuyến đi và kèm chứng từ nếu có. Sau khi kiểm tra, khoản thu thừa được hoàn lại qua phương thức phù hợp và bạn được thông báo kết quả.

Chi tiết chuyến đi ghi lại số tiền đã trả. Nếu cần hóa đơn giá trị gia tăng cho doanh nghiệp, bạn nhập thông tin doanh nghiệp và email nhận hóa đơn tại chuyến đã hoàn thành. Hãy kiểm tra kỹ vì mỗi chuyến chỉ nhận một yêu cầu.`,
    },
    {
      heading: 'Thay đổi lộ trình',
      body: `Bạn có thể đặt trước một điểm dừng giữa đường. Sau khi có tài xế, điểm đón chỉ được đổi một lần và trước khi chuyến bắt đầu; điểm đến được đổi khi ứng dụng còn cho phép, kể cả lúc đang đi.

Ứng dụng cho bạn xem giá mới, phí đổi điểm đến nếu có và phần chênh lệch trước khi bạn đồng ý. Nếu bạn không đồng ý, lộ trình và giá cũ vẫn được giữ. Không nên thỏa thuận miệng với tài xế về lộ trình khác vì thay đổi đó không được ghi nhận.`,
    },
    {
      heading: 'Hủy chuyến, chờ đón và tìm tài xế khác',
      body: `Bạn có thể hủy trước khi chuyến bắt đầu. Khoản phí hủy, nếu có, được nêu rõ trước khi bạn xác nhận. Khi chuyến đã bắt đầu, hãy đổi điểm đến hoặc đề nghị tài xế dừng ở nơi an toàn.

Tài xế chờ tại điểm đón trong khoảng thời gian quy định; sau đó, chuyến có thể được hủy với lý do khách không đến. Nếu tài xế hủy sau khi đã nhận, hệ thống tiếp tục tìm tài xế khác khi có thể, và bạn không phải trả phí cho việc hủy của tài xế.`,
    },
    {
      heading: 'An toàn và ứng xử',
      body: `Trước khi lên xe, hãy đối chiếu biển số, loại xe và ảnh tài xế. Trên xe, hãy thắt dây an toàn hoặc đội mũ bảo hiểm cài quai, lên xuống ở nơi an toàn và không yêu cầu tài xế vi phạm luật giao thông.

Bạn và tài xế phải tôn trọng nhau. Nghiêm cấm bạo lực, quấy rối, phân biệt đối xử và mang hàng cấm. Khi gặp nguy hiểm, hãy gọi số khẩn cấp 113; nút SOS trong chuyến giúp bạn gọi nhanh. Ghi âm an toàn là lựa chọn của bạn; hãy cho người đi cùng biết khi bật.`,
    },
    {
      heading: 'Hành lý và nhu cầu hỗ trợ',
      body: `Hành lý phải vừa với xe, không gây nguy hiểm, không làm bẩn hoặc hư hỏng phương tiện. Bạn tự giữ tiền, giấy tờ và đồ có giá trị. Với hành lý cồng kềnh hoặc vật nuôi, hãy ghi chú và hỏi tài xế trước; tài xế được từ chối nếu không thể chở an toàn.

Nếu bạn dùng xe lăn, cần hỗ trợ lên xuống xe hoặc đi cùng động vật trợ giúp, hãy cho tài xế biết sớm để hai bên chuẩn bị. Không tài xế nào được từ chối chỉ vì hành khách là người khuyết tật.`,
    },
    {
      heading: 'Tin nhắn, cuộc gọi và nội dung của bạn',
      body: `Tin nhắn và cuộc gọi trong ứng dụng dùng để trao đổi về chuyến đi. Bạn có thể gửi văn bản, ảnh hoặc vị trí hiện tại, và có thể chặn liên hệ trong phạm vi một chuyến nếu thấy bị làm phiền; chuyến đi và kênh hỗ trợ vẫn tiếp tục.

Không gửi nội dung xúc phạm, lừa đảo, khiêu dâm hoặc thông tin riêng của người khác. Khi một bên báo cáo hội thoại, nội dung trò chuyện được chuyển cho nhân viên xem xét. Ứng dụng không ghi âm cuộc gọi.`,
    },
    {
      heading: 'Quyền đối với nội dung tải lên',
      body: `Ảnh, đánh giá và mô tả sự việc bạn gửi vẫn thuộc về bạn. Bạn cho phép Zuvo lưu, hiển thị và xử lý nội dung đó trong phạm vi cần để cung cấp dịch vụ, giải quyết khiếu nại và bảo đảm an toàn.

Zuvo không dùng ảnh hoặc lời kể của bạn để quảng cáo khi chưa được bạn đồng ý. Bạn chỉ nên gửi nội dung mà mình có quyền sử dụng; nội dung vi phạm pháp luật có thể bị gỡ bỏ.`,
    },
    {
      heading: 'Quy tắc vận hành nền tảng',
      body: `Thứ tự tìm tài xế dựa trên vị trí, loại xe, tình trạng hoạt động và điều kiện của chuyến. Nếu tài khoản của bạn gắn với một tài xế, chẳng hạn do dùng mã giới thiệu của họ, tài xế đó có thể được mời trước.

Đánh giá của khách hàng giúp cải thiện chất lượng và phải phản ánh trải nghiệm thật. Zuvo có thể loại đánh giá gian dối, chặn đặt xe ảo, việc tạo nhiều tài khoản để nhận ưu đãi và những hành vi can thiệp trái phép vào hệ thống.`,
    },
    {
      heading: 'Hỗ trợ và khiếu nại',
      body: `Để được hỗ trợ về một chuyến, hãy mở chi tiết chuyến đi, chọn loại vấn đề, mô tả sự việc và đính kèm ảnh nếu cần. Bạn theo dõi trạng thái, trả lời câu hỏi của nhân viên và đánh giá kết quả ngay trong yêu cầu đó.

Với vấn đề không gắn với chuyến nào, hãy viết đến email liên hệ công khai. Khiếu nại được tiếp nhận không phân biệt giá trị, được xem xét dựa trên dữ liệu của chuyến và giải trình của các bên. Yêu cầu liên quan đến an toàn được ưu tiên.`,
    },
    {
      heading: 'Đồ thất lạc',
      body: `Nếu để quên đồ, hãy báo sớm từ chi tiết chuyến đi và mô tả món đồ, vị trí để quên. Zuvo liên hệ tài xế và giúp hai bên hẹn cách trả lại; thời gian, địa điểm và chi phí đi lại hợp lý do hai bên thống nhất.

Tài xế phải báo khi phát hiện đồ của khách và không được giữ làm của riêng. Zuvo không giữ đồ và không thể bảo đảm đồ sẽ được tìm thấy, nhưng sẽ phối hợp với cơ quan chức năng khi có dấu hiệu chiếm đoạt.`,
    },
    {
      heading: 'Người tiêu dùng dễ bị tổn thương',
      body: `Người cao tuổi, người khuyết tật, trẻ em, phụ nữ mang thai hoặc nuôi con nhỏ và những người khác được pháp luật bảo vệ đặc biệt có quyền được ưu tiên tiếp nhận và giải quyết yêu cầu.

Khi liên hệ, bạn hoặc người thân có thể cho biết nhu cầu để được hướng dẫn theo cách phù hợp, chẳng hạn bằng văn bản thay cho cuộc gọi. Zuvo không từ chối hoặc trì hoãn hỗ trợ vì sự khác biệt về sức khỏe, ngôn ngữ hay nơi sinh sống.`,
    },
    {
      heading: 'Tạm khóa và chấm dứt sử dụng',
      body: `Bạn có thể ngừng sử dụng và xóa tài khoản bất cứ lúc nào trong ứng dụng. Trước khi xóa, hãy hoàn tất chuyến đang mở, thanh toán và rút khoản thưởng còn lại nếu đủ điều kiện.

Zuvo có thể hạn chế hoặc tạm khóa tài khoản khi có căn cứ về gian lận, nợ thanh toán, hành vi gây mất an toàn hoặc yêu cầu của cơ quan có thẩm quyền. Bạn được thông báo lý do và cách khiếu nại, trừ khi pháp luật không cho phép hoặc việc báo trước làm tăng rủi ro cho người khác.`,
    },
    {
      heading: 'Gián đoạn và sự kiện ngoài khả năng kiểm soát',
      body: `Dịch vụ có thể bị gián đoạn do bảo trì, mất kết nối, lỗi của bản đồ hoặc viễn thông, thiên tai, dịch bệnh hay quyết định của cơ quan nhà nước. Khi biết trước, Zuvo thông báo trong ứng dụng; khi xảy ra đột ngột, Zuvo khắc phục trong thời gian sớm nhất có thể.

Bên không thể thực hiện nghĩa vụ vì sự kiện bất khả kháng phải báo cho bên kia và hạn chế thiệt hại. Số tiền bạn đã trả cho phần dịch vụ không được thực hiện vẫn được xem xét hoàn lại.`,
    },
    {
      heading: 'Quyền đối với ứng dụng',
      body: `Bạn được sử dụng ứng dụng cho nhu cầu cá nhân hoặc công việc hợp pháp của mình. Tên gọi, giao diện, phần mềm và dữ liệu do Zuvo tạo ra thuộc quyền của đơn vị vận hành hoặc bên đã cấp phép.

Không sao chép, sửa đổi, dịch ngược phần mềm, thu thập dữ liệu tự động hoặc giả mạo vị trí để sử dụng dịch vụ. Các quyền mà pháp luật dành cho người sử dụng phần mềm không bị hạn chế bởi điều khoản này.`,
    },
    {
      heading: 'Trách nhiệm và giải quyết tranh chấp',
      body: `Mỗi bên bồi thường thiệt hại do lỗi của mình gây ra theo quy định của pháp luật. Thiệt hại về tính mạng, sức khỏe và hành lý trong chuyến đi được giải quyết với bên vận chuyển, bảo hiểm và các bên có trách nhiệm; Zuvo cung cấp thông tin chuyến và hỗ trợ bạn trong quá trình đó.

Khi có tranh chấp, các bên ưu tiên thương lượng hoặc hòa giải. Bạn vẫn có quyền chọn trọng tài hoặc khởi kiện tại tòa án có thẩm quyền. Điều khoản này không loại trừ trách nhiệm mà pháp luật không cho phép loại trừ.`,
    },
    {
      heading: 'Thông báo, chuyển giao và hiệu lực từng phần',
      body: `Thông báo cho bạn được gửi trong ứng dụng, qua số điện thoại hoặc email đã đăng ký. Thông báo của bạn cho Zuvo được gửi đến email liên hệ công khai. Hãy cập nhật thông tin liên hệ để không bỏ lỡ nội dung quan trọng.

Khi việc vận hành được chuyển cho đơn vị khác, bạn được báo trước và các quyền đã phát sinh của bạn được giữ nguyên. Nếu một phần của điều khoản này không có hiệu lực, các phần còn lại vẫn được áp dụng.`,
    },
    {
      heading: 'Hiệu lực và cập nhật',
      body: `Phiên bản này có hiệu lực với bạn từ khi bạn đồng ý và được áp dụng cho đến khi có phiên bản mới thay thế hoặc bạn xóa tài khoản. Chuyến đi đã xác lập theo phiên bản nào thì tiếp tục theo phiên bản đó.

Thay đổi quan trọng được thông báo trước một thời gian hợp lý, kèm nội dung thay đổi. Nếu không đồng ý, bạn có thể ngừng sử dụng và xóa tài khoản trước ngày áp dụng mà không phải trả thêm khoản nào cho việc đó.`,
    },
  ],
};
