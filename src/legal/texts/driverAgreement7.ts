/*
 * Holds the full driver agreement of revision 7 as plain data: a title and an ordered list of
 * sections, each with a heading and a body. The general terms come first, from the scope of
 * cooperation to disputes. From the section on portrait photos onwards, the list turns to what
 * each photo, paper and bank detail in a driver's profile must show. The object is also the base
 * that revision 6 is made from, so it serves more than one revision.
 */
import type { LegalText } from './legalText';

/**
 * The bodies are template literals, so their line breaks and leading spaces are part of the text.
 * That is why continuation lines start at the left edge: indenting them to match the code would
 * put spaces into the agreement. A blank line separates paragraphs, and listed conditions are
 * paragraphs that begin with "•", not separate sections. Headings have to be unique, as
 * `LegalDocumentContent` uses them as React keys, and they carry no final colon because that is
 * added when drawing. Renaming one also affects `driverAgreement6`, which repeats headings from
 * here.
 */
export const driverAgreement7: LegalText = {
  title: 'Thỏa thuận đối tác tài xế',
  sections: [
    {
      heading: 'Phạm vi hợp tác và vai trò',
      body: `Thỏa thuận này áp dụng khi bạn đăng ký và hoạt động với tư cách tài xế trên ứng dụng Zuvo. Zuvo cung cấp nền tảng để bạn nhận yêu cầu đi xe, liên lạc với khách, theo dõi thu nhập và được hỗ trợ.

Bạn, cùng đơn vị vận tải quản lý xe nếu có, trực tiếp thực hiện việc vận chuyển. Mỗi bên giữ đúng vai trò của mình và chịu trách nhiệm theo pháp luật về vận tải, thương mại điện tử và bảo vệ người tiêu dùng.`,
    },
    {
      heading: 'Bên giao kết và nghĩa vụ thanh toán',
      body: `Bên giao kết với bạn là đơn vị vận hành được công bố tại trang thông tin pháp lý công khai, cùng thông tin về bên thu phí và bên lập hóa đơn khi đã có.

Chỉ chuyển tiền nạp ví vào tài khoản hiển thị trong ứng dụng của bạn. Zuvo không ủy quyền cho cá nhân nào thu phí đăng ký, phí giữ chỗ hoặc phí duyệt hồ sơ. Nếu ai đó đòi những khoản này, hãy từ chối và báo qua email liên hệ công khai.`,
    },
    {
      heading: 'Tính chất hợp tác và thời hạn',
      body: `Bạn tự quyết định thời gian hoạt động, khu vực và dịch vụ muốn nhận trong các điều kiện của nền tảng. Bạn có thể làm việc cho bên khác hoặc sử dụng ứng dụng khác khi không đang thực hiện chuyến của Zuvo.

Thỏa thuận có hiệu lực từ khi bạn đồng ý cho đến khi một bên chấm dứt. Nếu pháp luật xác định quan hệ giữa hai bên theo cách khác với tên gọi tại đây, quyền lợi mà pháp luật dành cho bạn vẫn được bảo đảm.`,
    },
    {
      heading: 'Văn bản áp dụng và thứ tự ưu tiên',
      body: `Chính sách quyền riêng tư dành cho tài xế, bảng phí và quy định của từng chương trình hiển thị trong ứng dụng là một phần của thỏa thuận. Quan hệ giữa bạn với doanh nghiệp vận tải hoặc hợp tác xã theo hợp đồng riêng giữa hai bên.

Khi có nội dung khác nhau, quy định bắt buộc của pháp luật được ưu tiên, tiếp theo là thỏa thuận riêng bằng văn bản với bạn, rồi đến thỏa thuận này và các quy định đi kèm.`,
    },
    {
      heading: 'Trách nhiệm của đơn vị vận hành nền tảng',
      body: `Đơn vị vận hành duy trì ứng dụng, thông báo rõ giá chuyến và các khoản khấu trừ, bảo vệ dữ liệu của bạn và tiếp nhận khiếu nại từ cả tài xế lẫn khách hàng. Quy tắc mời chuyến và xử lý vi phạm được áp dụng như nhau cho những trường hợp giống nhau.

Đơn vị vận hành không yêu cầu bạn chạy quá tốc độ, quá thời gian lái xe cho phép hoặc nhận chuyến khi không đủ sức khỏe. Lỗi của hệ thống gây thiệt hại cho bạn phải được kiểm tra và khắc phục.`,
    },
    {
      heading: 'Điều kiện hoạt động',
      body: `Để bật hoạt động, bạn cần đáp ứng đồng thời các điều kiện sau:

• Đủ tuổi theo quy định đăng ký trong ứng dụng, có năng lực hành vi dân sự đầy đủ và đủ sức khỏe để lái xe.

• Có giấy phép lái xe còn hiệu lực, đúng hạng với phương tiện đã đăng ký.

• Phương tiện có đăng ký và bảo hiểm bắt buộc còn hiệu lực; ô tô còn hạn kiểm định và có giấy tờ kinh doanh vận tải theo quy định.

• Các mục bắt buộc trong hồ sơ đã được xác minh, và ảnh xác minh trong ngày đã được chấp nhận khi ứng dụng yêu cầu.

• Ví tài xế không có khoản nợ và đạt số dư mà ứng dụng yêu cầu.

Nếu một điều kiện không còn được đáp ứng, hãy ngừng nhận chuyến và cập nhật hồ sơ, kể cả khi ứng dụng chưa kịp nhắc.`,
    },
    {
      heading: 'Tài khoản và xác minh',
      body: `Tài khoản gắn với riêng bạn và phương tiện đã đăng ký. Không cho mượn, cho thuê, mua bán tài khoản hoặc để người khác lái xe thay. Mỗi người chỉ dùng một tài khoản tài xế.

Ảnh xác minh phải chụp trực tiếp khuôn mặt bạn, không dùng ảnh in, màn hình hoặc người khác. Nếu đăng nhập trên điện thoại mới, phiên ở điện thoại cũ sẽ kết thúc và bạn xác minh lại trước khi làm việc.`,
    },
    {
      heading: 'Xét duyệt hồ sơ và thay đổi thông tin',
      body: `Từng mục hồ sơ được xét duyệt riêng. Ứng dụng cho biết mục nào đã xác minh, đang chờ, không hợp lệ hoặc cần bổ sung, kèm lý do. Trong khi thông tin mới chờ duyệt, thông tin đã duyệt trước đó có thể tiếp tục được dùng nếu còn hiệu lực.

Hãy cập nhật trong thời gian sớm nhất khi bạn đổi số điện thoại, giấy phép lái xe, xe, đơn vị vận tải hoặc tài khoản ngân hàng. Một số thông tin đã xác minh chỉ được sửa sau khi bạn liên hệ hỗ trợ.`,
    },
    {
      heading: 'Trách nhiệm đối với hồ sơ cung cấp',
      body: `Bạn cam đoan giấy tờ là thật, thuộc về mình hoặc được phép sử dụng, và ảnh chụp không bị chỉnh sửa nội dung. Việc Zuvo chấp nhận hồ sơ không thay thế trách nhiệm của bạn đối với tính đúng đắn của giấy tờ.

Giấy tờ giả hoặc mượn của người khác là căn cứ để dừng hợp tác ngay và có thể được chuyển cho cơ quan có thẩm quyền. Sai sót do nhầm lẫn được yêu cầu sửa lại và không bị coi là gian dối.`,
    },
    {
      heading: 'Bật hoạt động, vị trí và lời mời chuyến',
      body: `Khi sẵn sàng làm việc, bạn bật hoạt động và cho phép ứng dụng dùng vị trí. Lời mời được gửi theo vị trí, loại xe và dịch vụ bạn chọn; bạn cũng có thể nhận lời mời nối tiếp khi sắp xong chuyến, chuyến đặt trước và chuyến của khách gắn với mình.

Nếu bạn rời ứng dụng một lúc mà không có chuyến, trạng thái hoạt động có thể tự tắt. Zuvo không cam kết số lượng chuyến. Nghiêm cấm giả mạo vị trí hoặc dùng công cụ can thiệp để giành chuyến.`,
    },
    {
      heading: 'Nhận, bỏ qua và tự nhận chuyến',
      body: `Mỗi lời mời cho biết điểm đón, điểm đến, quãng đường và thời gian còn lại để trả lời. Bạn có thể nhận hoặc bỏ qua. Khi đã nhận, bạn cam kết đến đón khách, vì vậy hãy xem kỹ trước khi bấm.

Nếu bật tự nhận chuyến, hệ thống nhận thay bạn những chuyến phù hợp. Trong chế độ này, bạn thường không thể tự hủy khi đang trên đường đến điểm đón. Hãy tắt tự nhận trước khi nghỉ, đổ xăng, sạc xe hoặc có việc riêng.`,
    },
    {
      heading: 'Thực hiện chuyến đi',
      body: `Đến đúng điểm đón, xác nhận đã đến, kiểm tra đúng khách rồi mới bắt đầu chuyến. Đi theo lộ trình hợp lý, dừng đúng điểm dừng khách đã đặt và chỉ xác nhận trả khách khi đã tới nơi. Không kết thúc chuyến sớm hoặc giữ chuyến mở để thay đổi quãng đường.

Nếu khách muốn đổi điểm đến, hãy đề nghị khách thực hiện trong ứng dụng để giá được tính lại và cả hai cùng biết. Trước khi chốt tiền, hãy nhập đúng các khoản thu hộ thực tế.`,
    },
    {
      heading: 'An toàn và ứng xử',
      body: `Tuân thủ tốc độ, làn đường, tín hiệu, thời gian lái xe và nghỉ ngơi theo quy định. Tuyệt đối không lái xe sau khi uống rượu bia hoặc dùng chất kích thích. Chỉ thao tác trên điện thoại khi xe đã dừng ở nơi an toàn; hãy dùng giá đỡ và hướng dẫn bằng giọng nói khi đang đi.

Tôn trọng khách, không quấy rối, đe dọa, phân biệt đối xử hoặc hỏi chuyện riêng tư. Khi có nguy hiểm, hãy tìm nơi an toàn và gọi 113. Bạn có thể ghi âm an toàn trên điện thoại của mình sau khi cho người trên xe biết.`,
    },
    {
      heading: 'Bảo hiểm, tai nạn và thiệt hại',
      body: `Bạn duy trì bảo hiểm trách nhiệm dân sự bắt buộc và các bảo hiểm khác mà pháp luật yêu cầu đối với loại hình vận tải của mình. Zuvo không thay thế bên bảo hiểm, trừ khi có chương trình bảo hiểm được công bố riêng.

Khi xảy ra tai nạn, hãy dừng xe, giúp người bị thương, gọi cấp cứu và công an, giữ nguyên hiện trường, sau đó báo cho bên bảo hiểm, đơn vị vận tải và Zuvo. Trách nhiệm bồi thường được xác định theo lỗi, hợp đồng bảo hiểm và pháp luật.`,
    },
    {
      heading: 'Dữ liệu và liên hệ với khách',
      body: `Tên, số điện thoại, vị trí và ghi chú của khách chỉ được dùng để thực hiện chuyến. Hãy ưu tiên nhắn tin và gọi trong ứng dụng. Không lưu danh bạ để quảng cáo, không đăng thông tin khách lên mạng và không liên lạc sau chuyến, trừ khi trả đồ để quên.

Danh sách khách gắn với bạn chỉ giúp bạn phục vụ chuyến mà họ đặt. Không dùng danh sách này để theo dõi việc đi lại của họ hoặc đề nghị đi xe ngoài ứng dụng.`,
    },
    {
      heading: 'Dữ liệu cá nhân và sự đồng ý',
      body: `Chính sách quyền riêng tư dành cho tài xế mô tả việc xử lý hồ sơ, ảnh xác minh, vị trí và thu nhập của bạn. Đồng ý với thỏa thuận này không thay cho những sự đồng ý riêng, chẳng hạn về vị trí nền.

Khi hồ sơ có thông tin của chủ xe, người liên hệ khẩn cấp hoặc người khác, bạn phải cho họ biết và được họ đồng ý trước khi cung cấp.`,
    },
    {
      heading: 'Cước phí và thanh toán',
      body: `Cước được hệ thống tính và hiển thị cho cả bạn và khách. Bạn không thu thêm, không ép khách trả bằng cách khác và không đòi tiền thưởng. Khoản thu hộ phải có thật, đúng số tiền và được nhập vào ứng dụng.

Với chuyến trả bằng chuyển khoản, khách chuyển vào tài khoản của bạn; chỉ xác nhận khi tiền đã thực sự vào tài khoản. Với tiền mặt, hãy kiểm tra số tiền trước khi hoàn thành chuyến. Phần khách trả bằng ví thưởng được hệ thống ghi nhận cho bạn.`,
    },
    {
      heading: 'Phí nền tảng, thuế và công nợ',
      body: `Phí nền tảng, thuế và các khoản khấu trừ được hiển thị trong chi tiết thu nhập của từng chuyến và ghi vào ví tài xế. Khi pháp luật giao nghĩa vụ khấu trừ, nộp thay thuế cho đơn vị vận hành, số đã khấu trừ được ghi nhận để bạn đối chiếu.

Bạn tự thực hiện phần nghĩa vụ thuế còn lại của mình. Nếu ví có khoản nợ hoặc không đủ số dư, bạn cần nạp tiền và chờ duyệt trước khi nhận chuyến mới.`,
    },
    {
      heading: 'Đối soát, điều chỉnh và rút tiền',
      body: `Hãy xem thu nhập và giao dịch ví thường xuyên. Khi thấy sai lệch, gửi yêu cầu từ chi tiết chuyến liên quan và nêu số tiền bạn cho là đúng. Mọi khoản điều chỉnh đều hiển thị thành một giao dịch trong lịch sử ví.

Khi nạp tiền, hãy ghi đúng nội dung chuyển khoản để tiền vào đúng ví. Thưởng giới thiệu được rút về tài khoản ngân hàng đã duyệt khi tính năng rút tiền đang mở; số tiền rút và phần thuế tạm giữ được báo trước khi bạn xác nhận.`,
    },
    {
      heading: 'Tạm giữ, khấu trừ và hoàn trả',
      body: `Zuvo chỉ tạm giữ hoặc khấu trừ tiền khi có căn cứ: lệnh rút đang chờ xử lý, phí và thuế của chuyến, khoản thu nhầm, gian lận có dấu hiệu rõ ràng hoặc yêu cầu của cơ quan có thẩm quyền. Số tiền bị giữ không vượt quá phần liên quan.

Bạn được biết lý do và có thể gửi chứng cứ. Khi căn cứ không còn hoặc lệnh rút bị từ chối, tiền được trả lại ví của bạn.`,
    },
    {
      heading: 'Hủy chuyến, chờ khách và bồi hoàn',
      body: `Chỉ hủy chuyến đã nhận khi có lý do chính đáng. Trước khi bạn xác nhận, ứng dụng cho biết việc hủy có thể bị phạt hay không. Chuyến bạn hủy được chuyển cho tài xế khác khi có thể.

Khi đã đến điểm đón, hãy liên hệ và chờ khách đủ thời gian ứng dụng yêu cầu. Sau đó, nếu khách không đến, bạn có thể hủy với lý do này mà không bị phạt. Khoản bù cho chuyến bị hủy, nếu đủ điều kiện, được ghi vào ví và hiển thị trong thu nhập.`,
    },
    {
      heading: 'Khuyến mại, giới thiệu và đánh giá',
      body: `Ưu đãi dành cho khách được phản ánh trong giá chuyến và không phải là căn cứ để bạn đối xử khác với khách. Chương trình thưởng cho tài xế có điều kiện và thời hạn riêng, được công bố trước khi áp dụng.

Bạn được thưởng khi giới thiệu người dùng thật theo chương trình đang mở. Không tạo tài khoản hoặc chuyến đi ảo. Không ép hay trả tiền để được đánh giá tốt; đánh giá có dấu hiệu gian dối hoặc xúc phạm có thể được xem xét lại theo đề nghị của bạn.`,
    },
    {
      heading: 'Tiêu chuẩn dịch vụ và xử lý vi phạm',
      body: `Bạn giữ xe sạch, trang phục gọn gàng, đúng giờ và giao tiếp lịch sự. Khi có phản ánh, biện pháp được chọn theo mức độ và hậu quả của vi phạm:

• Nhắc nhở và hướng dẫn đối với lỗi nhẹ, lần đầu, chưa gây thiệt hại.

• Tạm dừng một dịch vụ hoặc tạm dừng nhận chuyến khi lỗi lặp lại hoặc cần thời gian để xác minh.

• Chấm dứt hợp tác khi có bạo lực, quấy rối tình dục, lái xe sau khi uống rượu bia, giấy tờ giả, cho mượn tài khoản hoặc gian lận nghiêm trọng.

Vi phạm có dấu hiệu tội phạm được báo cho cơ quan có thẩm quyền.`,
    },
    {
      heading: 'Nguyên tắc xử lý và quyền khiếu nại',
      body: `Không ai bị xử lý chỉ vì có phản ánh mà chưa được kiểm tra, trừ việc tạm dừng khẩn cấp để bảo vệ an toàn. Người xem xét căn cứ vào dữ liệu chuyến đi, tin nhắn, chứng cứ và lời trình bày của cả hai bên.

Biện pháp phải tương xứng và không xử lý hai lần cho cùng một hành vi. Bạn có quyền khiếu nại; khi có thể, việc xem xét lại được giao cho người không tham gia quyết định ban đầu.`,
    },
    {
      heading: 'Thông báo, giải trình và xem xét lại',
      body: `Thông báo xử lý nêu sự việc, căn cứ, biện pháp, thời gian áp dụng và cách phản hồi. Bạn có thể gửi giải trình, ảnh hoặc bản ghi âm do mình tự lưu qua yêu cầu hỗ trợ của chuyến hay email liên hệ công khai.

Trong khi xem xét lại, biện pháp có thể được giữ nguyên nếu cần bảo đảm an toàn. Nếu kết luận ban đầu sai, tài khoản được khôi phục, ghi nhận vi phạm được gỡ bỏ và khoản khấu trừ sai được hoàn lại.`,
    },
    {
      heading: 'Hỗ trợ hành khách dễ bị tổn thương',
      body: `Hãy kiên nhẫn với người cao tuổi, người khuyết tật, phụ nữ mang thai, trẻ em và người cần trợ giúp. Hỏi họ muốn được giúp như thế nào, dừng ở nơi dễ lên xuống và dành thêm thời gian khi cần.

Không từ chối hoặc đòi thêm tiền vì khách dùng xe lăn gấp, nạng hay đi cùng động vật trợ giúp, nếu xe có thể chở an toàn. Khi không thể phục vụ, hãy giải thích lịch sự và giúp khách tìm xe phù hợp hơn.`,
    },
    {
      heading: 'Sự cố, tài sản và khiếu nại của khách',
      body: `Sau mỗi chuyến, hãy nhìn lại xe. Nếu thấy đồ của khách, báo ngay trong ứng dụng, giữ nguyên trạng và thống nhất cách trả. Chi phí đi lại hợp lý được thỏa thuận trước; không đòi thêm khoản nào khác.

Khi khách khiếu nại, bạn trả lời trung thực và sớm nhất có thể. Nếu khách làm bẩn hoặc hư hỏng xe, hãy chụp ảnh ngay, lưu hóa đơn sửa chữa và gửi cùng yêu cầu hỗ trợ để được xem xét.`,
    },
    {
      heading: 'Tạm dừng và chấm dứt hợp tác',
      body: `Bạn có thể ngừng nhận chuyến bất cứ lúc nào và chấm dứt hợp tác bằng cách xóa tài khoản sau khi hoàn thành chuyến đang chạy và xử lý xong số dư ví.

Zuvo có thể tạm dừng khi giấy tờ hết hạn, có rủi ro an toàn hoặc cần xác minh vi phạm, và chấm dứt khi có vi phạm nghiêm trọng hoặc điều kiện hợp tác không thể khôi phục. Trừ trường hợp khẩn cấp, bạn được báo trước một thời gian hợp lý cùng lý do cụ thể.`,
    },
    {
      heading: 'Hậu quả của việc chấm dứt',
      body: `Khi hợp tác kết thúc, bạn không còn nhận chuyến và phải gỡ dấu hiệu nhận diện của Zuvo khỏi xe, nếu có. Thu nhập hợp lệ đã phát sinh vẫn thuộc về bạn; hai bên đối soát và thanh toán phần còn lại.

Nghĩa vụ về thuế, bảo mật, bồi thường và giải quyết khiếu nại của các chuyến trước đó vẫn tiếp tục. Muốn hợp tác lại, bạn đăng ký và được xét duyệt như một hồ sơ mới.`,
    },
    {
      heading: 'Bảo mật và thông tin nội bộ',
      body: `Thông tin chưa công bố về hệ thống, chính sách thử nghiệm, tài liệu đào tạo và dữ liệu của người dùng phải được giữ kín, kể cả sau khi chấm dứt hợp tác.

Bạn vẫn được chia sẻ trải nghiệm làm việc của mình, trao đổi với tài xế khác, nhờ tư vấn pháp lý và cung cấp thông tin cho cơ quan nhà nước. Nghĩa vụ bảo mật không dùng để che giấu hành vi vi phạm pháp luật.`,
    },
    {
      heading: 'Quyền đối với ứng dụng',
      body: `Bạn được dùng ứng dụng để thực hiện công việc theo thỏa thuận này. Tên gọi, phần mềm, giao diện và tài liệu thuộc quyền của đơn vị vận hành hoặc bên cấp phép; không sao chép, can thiệp hoặc tạo phần mềm tự động nhận chuyến.

Chỉ sử dụng tên và hình ảnh của Zuvo trên xe, trang phục hay mạng xã hội theo hướng dẫn đã được cho phép. Không tự xưng là nhân viên hoặc đại diện của đơn vị vận hành.`,
    },
    {
      heading: 'Gián đoạn và hiệu lực từng phần',
      body: `Khi ứng dụng, bản đồ hoặc mạng viễn thông gián đoạn, hãy ưu tiên đưa khách đến nơi an toàn, ghi lại thời gian và số tiền để đối soát sau. Bạn không bị phạt vì chuyến bị ảnh hưởng bởi lỗi hệ thống hoặc sự kiện bất khả kháng.

Nếu một nội dung của thỏa thuận bị vô hiệu, phần còn lại vẫn có hiệu lực. Việc một bên chưa thực hiện ngay một quyền không có nghĩa là từ bỏ quyền đó.`,
    },
    {
      heading: 'Thông báo và sửa đổi thỏa thuận',
      body: `Thông báo được gửi trong ứng dụng, qua số điện thoại hoặc email bạn đăng ký. Thay đổi về phí, cách tính thu nhập, tiêu chuẩn xử lý hoặc quyền của tài xế được báo trước một thời gian hợp lý và ghi rõ ngày áp dụng.

Bạn được đọc phiên bản mới trước khi đồng ý. Nếu không đồng ý, bạn có thể ngừng hoạt động và chấm dứt hợp tác theo điều kiện cũ; thay đổi không áp dụng ngược cho chuyến đã hoàn thành.`,
    },
    {
      heading: 'Hiệu lực và giải quyết tranh chấp',
      body: `Thỏa thuận được giao kết bằng phương thức điện tử và có giá trị như văn bản theo pháp luật về giao dịch điện tử. Phiên bản bạn đã đồng ý được lưu trong phần hợp đồng và chính sách của tài khoản.

Hai bên ưu tiên thương lượng, sau đó có thể nhờ hòa giải. Nếu không đạt kết quả, tranh chấp được giải quyết tại tòa án có thẩm quyền của Việt Nam hoặc trọng tài khi hai bên cùng chọn. Pháp luật Việt Nam được áp dụng.`,
    },
    {
      heading: 'Ảnh chân dung và ảnh đại diện',
      body: `Ảnh chân dung được chụp từ thắt lưng trở lên, chính diện, đủ sáng, thấy rõ khuôn mặt và hai vai. Trang phục gọn gàng; không đeo kính tối màu, đội mũ, che mặt hoặc dùng bộ lọc làm thay đổi khuôn mặt.

Ảnh đại diện phải là chính bạn để khách nhận ra tài xế. Không dùng ảnh nhóm, ảnh phong cảnh, ảnh có quảng cáo hoặc ảnh chụp đã lâu không còn giống hiện tại.`,
    },
    {
      heading: 'Căn cước và thông tin định danh',
      body: `Chụp mặt trước và mặt sau của căn cước còn hiệu lực, đủ bốn góc, không lóa và không che thông tin. Ảnh phải cho thấy họ tên, số định danh, ngày sinh, giới tính, nơi cư trú và thời hạn khi mẫu thẻ có các mục này.

Thông tin khai trong ứng dụng phải trùng với thẻ. Mã số thuế cá nhân dùng chung số định danh. Nếu bạn vừa đổi thẻ, hãy nộp thẻ mới và cập nhật những thông tin đã thay đổi.`,
    },
    {
      heading: 'Giấy phép lái xe',
      body: `Chụp đủ hai mặt của giấy phép lái xe còn hiệu lực, thấy rõ họ tên, số giấy phép, hạng xe, ngày cấp và ngày hết hạn nếu có. Hạng trên giấy phép phải cho phép lái đúng loại xe bạn đăng ký.

Nếu giấy phép bị thu hồi, tạm giữ, tước quyền sử dụng hoặc trừ hết điểm, bạn phải ngừng nhận chuyến ngay và chỉ hoạt động lại khi được phép lái xe theo quy định.`,
    },
    {
      heading: 'Giấy khám sức khỏe (không bắt buộc)',
      body: `Giấy khám sức khỏe là mục bổ sung tự nguyện. Nếu nộp, hãy chụp các trang có ảnh và thông tin của bạn, kết luận về khả năng lái xe, ngày khám, chữ ký và dấu của cơ sở y tế có thẩm quyền.

Không cần gửi kết quả xét nghiệm hoặc hồ sơ điều trị chi tiết. Dù có nộp giấy hay không, bạn vẫn phải tự ngừng lái khi sức khỏe không bảo đảm và thực hiện việc khám định kỳ mà pháp luật yêu cầu.`,
    },
    {
      heading: 'Phiếu lý lịch tư pháp số 1',
      body: `Phiếu này không bắt buộc. Nếu bạn chọn nộp, hãy dùng Phiếu lý lịch tư pháp số 1 do cơ quan có thẩm quyền cấp và chụp đủ trang có họ tên, số định danh, ngày cấp, nội dung kết quả cùng xác nhận của nơi cấp.

Không nộp Phiếu lý lịch tư pháp số 2 và không dùng ảnh căn cước để thay thế. Nếu nội dung trên phiếu có sai sót, bạn đề nghị cơ quan cấp phiếu đính chính rồi nộp lại.`,
    },
    {
      heading: 'Ảnh phương tiện',
      body: `Chụp đủ bốn ảnh của chính chiếc xe bạn sử dụng: phía trước, phía sau, bên trái và bên phải. Mỗi ảnh thấy toàn bộ xe; ảnh trước hoặc sau phải đọc được biển số. Xe sạch, đủ sáng và không bị người hay vật khác che khuất.

Biển số, nhãn hiệu, dòng xe, màu và năm sản xuất khai trong hồ sơ phải đúng với giấy đăng ký. Khi đổi màu xe hoặc thay xe, hãy nộp bộ ảnh mới trước khi nhận chuyến bằng xe đó.`,
    },
    {
      heading: 'Đăng ký xe',
      body: `Chụp các trang của giấy đăng ký xe có tên chủ xe, biển số, số khung, số máy, nhãn hiệu, loại xe và thời hạn nếu có. Chữ và số phải đọc được để đối chiếu với ảnh xe.

Nếu ngân hàng đang giữ bản gốc, hãy nộp giấy biên nhận thế chấp còn hiệu lực do ngân hàng cấp. Nếu đang chờ cấp giấy đăng ký, hãy nộp giấy tờ tạm thời cho phép xe lưu hành và thay bằng bản chính thức khi nhận được.`,
    },
    {
      heading: 'Giấy chứng nhận kiểm định ô tô',
      body: `Ô tô phải có giấy chứng nhận kiểm định an toàn kỹ thuật và bảo vệ môi trường còn hiệu lực. Ảnh cần thấy biển số, thông tin xe, kết quả, ngày hết hạn và xác nhận của đơn vị đăng kiểm; chụp thêm trang nếu thông tin nằm ở nhiều phần.

Nộp giấy mới trước khi giấy cũ hết hạn. Không nhận chuyến bằng xe quá hạn kiểm định, đã thay đổi kết cấu trái quy định hoặc có hư hỏng ảnh hưởng đến an toàn.`,
    },
    {
      heading: 'Bảo hiểm trách nhiệm dân sự bắt buộc',
      body: `Ô tô và xe máy đều cần bảo hiểm bắt buộc trách nhiệm dân sự của chủ xe cơ giới còn hiệu lực. Hãy nộp giấy chứng nhận bản giấy hoặc bản điện tử, thấy rõ tên chủ xe, biển số hoặc số khung, thời hạn và doanh nghiệp bảo hiểm.

Giấy chứng nhận phải đúng loại xe và mục đích sử dụng khi biểu phí bảo hiểm phân biệt xe kinh doanh vận tải. Bảo hiểm tự nguyện không thay cho giấy này.`,
    },
    {
      heading: 'Quyền sử dụng xe không chính chủ',
      body: `Nếu giấy đăng ký không đứng tên bạn, hãy nộp giấy tờ chứng minh chủ xe cho phép bạn sử dụng, chẳng hạn giấy ủy quyền, hợp đồng thuê hoặc hợp đồng mượn xe. Chụp đủ các trang có thông tin hai bên, biển số, thời hạn, phạm vi sử dụng và chữ ký.

Văn bản phải được công chứng hoặc chứng thực khi pháp luật yêu cầu. Nếu chủ xe rút lại sự cho phép hoặc thời hạn đã hết, bạn ngừng dùng xe đó để nhận chuyến.`,
    },
    {
      heading: 'Xác nhận quan hệ với đơn vị vận tải',
      body: `Tài xế ô tô chạy theo hợp đồng cần giấy tờ cho thấy mình là thành viên, người lao động hoặc đối tác của doanh nghiệp vận tải hay hợp tác xã. Giấy phải nêu tên bạn, tên đơn vị, thời gian có hiệu lực và có xác nhận của người có thẩm quyền.

Tên đơn vị phải thống nhất với các giấy tờ vận tải khác trong hồ sơ. Hãy cập nhật khi bạn chuyển đơn vị hoặc chấm dứt quan hệ.`,
    },
    {
      heading: 'Đăng ký của đơn vị vận tải',
      body: `Hồ sơ của doanh nghiệp vận tải hoặc hợp tác xã gồm giấy chứng nhận đăng ký và giấy phép kinh doanh vận tải bằng xe ô tô. Ảnh cần thấy tên, mã số, địa chỉ, người đại diện, loại hình vận tải, cơ quan cấp và thời hạn nếu có.

Bạn có thể xin bản sao từ đơn vị. Nếu giấy phép của đơn vị bị thu hồi hoặc không còn hiệu lực, xe thuộc đơn vị đó không được tiếp tục nhận chuyến hợp đồng.`,
    },
    {
      heading: 'Hợp đồng gắn xe với đơn vị vận tải',
      body: `Hợp đồng hoặc văn bản tương đương phải thể hiện xe của bạn do đơn vị vận tải quản lý để kinh doanh. Chụp các trang có tên hai bên, biển số, thời hạn, quyền điều hành phương tiện và phần chữ ký, đóng dấu.

Bạn có thể che những điều khoản về lợi nhuận riêng không liên quan đến việc xét duyệt. Các giấy tờ với đơn vị vận tải được nộp chung trong một bộ ảnh theo hướng dẫn trên màn hình.`,
    },
    {
      heading: 'Phù hiệu xe hợp đồng',
      body: `Ô tô kinh doanh vận tải hành khách theo hợp đồng phải có phù hiệu còn hiệu lực do cơ quan có thẩm quyền cấp. Ảnh thấy rõ chữ “XE HỢP ĐỒNG”, biển số, số phù hiệu, tên đơn vị và thời hạn.

Phù hiệu được gắn đúng vị trí trên xe trong lúc hoạt động. Không tẩy sửa, cho mượn hoặc dùng phù hiệu của xe khác. Khi bị mất hoặc hỏng, hãy đề nghị đơn vị vận tải làm thủ tục cấp lại.`,
    },
    {
      heading: 'Nhãn nhận diện xe hợp đồng',
      body: `Ngoài phù hiệu, xe hợp đồng phải niêm yết cụm từ “XE HỢP ĐỒNG” bằng vật liệu phản quang trên kính trước và kính sau theo kích thước, vị trí do pháp luật quy định. Nhãn phải dễ đọc và không che tầm nhìn của người lái.

Khi ứng dụng yêu cầu ảnh, hãy chụp từng nhãn cùng phần kính xung quanh để thấy vị trí thực tế. Hãy thay nhãn khi bị bong, mờ hoặc rách.`,
    },
    {
      heading: 'Tài khoản nhận tiền và mã QR',
      body: `Khai tên ngân hàng, số tài khoản và tên chủ tài khoản viết hoa không dấu. Tài khoản phải đứng tên bạn; không dùng số in trên thẻ. Ảnh mã QR phải rõ tên ngân hàng, chủ tài khoản và số tài khoản trùng với phần đã khai.

Khách trả bằng chuyển khoản sẽ thấy thông tin này, vì vậy hãy kiểm tra kỹ. Thông tin mới chỉ được sử dụng sau khi được duyệt; cho đến lúc đó, tài khoản đã duyệt trước đây vẫn được dùng.`,
    },
  ],
};
