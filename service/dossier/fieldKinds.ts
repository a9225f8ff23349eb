// The fields of a driver's dossier, in their order.

export type VehicleCategory = 'car' | 'bike';
/**
 * Image fields hold a list of photo paths and start as an empty list, while the others start as
 * null. hasValue counts null, an empty string and an empty list as no value, but the number 0 as
 * one.
 */
export type Value = string | number | string[] | null;

/** Fields that apply together: an approved set stays in use until the whole newer one is approved. */
export type SetName = 'identity' | 'license' | 'vehicle' | 'ownership' | 'bank' | 'emergency';

/**
 * One kind object is shared by the dossiers of all drivers that have the field, because newField
 * stores it without copying. Changing it at run time would change the field for all of them; what
 * differs for one driver belongs in the Field, for example in shownAs.
 */
export interface FieldKind {
  key: string;
  label: string;
  /**
   * Where the app's view places the field. It is independent of the section, which fieldView does
   * not pass on: phone and fullName share the group "identity" but belong to the sections
   * "personal" and "identity".
   */
  group: string;
  input: 'text' | 'number' | 'date' | 'choice' | 'images' | 'phone';
  /** The section of the registration. */
  section: string;
  /** Only for drivers of this kind of vehicle. */
  vehicle?: VehicleCategory;
  /**
   * Left out means required: isIncomplete then asks for an approved value, unless shownAs.optional
   * says otherwise. The document for usage rights is required only while the approved ownership is
   * NON_OWNER.
   */
  optional?: true;
  /** Once verified, the driver can change it only if an operator allows it. */
  fixed?: true;
  options?: { value: string; label: string }[];
  maxLength?: number;
  minImages?: number;
  maxImages?: number;
  /**
   * Not every set shows in the view while its fields wait for each other: SET_FLAGS has no flag
   * for "bank" and "emergency".
   */
  set?: SetName;
  /** The name of the view's flag for an expired document. Only documents with such a flag have a date of expiry. */
  expiryFlag?: string;
}

type Details = Omit<FieldKind, 'key' | 'label' | 'group' | 'input' | 'section'>;

/**
 * The first call fixes what neighbouring fields share, the second describes one field. The details
 * are spread last, so they win over the shared set. Without a set the property is absent, not
 * undefined.
 */
const entry =
  (section: string, group: string, set?: SetName) =>
  (key: string, label: string, input: FieldKind['input'], details: Details = {}): FieldKind => ({
    key,
    label,
    group,
    input,
    section,
    ...(set && { set }),
    ...details,
  });

/**
 * The key gets the prefix "document:", which fieldView strips again for documentKey. The details
 * come after the limits of one photo, so they can replace either limit alone: cooperativeBundle
 * gives only maxImages 5 and so takes 1 to 5 photos.
 */
const photos =
  (section: string, group: string, set?: SetName) =>
  (documentKey: string, label: string, details: Details = {}): FieldKind => ({
    ...entry(section, group, set)(`document:${documentKey}`, label, 'images'),
    minImages: 1,
    maxImages: 1,
    ...details,
  });

const optional = true;
const fixed = true;
const pages = { minImages: 1, maxImages: 6 };
/**
 * Without "as const" the type of fixed would widen to boolean, which FieldKind does not accept, as
 * it allows only true. The vehicle categories below need it for the same reason: they would widen
 * to string.
 */
const fourSides = { minImages: 4, maxImages: 4, fixed } as const;
const car = { vehicle: 'car' } as const;
const bike = { vehicle: 'bike' } as const;

const personal = entry('personal', 'identity');
const emergency = entry('personal', 'identity', 'emergency');
const person = entry('identity', 'identity');
const identity = entry('identity', 'identityDocument', 'identity');
const identityPhoto = photos('identity', 'identityDocument', 'identity');
const licensePhoto = photos('license', 'license', 'license');
/**
 * isEditable treats this set specially: when one changed part is rejected, the verified parts that
 * wait with it open for editing again, although they are fixed.
 */
