import type { LegalText } from './legalText';

export const riderTerms8: LegalText = {
  title: 'Điều khoản sử dụng dịch vụ — Khách hàng',
  sections: [],
};
