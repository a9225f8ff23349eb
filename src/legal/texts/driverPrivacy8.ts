import type { LegalText } from './legalText';

export const driverPrivacy8: LegalText = {
  title: 'Chính sách quyền riêng tư — Tài xế',
  sections: [],
};
