/** In a file of its own, because the driver app shows this title and would otherwise load all legal texts for it. */
export const DRIVER_PRIVACY_POLICY_TITLE = 'Chính sách quyền riêng tư — Tài xế';
