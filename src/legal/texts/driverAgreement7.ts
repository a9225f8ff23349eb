import type { LegalText } from '../legalDocuments';

export const driverAgreement7: LegalText = {
  title: 'Thỏa thuận đối tác tài xế',
  sections: [],
};
