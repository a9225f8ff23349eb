// The legal documents as the service knows them: which revisions exist, and what an account agreed to.
import { CURRENT_LEGAL_REVISIONS, type LegalDocumentKey } from '../src/core/config/legalRevisions.ts';
import type { Account } from './base/accounts.ts';

const DOCUMENTS: Record<LegalDocumentKey, { title: string; current: string }> = {
  RIDER_PRIVACY: {
    title: 'Chính sách quyền riêng tư — Khách hàng',
    current: CURRENT_LEGAL_REVISIONS.riderPrivacy,
  },
  RIDER_TERMS: { title: 'Điều khoản sử dụng dịch vụ — Khách hàng', current: CURRENT_LEGAL_REVISIONS.riderTerms },
  DRIVER_PRIVACY: {
    title: 'Chính sách quyền riêng tư — Tài xế',
    current: CURRENT_LEGAL_REVISIONS.driverPrivacy,
  },
  DRIVER_PARTNER_AGREEMENT: {
    title: 'Thỏa thuận đối tác tài xế',
    current: CURRENT_LEGAL_REVISIONS.driverAgreement,
  },
};

export function legalDocument(document: LegalDocumentKey, revision: string) {
  const { title, current } = DOCUMENTS[document];
  const body = `Đây là bản ${revision} trên máy chủ thử nghiệm. Nội dung đầy đủ do đơn vị vận hành công bố.`;
  return { title, current: revision === current, sections: [{ heading: 'Phạm vi áp dụng', body }] };
}

export const legalAcceptances = (account: Account) =>
  account.acceptances.map(({ document, revision, acceptedAt }) => ({
    ...legalDocument(document, revision),
    acceptedAt,
  }));
