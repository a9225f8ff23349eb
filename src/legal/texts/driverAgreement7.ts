import type { LegalText } from './legalText';

export const driverAgreement7: LegalText = {
  title: 'Thỏa thuận đối tác tài xế',
  sections: [],
};
