import { type SupportIssue, supportGroups } from './supportGroups';

const TRIP: SupportIssue[] = [
  {
    key: 'driver_cannot_find_rider',
    label: 'Không tìm thấy khách tại điểm đón',
    hint: 'Cho biết thời gian chờ và cách bạn đã liên hệ khách.',
  },
  {
    key: 'driver_wrong_route',
    label: 'Điểm đón, điểm đến hoặc lộ trình không đúng',
    hint: 'Cho biết điểm hoặc đoạn đường chưa đúng với chuyến thực tế.',
  },
  {
    key: 'driver_cannot_transition',
    label: 'Không thể bắt đầu hoặc kết thúc chuyến',
    hint: 'Cho biết trạng thái chuyến và thông báo bạn nhìn thấy.',
  },
  {
    key: 'driver_wrong_distance_time',
    label: 'Quãng đường hoặc thời gian chuyến không đúng',
    hint: 'Cho biết quãng đường, thời gian thực tế và số liệu cần kiểm tra.',
  },
  {
    key: 'driver_found_item',
    label: 'Khách để quên đồ trên xe',
    hint: 'Mô tả món đồ và cách thuận tiện để hỗ trợ hoàn trả.',
  },
  {
    key: 'driver_other_trip',
    label: 'Vấn đề khác về chuyến đi',
    hint: 'Mô tả diễn biến và kết quả bạn cần zuvo hỗ trợ.',
  },
];

const PAYMENT: SupportIssue[] = [
  {
    key: 'driver_wrong_earnings',
    label: 'Thu nhập chuyến không đúng',
    hint: 'Cho biết thu nhập hiển thị và số tiền bạn cho rằng cần điều chỉnh.',
  },
  {
    key: 'driver_rider_underpaid',
    label: 'Khách chưa thanh toán hoặc trả thiếu',
    hint: 'Cho biết phương thức, số tiền đã nhận và số tiền còn thiếu.',
  },
  {
    key: 'driver_wrong_deduction',
    label: 'Phí app, thuế hoặc khấu trừ không đúng',
    hint: 'Cho biết dòng khấu trừ và số tiền cần kiểm tra.',
  },
  {
    key: 'driver_surcharge_missing',
    label: 'Phụ phí chưa được ghi nhận',
    hint: 'Cho biết loại phụ phí, số tiền và chứng từ nếu có.',
  },
  {
    key: 'driver_transfer_unrecorded',
    label: 'Chuyển khoản chưa được ghi nhận',
    hint: 'Cho biết số tiền, thời điểm và trạng thái chuyển khoản.',
  },
  {
    key: 'driver_other_payment',
    label: 'Vấn đề khác về thu nhập',
    hint: 'Mô tả số tiền và kết quả bạn cần zuvo hỗ trợ.',
  },
];

const CANCELLATION: SupportIssue[] = [
  {
    key: 'driver_wrong_cancel_penalty',
    label: 'Tôi bị trừ phí huỷ không đúng',
    hint: 'Cho biết lý do huỷ và khoản tiền bị trừ cần kiểm tra.',
  },
  {
    key: 'driver_missing_compensation',
    label: 'Chưa nhận khoản bù huỷ chuyến',
    hint: 'Cho biết trạng thái chuyến và khoản bù bạn chưa nhận được.',
  },
  {
    key: 'driver_rider_no_show',
    label: 'Khách không đến điểm đón',
    hint: 'Cho biết thời gian chờ và cách bạn đã liên hệ khách.',
  },
  {
    key: 'driver_trip_cancelled_wrongly',
    label: 'Chuyến bị huỷ nhầm',
    hint: 'Cho biết thời điểm và trạng thái chuyến trước khi bị huỷ.',
  },
  {
    key: 'driver_cannot_cancel',
    label: 'Tôi không thể huỷ chuyến',
    hint: 'Cho biết trạng thái chuyến và thông báo bạn nhìn thấy.',
  },
  {
    key: 'driver_other_cancellation',
    label: 'Vấn đề khác về huỷ chuyến',
    hint: 'Mô tả diễn biến và kết quả bạn cần zuvo hỗ trợ.',
  },
];

const SAFETY: SupportIssue[] = [
  {
    key: 'driver_felt_unsafe',
    label: 'Tôi cảm thấy không an toàn',
    hint: 'Mô tả sự việc và cho biết bạn hiện đã ở nơi an toàn chưa.',
  },
  {
    key: 'driver_inappropriate_behavior',
    label: 'Khách có hành vi không phù hợp',
    hint: 'Mô tả cụ thể hành vi và thông tin liên quan.',
  },
  {
    key: 'driver_accident',
    label: 'Tai nạn hoặc sự cố trên chuyến',
    hint: 'Cho biết tình trạng hiện tại, địa điểm và thiệt hại nếu có.',
  },
  {
    key: 'driver_serious_dispute',
    label: 'Tranh chấp nghiêm trọng',
    hint: 'Mô tả sự việc, các bên liên quan và bằng chứng nếu có.',
  },
  {
    key: 'driver_other_safety',
    label: 'Vấn đề an toàn khác',
    hint: 'Mô tả sự việc và mức độ khẩn cấp hiện tại.',
  },
];

/** The issues that drivers can choose for a ticket about a ride. */
export const DRIVER_SUPPORT_ISSUES = supportGroups({ TRIP, PAYMENT, CANCELLATION, SAFETY });
