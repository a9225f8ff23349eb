import { type SupportIssue, supportGroups } from './supportGroups';

const TRIP: SupportIssue[] = [
  {
    key: 'rider_wrong_driver_vehicle',
    label: 'Tài xế hoặc phương tiện không đúng',
    hint: 'Cho biết thông tin nào không khớp và thời điểm bạn phát hiện.',
  },
  {
    key: 'rider_driver_not_arrived',
    label: 'Tài xế không đến điểm đón',
    hint: 'Cho biết thời gian chờ và cách bạn đã liên hệ tài xế.',
  },
  {
    key: 'rider_wrong_route',
    label: 'Điểm đón, điểm đến hoặc lộ trình không đúng',
    hint: 'Cho biết điểm hoặc đoạn đường chưa đúng với chuyến thực tế.',
  },
  {
    key: 'rider_wrong_trip_timing',
    label: 'Chuyến bắt đầu hoặc kết thúc sai',
    hint: 'Cho biết thời điểm chuyến thực tế bắt đầu hoặc kết thúc.',
  },
  {
    key: 'rider_lost_item',
    label: 'Tôi để quên đồ trên xe',
    hint: 'Mô tả món đồ, vị trí để quên và thời điểm bạn phát hiện.',
  },
  {
    key: 'rider_other_trip',
    label: 'Vấn đề khác về chuyến đi',
    hint: 'Mô tả diễn biến và kết quả bạn cần zuvo hỗ trợ.',
  },
];

const PAYMENT: SupportIssue[] = [
  {
    key: 'rider_wrong_fare',
    label: 'Giá chuyến hoặc quãng đường không đúng',
    hint: 'Ghi số tiền hiển thị, số tiền thực trả và điểm chưa đúng.',
  },
  {
    key: 'rider_wrong_destination_fee',
    label: 'Phí đổi điểm đến không đúng',
    hint: 'Cho biết lần đổi điểm đến và khoản phí cần kiểm tra.',
  },
  {
    key: 'rider_wrong_surcharge',
    label: 'Phụ phí chuyến đi không đúng',
    hint: 'Cho biết loại phụ phí và số tiền cần kiểm tra.',
  },
  {
    key: 'rider_payment_unrecorded',
    label: 'Thanh toán chưa được ghi nhận',
    hint: 'Cho biết phương thức, số tiền và thời điểm bạn đã thanh toán.',
  },
  {
    key: 'rider_voucher_reward',
    label: 'Voucher hoặc ví thưởng không đúng',
    hint: 'Cho biết mã ưu đãi hoặc số tiền ví thưởng cần kiểm tra.',
  },
  {
    key: 'rider_other_payment',
    label: 'Vấn đề khác về thanh toán',
    hint: 'Mô tả số tiền, phương thức và kết quả bạn cần hỗ trợ.',
  },
];

const CANCELLATION: SupportIssue[] = [
  {
    key: 'rider_wrong_cancel_fee',
    label: 'Tôi bị tính phí huỷ không đúng',
    hint: 'Cho biết ai huỷ chuyến và khoản phí bạn cần kiểm tra.',
  },
  {
    key: 'rider_driver_cancelled',
    label: 'Tài xế huỷ sau khi nhận chuyến',
    hint: 'Cho biết diễn biến trước khi tài xế huỷ chuyến.',
  },
  {
    key: 'rider_trip_cancelled_wrongly',
    label: 'Chuyến bị huỷ nhầm',
    hint: 'Cho biết thời điểm và trạng thái chuyến trước khi bị huỷ.',
  },
  {
    key: 'rider_cannot_cancel',
    label: 'Tôi không thể huỷ chuyến',
    hint: 'Cho biết trạng thái chuyến và thông báo bạn nhìn thấy.',
  },
  {
    key: 'rider_other_cancellation',
    label: 'Vấn đề khác về huỷ chuyến',
    hint: 'Mô tả diễn biến và kết quả bạn cần zuvo hỗ trợ.',
  },
];

const SAFETY: SupportIssue[] = [
  {
    key: 'rider_felt_unsafe',
    label: 'Tôi cảm thấy không an toàn',
    hint: 'Mô tả sự việc và cho biết bạn hiện đã ở nơi an toàn chưa.',
  },
  {
    key: 'rider_dangerous_driving',
    label: 'Tài xế lái xe nguy hiểm',
    hint: 'Mô tả hành vi, địa điểm và thời điểm xảy ra.',
  },
  {
    key: 'rider_inappropriate_behavior',
    label: 'Tài xế có hành vi không phù hợp',
    hint: 'Mô tả cụ thể hành vi và thông tin liên quan.',
  },
  {
    key: 'rider_accident',
    label: 'Tai nạn hoặc sự cố trên chuyến',
    hint: 'Cho biết tình trạng hiện tại, địa điểm và thiệt hại nếu có.',
  },
  {
    key: 'rider_serious_dispute',
    label: 'Tranh chấp nghiêm trọng',
    hint: 'Mô tả sự việc, các bên liên quan và bằng chứng nếu có.',
  },
  {
    key: 'rider_other_safety',
    label: 'Vấn đề an toàn khác',
    hint: 'Mô tả sự việc và mức độ khẩn cấp hiện tại.',
  },
];

/** The issues that riders can choose for a ticket about a ride. */
export const RIDER_SUPPORT_ISSUES = supportGroups({ TRIP, PAYMENT, CANCELLATION, SAFETY });
