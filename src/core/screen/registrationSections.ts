/** The sections in which a driver completes the registration, in their order. */
export const DRIVER_REGISTRATION_SECTIONS = [
  { id: 'personal', title: 'Thông tin đăng ký' },
  { id: 'portrait', title: 'Ảnh đại diện' },
  { id: 'identity', title: 'Căn cước công dân' },
  { id: 'criminal', title: 'Lý lịch tư pháp' },
  { id: 'license', title: 'Bằng lái xe' },
  { id: 'vehicle', title: 'Thông tin xe' },
  { id: 'ownership', title: 'Giấy tờ xe' },
  { id: 'insurance', title: 'Bảo hiểm xe' },
  { id: 'inspection', title: 'Đăng kiểm xe' },
  { id: 'cooperative', title: 'Giấy tờ HTX' },
  { id: 'badge', title: 'Phù hiệu xe hợp đồng' },
  { id: 'health', title: 'Giấy khám sức khỏe' },
  { id: 'bank', title: 'Thông tin ngân hàng' },
  { id: 'additional', title: 'Thông tin bổ sung' },
] as const;
