/** The rider's values that an operator has to approve. An approved value stays in use until a newer one is approved. */
export interface ProfileReviewView {
  userId: string;
  /** Sent back to the server with each submission. */
  version: number | string;
  /** Grows with every change of anything in the view. */
  revision: number;
  name: string | null;
  phone: string | null;
  email: string | null;
  /** All documents together wait for the operator. */
  documentsPending: boolean;
  /** If it names a group, this value alone says whether that group waits. */
  documentGroupsPending?: Partial<Record<RiderDocumentGroup, boolean | null>> | null;
  fields: ProfileReviewField[];
}

export interface ProfileReviewField {
  key: string;
  label: string;
  group: RiderReviewGroup;
  /** For a picture: the path that its upload returned. */
  value: RiderReviewValue;
  /** In use until something newer is approved. */
  approvedValue: RiderReviewValue;
  required: boolean;
  /** Whether the rider may propose a value now. */
  editable: boolean;
  image: boolean;
  /** Paths of the pictures on the server. They can be read only with the session's token. */
  imageUrl: string | null;
  approvedImageUrl: string | null;
  status: RiderReviewStatus;
  /** Why the operator refused the value. */
  reason: string;
  /** Identifies the state of the field that was read. Sent back to the server with a change of the field. */
  fingerprint: string;
  /** The submission that last changed the field. */
  requestId: string | null;
}

export const fieldIn = (view: ProfileReviewView, key: string) => view.fields.find((field) => field.key === key);

interface ReviewedEmergencyContact {
  emergencyName: string | null;
  emergencyPhone: string | null;
}

export type RiderReviewValue = string | ReviewedEmergencyContact | null;

/** One proposed value; null removes what there is. */
export interface RiderReviewChange {
  key: string;
  value: RiderReviewValue;
}

/** UNREVIEWED: on record, but no operator has seen it. It may be sent as it is. */
export type RiderReviewStatus = 'MISSING' | 'UNREVIEWED' | 'SUBMITTED' | 'VERIFIED' | 'REJECTED';

export type RiderDocumentGroup = 'identity' | 'tax' | 'bank';
type RiderReviewGroup = 'personal' | RiderDocumentGroup;

/** Pages of the rider's documents. The tax code stands on that of the identity card. */
export const RIDER_DOCUMENT_SECTIONS = ['identity', 'bank'] as const;
export type RiderDocumentSection = (typeof RIDER_DOCUMENT_SECTIONS)[number];

export const RIDER_REVIEW_FIELDS = [
  { key: 'avatar', label: 'Ảnh đại diện', group: 'personal', image: true, required: false },
  { key: 'emergencyContact', label: 'Người liên hệ khẩn cấp', group: 'personal', image: false, required: false },
  { key: 'cccdNumber', label: 'Số CCCD', group: 'identity', image: false, required: true },
  { key: 'cccdFrontUrl', label: 'CCCD mặt trước', group: 'identity', image: true, required: true },
  { key: 'cccdBackUrl', label: 'CCCD mặt sau', group: 'identity', image: true, required: true },
  { key: 'personalTaxCode', label: 'Mã số thuế', group: 'tax', image: false, required: false },
  { key: 'bankName', label: 'Ngân hàng', group: 'bank', image: false, required: true },
  { key: 'bankAccount', label: 'Số tài khoản', group: 'bank', image: false, required: true },
  { key: 'bankAccountHolder', label: 'Chủ tài khoản', group: 'bank', image: false, required: true },
  { key: 'bankQr', label: 'QR nhận tiền', group: 'bank', image: true, required: true },
] as const satisfies (Pick<ProfileReviewField, 'label' | 'group' | 'image' | 'required'> & { key: string })[];

export const RIDER_REVIEW_GROUP_LABEL: Record<RiderReviewGroup, string> = {
  personal: 'Thông tin cá nhân',
  identity: 'Căn cước công dân',
  tax: 'Mã số thuế',
  bank: 'Thông tin ngân hàng',
};

export const riderDocumentTitle = (group: RiderReviewGroup): string => RIDER_REVIEW_GROUP_LABEL[group];

export const RIDER_IDENTITY_KEYS = ['cccdNumber', 'cccdFrontUrl', 'cccdBackUrl'] as const;
export const RIDER_BANK_KEYS = ['bankName', 'bankAccount', 'bankAccountHolder', 'bankQr'] as const;

export const riderDocumentKeys = (section: RiderDocumentSection): readonly string[] =>
  section === 'identity' ? [...RIDER_IDENTITY_KEYS, 'personalTaxCode'] : RIDER_BANK_KEYS;

/** The server's event after any change of the review. */
export const RIDER_REVIEW_EVENT = 'rider:profileReviewUpdated';
