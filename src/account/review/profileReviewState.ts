import type { ProfileReviewState } from '@/ui/account/profileStatus';
import type { RiderReviewStatus, RiderReviewValue } from './riderReviewModel';

/** The review status of a field in the driver's dossier. */
interface DossierFieldReview {
  submitted?: boolean | null;
  optional?: boolean | null;
  status?: string | null;
}

export function driverFieldReviewState({ submitted, status }: DossierFieldReview): ProfileReviewState {
  if (!submitted) return 'missing';
  if (status === 'VERIFIED') return 'verified';
  return status === 'REJECTED' ? 'rejected' : 'pending';
}

/** One mark for several fields: that of the field which needs the driver most. Optional fields left empty do not count. */
export function driverFieldsReviewState(fields: readonly DossierFieldReview[]): ProfileReviewState {
  const states = fields.filter(({ optional, submitted }) => submitted || !optional).map(driverFieldReviewState);
  if (states.includes('rejected')) return 'rejected';
  if (states.length === 0 || states.includes('missing')) return 'missing';
  return states.includes('pending') ? 'pending' : 'verified';
}

export const isPendingOrRejectedReview = (status: string): boolean => status === 'SUBMITTED' || status === 'REJECTED';

export function riderReviewIcon(status: RiderReviewStatus): ProfileReviewState {
  if (status === 'VERIFIED') return 'verified';
  if (status === 'REJECTED') return 'rejected';
  return status === 'SUBMITTED' ? 'pending' : 'missing';
}

/** A value as people read it; null when there is none. */
export function riderReviewValue(value: RiderReviewValue | undefined): string | null {
  if (typeof value !== 'object' || value === null) return value || null;
  return [value.emergencyName, value.emergencyPhone].filter(Boolean).join(' · ') || null;
}

/** A proposed emergency contact beside the one in use. An empty one asks for its removal. */
export const proposedContactText = (value: RiderReviewValue): string => riderReviewValue(value) ?? 'Gỡ người liên hệ';
