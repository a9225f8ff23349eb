export interface PermissionAnswer {
  status: 'granted' | 'denied' | 'undetermined';
  granted: boolean;
  canAskAgain: boolean;
  /** Only the approximate position is allowed, which may be some kilometres off. */
  isApproximate?: boolean;
}

/** Ends a subscription. It may be called twice. */
export type Unsubscribe = () => void;
