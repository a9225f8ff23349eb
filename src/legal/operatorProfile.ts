import { appInfo } from '@/platform/appInfo';
import { BRAND_NAME } from '@/ui/headers/brand';

const DEFAULT_PROFILE = {
  brandName: BRAND_NAME as string,
  legalOperatorName: '',
  legalOperatorEnglishName: '',
  legalOperatorShortName: '',
  registrationStatus: 'Công ty đang trong quá trình thành lập',
  legalEntityType: 'Công ty trách nhiệm hữu hạn',
  businessRegistrationNumber: '',
  taxCode: '',
  legalRepresentativeName: '',
  legalRepresentativeTitle: 'Giám đốc dự kiến',
  technicalResponsiblePerson: '',
  contactAddress: '',
  contactEmail: 'support@zuvo.example', // in a reserved domain, which belongs to nobody
  contactPhone: '',
  supportPhone: '',
  supportHours: '',
  privacyContactRole: 'Tiếp nhận yêu cầu về dữ liệu cá nhân qua email liên hệ công khai',
  ecommerceRegistrationStatus: '',
  contractingAndFeeEntity: '',
  invoiceIssuer: '',
};

/** The company that operates the service. Release builds set it with `legalProfile`. */
export const PUBLIC_LEGAL_PROFILE: Readonly<typeof DEFAULT_PROFILE> = {
  ...DEFAULT_PROFILE,
  ...(appInfo.settings.legalProfile as Partial<typeof DEFAULT_PROFILE> | undefined),
};

/** The day on which the profile was last looked through. */
export const PUBLIC_LEGAL_REVIEW_DATE = { iso: '2026-11-02', display: '02/11/2026' } as const;

export const ACCOUNT_SUPPORT_EMAIL = PUBLIC_LEGAL_PROFILE.contactEmail;
export const ACCOUNT_SUPPORT_LABEL = `Hỗ trợ ${PUBLIC_LEGAL_PROFILE.brandName}`;
