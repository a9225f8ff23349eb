import type { LegalText } from '../legalDocuments';

export const riderTerms8: LegalText = {
  title: 'Điều khoản sử dụng dịch vụ — Khách hàng',
  sections: [],
};
