/*
 * Looks up the current text of four legal documents and exports their parts as constants. The
 * lookups run when this module is first imported, so a missing current text throws at that moment
 * and not when a screen opens.
 */
import { currentLegalDocument } from './legalDocuments';

export { DRIVER_PRIVACY_POLICY_TITLE } from './texts/driverPrivacyTitle';

/**
 * Takes the sections only; the title constant for this document is re-exported above from a module
 * of its own.
 */
export const { sections: DRIVER_PRIVACY_POLICY_SECTIONS } = currentLegalDocument('DRIVER_PRIVACY');

/**
 * The constants speak of a registration consent, but what they hold is the rider's privacy
 * document.
 */
export const { title: RIDER_REGISTRATION_CONSENT_TITLE, sections: RIDER_REGISTRATION_CONSENT_SECTIONS } =
  currentLegalDocument('RIDER_PRIVACY');

export const { title: RIDER_TERMS_TITLE, sections: RIDER_TERMS_SECTIONS } = currentLegalDocument('RIDER_TERMS');

export const { title: DRIVER_PARTNER_AGREEMENT_TITLE, sections: DRIVER_PARTNER_AGREEMENT_SECTIONS } =
  currentLegalDocument('DRIVER_PARTNER_AGREEMENT');
