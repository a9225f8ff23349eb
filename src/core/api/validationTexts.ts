/** One refused field, as the server's validator describes it. */
export interface ValidationIssue {
  path?: (string | number)[];
  code?: string;
  message?: string;
  minimum?: number;
  validation?: string;
}

/**
 * Keys are the field names in an issue's `path`. A field that is missing here is shown under the
 * nearest listed field around it, or else as "Thông tin".
 */
const FIELD_LABELS = new Map([
  ['phone', 'Số điện thoại'],
  ['email', 'Email'],
  ['applicantName', 'Họ tên'],
  ['fullName', 'Họ tên'],
  ['idNumber', 'Số CCCD'],
  ['dateOfBirth', 'Ngày sinh'],
  ['gender', 'Giới tính'],
  ['address', 'Địa chỉ thường trú'],
  ['temporaryAddress', 'Địa chỉ tạm trú'],
  ['driverLicenseNumber', 'Số GPLX'],
  ['personalTaxCode', 'Mã số thuế'],
  ['operatingProvince', 'Tỉnh/thành hoạt động'],
  ['cooperativeMemberCode', 'Mã xã viên'],
  ['cooperativeTaxCode', 'Mã số thuế HTX'],
  ['transportContractCode', 'Số hợp đồng'],
  ['transportContractDate', 'Ngày hợp đồng'],
  ['vehicleType', 'Loại xe'],
  ['licensePlate', 'Biển số'],
  ['bankName', 'Tên ngân hàng'],
  ['bankAccount', 'Số tài khoản'],
  ['emergencyName', 'Họ tên người thân'],
  ['emergencyPhone', 'SĐT người thân'],
  ['cccdFrontUrl', 'Ảnh CCCD mặt trước'],
  ['cccdBackUrl', 'Ảnh CCCD mặt sau'],
  ['licenseFrontUrl', 'Ảnh bằng lái mặt trước'],
  ['licenseBackUrl', 'Ảnh bằng lái mặt sau'],
  ['privacyPolicyVersion', 'Phiên bản chính sách'],
  ['otp', 'Mã OTP'],
  ['password', 'Mật khẩu'],
  ['category', 'Chủ đề hỗ trợ'],
  ['subject', 'Tiêu đề'],
  ['description', 'Mô tả'],
  ['rideId', 'Mã chuyến'],
]);

const SHOWN_ISSUES = 3;

/** The first refused fields in the user's words, one sentence each. */
export function rewriteValidationIssues(issues: ValidationIssue[]): string {
  // Five issues give three sentences, joined by ". " and closed by a full stop. An empty list
  // gives just the full stop.
  return `${issues.slice(0, SHOWN_ISSUES).map(sentence).join('. ')}.`;
}

function sentence(issue: ValidationIssue): string {
  // A null entry in the list is treated as an issue without details and ends as "Thông tin không
  // hợp lệ".
  const { path, code, message, minimum, validation } = issue ?? {};
  // The path `['vehicle', 0, 'licensePlate']` becomes `['licensePlate', '0', 'vehicle']`, so the
  // label is "Biển số". Indexes turn into strings to match the map's key type.
  const keys = Array.isArray(path) ? path.map(String).reverse() : []; // innermost field first
  const key = keys.find((name) => FIELD_LABELS.has(name)) ?? '';
  const label = FIELD_LABELS.get(key) ?? 'Thông tin';

  // Comes before the length checks, so an email that is too short also gets the hint about its
  // format.
  if (key === 'email' || validation === 'email') return `${label} chưa đúng định dạng (vd: nguyenvana@gmail.com)`;
  if (code === 'too_small') return `${label} ${tooShort(key, minimum)}`;
  if (code === 'too_big') return `${label} quá dài`;
  // The server's own message is shown only if it is a non-empty text under 80 characters that does
  // not start with "Required".
  const isReadable = typeof message === 'string' && message && !message.startsWith('Required') && message.length < 80;
  return isReadable ? `${label}: ${message}` : `${label} không hợp lệ`;
}

function tooShort(key: string, minimum: number | undefined): string {
  if (key === 'phone' || key === 'emergencyPhone') return 'quá ngắn';
  if (key === 'subject') return 'cần ít nhất 4 ký tự';
  if (key === 'description') return 'cần ít nhất 10 ký tự';
  // A minimum of 8 gives "cần ít nhất 8 ký tự". A minimum of 1, or none, means that the field was
  // left empty.
  return typeof minimum === 'number' && minimum > 1 ? `cần ít nhất ${minimum} ký tự` : 'không được để trống';
}
