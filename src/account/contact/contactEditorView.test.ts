/*
 * Checks what `contactEditorView` derives from the role, the kind, the field's state and a newly
 * taken photo: whether the user can send, which fault is reported, and which step is shown. The
 * builders below make the states, and the table runs through them for both kinds. Nothing is
 * rendered or sent.
 */
import { expect, test } from '@jest/globals';
import type { UserRole } from '@/core/config/appVariant';
import type { PendingContactChange } from './contactChangeRules';
import { contactEditorView } from './contactEditorView';
import type { ContactFieldState } from './contactFieldState';
import type { ContactKind } from './contactVerificationService';

const OLD = '0901234567';
const NEW = '0912345678';

/**
 * A loaded, idle editor with nothing typed. A case overrides only the parts it is about.
 */
const aState = (changes: Partial<ContactFieldState>): ContactFieldState => ({
  phase: 'editing',
  current: '',
  draft: '',
  target: '',
  pending: null,
  busy: false,
  lockUntil: 0,
  error: null,
  loaded: true,
  ...changes,
});
/**
 * The request carries a photo by default, so the cases can tell whether an earlier photo still
 * counts when no new one is given.
 */
const asked = (target: string, changes: Partial<PendingContactChange> = {}): PendingContactChange => ({
  requestId: 'r1',
  status: 'ACTIVE',
  target,
  expiresAt: 0,
  requestEndsAt: 0,
  retryAt: 0,
  subscriberInfoProofUrl: '/uploads/first.jpg',
  ...changes,
});
const refused = (target: string): Partial<ContactFieldState> => ({
  phase: 'rejected',
  pending: asked(target, { status: 'REJECTED' }),
});
/**
 * The request itself still says ACTIVE; only the phase tells that its time is over.
 */
const lapsed = (target: string): Partial<ContactFieldState> => ({ phase: 'expired', pending: asked(target) });
const inReview = (target: string): Partial<ContactFieldState> => ({
  phase: 'pending',
  pending: asked(target, { status: 'PENDING', isInReview: true }),
});

const MISSING_PROOF = 'Vui lòng bổ sung ảnh thông tin thuê bao.';
const WRONG_FORM = 'Gmail chưa đúng định dạng (vd tenban@gmail.com).';

// The last three columns are the new photo, `canSend` and `fault`. The last two are independent: a
// new number without a photo can be sent and yet has a fault, while a number with a digit too few
// cannot be sent and has none. The earlier photo serves again for the same number after its code
// has lapsed, but not after a refusal and not for another number.
test.each<[string, UserRole, ContactKind, Partial<ContactFieldState>, string | undefined, boolean, string | null]>([
  ['the number of the account', 'rider', 'phone', { current: OLD, draft: '901234567' }, '/new.jpg', false, null],
  ['a number without its proof', 'rider', 'phone', { current: OLD, draft: NEW }, undefined, true, MISSING_PROOF],
  ['a new number', 'driver', 'phone', { current: OLD, draft: '912345678' }, '/new.jpg', true, null],
  ['a digit too few', 'rider', 'phone', { current: OLD, draft: '91234567' }, '/new.jpg', false, null],
  ['a digit too many', 'rider', 'phone', { current: OLD, draft: '9123456789' }, '/new.jpg', false, null],
  ['the refused number', 'rider', 'phone', { draft: NEW, ...refused(NEW) }, undefined, false, MISSING_PROOF],
  ['the refused number with another photo', 'rider', 'phone', { draft: NEW, ...refused(NEW) }, '/new.jpg', true, null],
  ['another number than the refused one', 'rider', 'phone', { draft: OLD, ...refused(NEW) }, '/new.jpg', true, null],
  ['a number whose code has lapsed', 'rider', 'phone', { draft: NEW, ...lapsed(NEW) }, undefined, true, null],
  ['another number, without proof', 'driver', 'phone', { draft: OLD, ...lapsed(NEW) }, undefined, true, MISSING_PROOF],
  ['a number that an operator checks', 'rider', 'phone', { draft: NEW, ...inReview(NEW) }, undefined, false, null],
  ['another number than that', 'rider', 'phone', { draft: OLD, ...inReview(NEW) }, '/new.jpg', true, null],
  ['a new address', 'rider', 'email', { draft: ' An@Gmail.com ' }, undefined, true, null],
  ['an invalid address', 'rider', 'email', { draft: 'an' }, undefined, true, WRONG_FORM],
  ['an unproven address', 'rider', 'email', { unverifiedEmail: 'an@gmail.com', draft: 'an@gmail.com' }, '', true, null],
  ['a rider removes theirs', 'rider', 'email', { current: 'an@gmail.com' }, undefined, true, null],
  ['a rider has none to remove', 'rider', 'email', {}, undefined, false, null],
  ['a driver needs one', 'driver', 'email', { current: 'an@gmail.com' }, undefined, true, 'Nhập Gmail.'],
])('%s', (_case, role, kind, state, proofUrl, canSend, fault) => {
  // Compares these two results only; the step has its own test below.
  expect(contactEditorView({ role, kind, state: aState(state), proofUrl })).toMatchObject({ canSend, fault });
});

// Both requests are in the phase 'pending' and have the same target. They differ in status and
// `isInReview`: while an operator checks the photo, the form stays.
test('the page for the code appears only once a code was sent', () => {
  const steps = [inReview(NEW), { phase: 'pending', pending: asked(NEW) } as const].map(
    (state) => contactEditorView({ role: 'rider', kind: 'phone', state: aState({ draft: NEW, ...state }) }).step,
  );
  expect(steps).toEqual(['form', 'code']);
});