const vehicle = entry('vehicle', 'vehicle', 'vehicle');
const vehiclePhotos = photos('vehicle', 'vehicle', 'vehicle');
const ownershipPhotos = photos('ownership', 'vehicle', 'ownership');
/**
 * Has no set, so a new insurance document does not wait for the other vehicle fields, even though
 * it is shown in their group.
 */
const insurance = photos('insurance', 'vehicle');
const bank = entry('bank', 'payment', 'bank');

/**
 * The order here is the order of the fields in each dossier and in the app's view, as kindsFor and
 * listedFields only filter. Code elsewhere finds fields by key, and contactChanged relies on phone
 * and email being there for both categories. Car and bike variants of a document have separate
 * keys, such as carVehiclePhotos and bikeVehiclePhotos.
 */
const FIELD_KINDS: FieldKind[] = [
  personal('phone', 'Số điện thoại', 'phone'),
  person('fullName', 'Họ và tên', 'text', { fixed, maxLength: 255 }),
  personal('email', 'Email', 'text', { optional, maxLength: 255 }),
  person('dateOfBirth', 'Ngày sinh', 'date', { fixed }),
  person('gender', 'Giới tính', 'choice', {
    fixed,
    options: [
      { value: 'MALE', label: 'Nam' },
      { value: 'FEMALE', label: 'Nữ' },
      { value: 'OTHER', label: 'Khác' },
    ],
  }),
  person('address', 'Địa chỉ thường trú', 'text', { maxLength: 300 }),
  person('temporaryAddress', 'Địa chỉ hiện tại', 'text', { optional, maxLength: 300 }),
  emergency('emergencyName', 'Họ tên người liên hệ', 'text', { optional, maxLength: 255 }),
  emergency('emergencyPhone', 'SĐT người liên hệ', 'text', { optional, maxLength: 10 }),
  photos('portrait', 'identity')('portraitWaist', 'Ảnh chân dung'),

  identity('idNumber', 'Số CCCD', 'text', { fixed, maxLength: 12 }),
  identityPhoto('cccdFront', 'CCCD mặt trước', { fixed }),
  identityPhoto('cccdBack', 'CCCD mặt sau', { fixed }),
  licensePhoto('licenseFront', 'Bằng lái mặt trước', { expiryFlag: 'approvedLicenseExpired' }),
  licensePhoto('licenseBack', 'Bằng lái mặt sau'),

  vehicle('licensePlate', 'Biển số xe', 'text', { fixed, maxLength: 20 }),
  vehicle('vehicleBrand', 'Hãng xe', 'text', { fixed, maxLength: 100 }),
  vehicle('vehicleModel', 'Dòng xe', 'text', { fixed, maxLength: 100 }),
  vehicle('vehicleColor', 'Màu xe', 'text', { fixed, maxLength: 50 }),
  vehicle('manufactureYear', 'Năm sản xuất', 'number', { fixed, maxLength: 4 }),
  entry('vehicle', 'vehicle')('operatingProvince', 'Tỉnh/thành hoạt động', 'text', { maxLength: 255 }),
  vehicle('fuelType', 'Nhiên liệu', 'choice', {
    ...car,
    fixed,
    options: [
      { value: 'GASOLINE', label: 'Xăng' },
      { value: 'ELECTRIC', label: 'Điện' },
    ],
  }),
  vehicle('seatCount', 'Số khách', 'choice', {
    ...car,
    fixed,
    options: [
      { value: '4', label: '4 khách' },
      { value: '6', label: '6 khách' },
    ],
  }),
  vehicle('bikeVehicleClass', 'Loại xe', 'choice', {
    ...bike,
    fixed,
    options: [
      { value: 'MANUAL', label: 'Xe số' },
      { value: 'SCOOTER', label: 'Xe tay ga' },
      { value: 'ELECTRIC', label: 'Xe điện' },
    ],
  }),
  vehiclePhotos('carVehiclePhotos', 'Ảnh xe', { ...car, ...fourSides }),
  vehiclePhotos('bikeVehiclePhotos', 'Ảnh xe', { ...bike, ...fourSides }),

  entry('ownership', 'vehicle', 'ownership')('vehicleDocumentStatus', 'Chủ sở hữu xe', 'choice', {
    fixed,
    options: [
      { value: 'OWNER', label: 'Xe chính chủ' },
      { value: 'NON_OWNER', label: 'Xe không chính chủ' },
    ],
  }),
  ownershipPhotos('vehicleRegistrationCert', 'Giấy đăng ký xe', { ...pages, fixed }),
  ownershipPhotos('vehicleUsageRights', 'Giấy ủy quyền sử dụng xe', { ...pages, fixed }),
  insurance('compulsoryCivilLiabilityInsurance', 'Bảo hiểm bắt buộc ô tô', {
    ...car,
    ...pages,
    expiryFlag: 'approvedInsuranceExpired',
  }),
  insurance('bikeCompulsoryCivilLiabilityInsurance', 'Bảo hiểm bắt buộc xe máy', {
    ...bike,
    ...pages,
    expiryFlag: 'approvedInsuranceExpired',
  }),
  photos('inspection', 'vehicle')('vehicleInspectionCert', 'Giấy đăng kiểm', {
    ...car,
    ...pages,
    expiryFlag: 'approvedInspectionExpired',
  }),

  entry('cooperative', 'cooperative')('cooperativeTaxCode', 'Mã số thuế HTX', 'text', { ...car, maxLength: 13 }),
  photos('cooperative', 'cooperative')('cooperativeBundle', 'Giấy tờ HTX', { ...car, maxImages: 5 }),
  photos('badge', 'cooperative')('contractVehicleBadge', 'Phù hiệu xe hợp đồng', {
    ...car,
    optional,
    expiryFlag: 'approvedBadgeExpired',
  }),

  bank('bankName', 'Ngân hàng', 'text', { maxLength: 120 }),
  bank('bankAccount', 'Số tài khoản', 'text', { maxLength: 16 }),
  bank('bankAccountHolder', 'Chủ tài khoản', 'text', { maxLength: 255 }),
  photos('bank', 'payment', 'bank')('bankAccountQr', 'QR nhận tiền'),
  entry('identity', 'payment', 'identity')('personalTaxCode', 'Mã số thuế cá nhân', 'text', { fixed, maxLength: 13 }),

  photos('health', 'additional')('healthCert', 'Giấy khám sức khỏe', { ...pages, optional }),
  photos('criminal', 'additional')('criminalRecord', 'Lý lịch tư pháp', { optional, fixed }),
];

