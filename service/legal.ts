// The legal documents that accounts agreed to.
import { CURRENT_LEGAL_REVISIONS, type LegalDocumentKey } from '../src/core/config/legalRevisions.ts';
import type { Account } from './base/accounts.ts';

const TITLES: Record<LegalDocumentKey, string> = {
  RIDER_PRIVACY: 'Chính sách bảo vệ dữ liệu cá nhân dành cho khách hàng',
  RIDER_TERMS: 'Điều khoản sử dụng dành cho khách hàng',
  DRIVER_PRIVACY: 'Chính sách bảo vệ dữ liệu cá nhân dành cho tài xế',
  DRIVER_PARTNER_AGREEMENT: 'Thỏa thuận hợp tác dành cho tài xế',
};
const CURRENT: Record<LegalDocumentKey, string> = {
  RIDER_PRIVACY: CURRENT_LEGAL_REVISIONS.riderPrivacy,
  RIDER_TERMS: CURRENT_LEGAL_REVISIONS.riderTerms,
  DRIVER_PRIVACY: CURRENT_LEGAL_REVISIONS.driverPrivacy,
  DRIVER_PARTNER_AGREEMENT: CURRENT_LEGAL_REVISIONS.driverAgreement,
};

export const legalAcceptances = (account: Account) =>
  account.acceptances.map(({ document, revision, acceptedAt }) => ({
    title: TITLES[document],
    current: revision === CURRENT[document],
    acceptedAt,
    sections: [{ heading: `Bản sửa đổi ${revision}`, body: 'Nội dung đầy đủ có trên trang của ứng dụng.' }],
  }));
