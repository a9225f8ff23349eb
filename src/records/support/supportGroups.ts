import type { IconName } from '@/ui/controls/AppIcon';

/** What a ticket is about. The label becomes the subject of the ticket; the key is used only in the app. */
export interface SupportIssue {
  key: string;
  label: string;
  /** What the user should write. */
  hint: string;
}

/** The key is also the category of the tickets. */
export interface SupportIssueGroup {
  key: 'TRIP' | 'PAYMENT' | 'CANCELLATION' | 'SAFETY';
  label: string;
  icon: IconName;
  issues: SupportIssue[];
}

/** The groups that both roles have, with the issues of one role. */
export const supportGroups = (issues: Record<SupportIssueGroup['key'], SupportIssue[]>): SupportIssueGroup[] => [
  { key: 'TRIP', label: 'Chuyến đi', icon: 'car-outline', issues: issues.TRIP },
  { key: 'PAYMENT', label: 'Thanh toán', icon: 'wallet-outline', issues: issues.PAYMENT },
  { key: 'CANCELLATION', label: 'Huỷ chuyến', icon: 'close-circle-outline', issues: issues.CANCELLATION },
  { key: 'SAFETY', label: 'An toàn', icon: 'shield-checkmark-outline', issues: issues.SAFETY },
];
