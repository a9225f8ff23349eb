/*
 * Gives the display label for each kind of contact.
 */
import type { ContactKind } from './contactVerificationService';

export const CONTACT_LABEL: Record<ContactKind, string> = { phone: 'Số điện thoại', email: 'Gmail' };
