/** By itself: the driver's app names the document, and would otherwise load every legal text for it. */
export const DRIVER_PRIVACY_POLICY_TITLE = 'Chính sách quyền riêng tư — Tài xế';
