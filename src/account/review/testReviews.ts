import { type ProfileReviewField, type ProfileReviewView, RIDER_REVIEW_FIELDS } from './riderReviewModel';

type FieldStates = Partial<Record<(typeof RIDER_REVIEW_FIELDS)[number]['key'], Partial<ProfileReviewField>>>;

/** For tests: a rider of whom nothing is on record, unless the case says otherwise. */
export const aRiderReview = (states: FieldStates = {}, view: Partial<ProfileReviewView> = {}): ProfileReviewView => ({
  userId: 'rider-1',
  version: 1,
  revision: 1,
  name: 'Lan',
  phone: '0901234567',
  email: null,
  documentsPending: false,
  fields: RIDER_REVIEW_FIELDS.map((kind) => ({
    ...kind,
    value: null,
    approvedValue: null,
    editable: true,
    imageUrl: null,
    approvedImageUrl: null,
    status: 'MISSING',
    reason: '',
    fingerprint: `${kind.key}-1`,
    requestId: null,
    ...states[kind.key],
  })),
  ...view,
});