/**
 * A kind without a vehicle applies to both categories. For "bike" this drops seatCount and keeps
 * bikeVehicleClass and bankName. Dropped kinds never become fields of the dossier, so isIncomplete
 * cannot ask for them.
 */
export const kindsFor = (category: VehicleCategory) =>
  FIELD_KINDS.filter((kind) => !kind.vehicle || kind.vehicle === category);

/** Fields whose changes can only be taken back together while they are under review. */
const CANCELLED_TOGETHER = [
  ['bankName', 'bankAccount', 'bankAccountHolder', 'document:bankAccountQr'],
  ['emergencyName', 'emergencyPhone'],
  ['fuelType', 'seatCount', 'bikeVehicleClass'],
  [
    'vehicleDocumentStatus',
    'document:vehicleUsageRights',
    'document:bankMortgageReceipt',
    'document:temporaryVehiclePaper',
  ],
];
/**
 * The result includes the key itself. With bankName and bankAccount under review and the other
 * bank fields verified, cancelKeys narrows the four keys to those two. A key in no list gives an
 * empty result, so its field is locked while it waits, unless it comes from the registration or
 * shownAs.editable overrides that. Only the first list with the key counts, so a key should stand
 * in one list only.
 */
export const cancelledWith = (key: string) => CANCELLED_TOGETHER.find((keys) => keys.includes(key)) ?? [];
