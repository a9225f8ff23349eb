/*
 * Holds the texts of the permission dialog for riders and drivers, built from three shared items
 * whose descriptions differ by role.
 */
import type { IconName } from '@/ui/controls/AppIcon';

interface PermissionIntro {
  description: string;
  items: PermissionIntroItem[];
}

export interface PermissionIntroItem {
  /**
   * The dialog uses it as the list key, so it must be unique within one introduction. It also
   * places the settings hint below "location".
   */
  key: 'location' | 'notifications' | 'camera';
  icon: IconName;
  title: string;
  description: string;
}

/**
 * Works in two calls: the first fixes what both roles share, the second adds the role's own
 * reason.
 */
const item = (key: PermissionIntroItem['key'], icon: IconName, title: string) => (description: string) => ({
  key,
  icon,
  title,
  description,
});
const location = item('location', 'location-outline', 'Vị trí');
const notifications = item('notifications', 'notifications-outline', 'Thông báo');
const camera = item('camera', 'camera-outline', 'Máy ảnh');

export const riderPermissionIntro: PermissionIntro = {
  description: 'Cho phép ZUVO Khách hàng hỗ trợ bạn đặt xe và theo dõi chuyến đi.',
  items: [
    location('Xác định điểm đón và giúp tài xế tìm bạn. Bạn vẫn có thể nhập địa chỉ hoặc chọn trên bản đồ.'),
    notifications('Nhận thông báo tài xế đến đón, tin nhắn và cập nhật chuyến đi.'),
    camera('Chụp ảnh đại diện, giấy tờ hồ sơ hoặc ảnh gửi trong hội thoại.'),
  ],
};

/**
 * Continuing from this text is stored as the driver's agreement to background location, so the
 * description has to name that use.
 */
export const driverPermissionIntro: PermissionIntro = {
  description:
    'Zuvo Tài xế thu thập vị trí ở chế độ nền và gửi về Zuvo khi bạn dùng bản đồ khác hoặc tắt màn hình. Vị trí giúp ghi quãng đường, tính lại cước khi đổi điểm đến và nhắc bạn khi gần điểm đón hoặc trả khách.',
  items: [
    location('Tìm chuyến gần bạn và hỗ trợ dẫn đường.'),
    notifications('Nhận chuyến mới, tin nhắn và cập nhật chuyến đi.'),
    camera('Xác minh khuôn mặt, chụp giấy tờ và gửi ảnh trong hội thoại.'),
  ],
};
