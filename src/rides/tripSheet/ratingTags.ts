// The server identifies the reasons by exactly these texts.

export const RIDER_LIKE_TAGS = [
  'Xe sạch sẽ',
  'Tài xế thân thiện',
  'Cảm thấy thoải mái khi kết chuyến',
  'Tài xế tuân thủ an toàn giao thông',
];

export const RIDER_DISLIKE_TAGS = [
  'Cảm thấy không khoẻ sau khi kết chuyến',
  'Tài xế vi phạm an toàn giao thông',
  'Tài xế ứng xử không chuẩn mực',
  'Xe không giữ vệ sinh',
];
