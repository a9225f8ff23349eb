import { DRIVER_COOPERATIVE_PAPER_KEYS } from '@/core/text/driverRegistrationRules';
import { type DriverDossierGroupId, driverDossierDocumentKey } from './dossierGroups';
import type { DossierField, DriverVehicleCategory } from './dossierRecords';

/** What a driver reads above the photos of a topic. */
export interface DossierGuidanceContent {
  title: string;
  text: string;
  samplesLabel: string;
}

const READABLE = 'Chụp rõ chữ, đủ bốn góc; tránh lóa, mờ hoặc cắt mất thông tin.';
const WITH_WINDSCREEN = 'Chụp đủ tem và phần kính xe để thấy vị trí thực tế, tránh lóa.';

const GUIDES: Record<DriverDossierGroupId, string[]> = {
  personal: ['Thông tin đã khai sau OTP được giữ lại. Chỉ bổ sung hoặc sửa mục được phép cập nhật.'],
  portrait: [
    'Chụp chính diện, thấy rõ khuôn mặt và vai, trang phục gọn gàng.',
    'Không đeo kính tối màu, đội mũ hoặc che mặt.',
  ],
  identity: [
    READABLE,
    'Chụp mặt trước và mặt sau của căn cước còn hiệu lực.',
    'Giữ thông tin đã khai; địa chỉ thường trú ghi theo giấy tờ. Địa chỉ hiện tại chỉ bổ sung khi cần.',
  ],
  criminal: [
    READABLE,
    'Lý lịch tư pháp là mục không bắt buộc. Nếu bổ sung, chụp đủ trang có thông tin và kết quả.',
    'Không dùng ảnh căn cước thay lý lịch tư pháp.',
  ],
  license: [READABLE, 'Chụp đủ hai mặt bằng lái còn hiệu lực, phù hợp loại xe đăng ký.'],
  vehicle: [
    'Chụp đủ các góc xe theo ô hướng dẫn, thấy rõ biển số và toàn bộ xe.',
    'Điền biển số, hãng, dòng xe, màu và năm sản xuất đúng giấy đăng ký.',
  ],
  ownership: [
    READABLE,
    'Chụp các trang đăng ký xe có đủ thông tin chủ xe và phương tiện.',
    'Xe không chính chủ cần đủ các trang giấy ủy quyền để đối chiếu. Giấy đăng ký xe chỉ nộp ở mục Giấy tờ xe.',
  ],
  insurance: [
    READABLE,
    'Chụp các trang cần thiết của bảo hiểm TNDS còn hiệu lực, đúng xe đăng ký.',
    'Ảnh cần rõ biển số và thời hạn bảo hiểm.',
  ],
  inspection: [READABLE, 'Chụp đủ phần thông tin xe, kết quả kiểm định và thời hạn đăng kiểm.'],
  cooperative: [
    READABLE,
    'Tải giấy quan hệ xã viên, hồ sơ HTX và hợp đồng gắn xe trong cùng một bộ ảnh.',
    'Phù hiệu xe hợp đồng có mục ảnh riêng.',
  ],
  badge: [READABLE, 'Chụp rõ phù hiệu HTX/xe hợp đồng trên xe, thấy đủ nội dung và thời hạn.'],
  stickerFront: ['Chụp tem XE HỢP ĐỒNG ở phía trước xe.', WITH_WINDSCREEN],
  stickerRear: ['Chụp tem XE HỢP ĐỒNG ở phía sau xe.', WITH_WINDSCREEN],
  health: [READABLE, 'Giấy khám sức khỏe là mục không bắt buộc. Chụp đủ thông tin người khám, kết luận và xác nhận.'],
  tax: ['Mã số thuế dùng chung số CCCD.'],
  bank: [
    'Dùng tài khoản của bạn để nhận tiền. Thông tin mới được sử dụng sau khi được duyệt.',
    'Tải ảnh QR có tên ngân hàng, chủ tài khoản và số tài khoản rõ nét.',
    'Nhập tên chủ tài khoản viết hoa không dấu; dùng số tài khoản, không dùng số in trên thẻ.',
  ],
  additional: ['Chỉ bổ sung thông tin hoặc giấy tờ phù hợp với mục đang hiển thị.'],
};

export const driverDossierGuidanceContent = (group: DriverDossierGroupId): DossierGuidanceContent => ({
  title: 'Hướng dẫn:',
  text: GUIDES[group].join(' '),
  samplesLabel: 'Ảnh mẫu',
});

/** The documents whose samples help with these fields. The cooperative's bundle is made of three papers. */
export function driverDossierSampleKeys(fields: readonly DossierField[]): string[] {
  const keys = fields.flatMap((field) => {
    const documentKey = driverDossierDocumentKey(field);
    if (documentKey === 'cooperativeBundle') return DRIVER_COOPERATIVE_PAPER_KEYS;
    return documentKey ?? [];
  });
  return [...new Set(keys)];
}

const DOCUMENTS_OF_ALL_DRIVERS = [
  'portraitWaist',
  'cccdFront',
  'cccdBack',
  'licenseFront',
  'licenseBack',
  'criminalRecord',
  'bankAccountQr',
  'vehicleRegistrationCert',
];

/** The kinds of vehicle whose drivers see the samples of a document. */
export function driverDossierSampleCategories(documentKey: string): DriverVehicleCategory[] {
  if (documentKey === 'bikeCompulsoryCivilLiabilityInsurance') return ['bike'];
  return DOCUMENTS_OF_ALL_DRIVERS.includes(documentKey) ? ['car', 'bike'] : ['car'];
}
