export interface PermissionAnswer {
  status: 'granted' | 'denied' | 'undetermined';
  granted: boolean;
  canAskAgain: boolean;
  /** The position is allowed, but up to some kilometres off. */
  isApproximate?: boolean;
}

/** Ends a subscription. Calling it twice is harmless. */
export type Unsubscribe = () => void;
