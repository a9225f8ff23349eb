/*
 * Chooses the support topics by role and finds one of them by group key and issue key. The search
 * stays within the role's own list, so an issue of the other role gives null.
 */
import type { UserRole } from '@/core/config/appVariant';
import { DRIVER_SUPPORT_ISSUES } from './driverSupportIssues';
import { RIDER_SUPPORT_ISSUES } from './riderSupportIssues';
import type { SupportIssue, SupportIssueGroup } from './supportGroups';

export type { SupportIssue, SupportIssueGroup } from './supportGroups';

/**
 * Without a role, the rider's list is used.
 */
export const tripSupportGroups = (role: UserRole | null | undefined): readonly SupportIssueGroup[] =>
  role === 'driver' ? DRIVER_SUPPORT_ISSUES : RIDER_SUPPORT_ISSUES;

/** The chosen issue, if it belongs to the chosen group. */
export function findTripSupportIssue(
  role: UserRole | null | undefined,
  groupKey: string | null | undefined,
  issueKey: string | null | undefined,
): SupportIssue | null {
  if (!groupKey || !issueKey) return null;
  const group = tripSupportGroups(role).find(({ key }) => key === groupKey);
  return group?.issues.find(({ key }) => key === issueKey) ?? null;
}
