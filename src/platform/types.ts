export interface PermissionAnswer {
  status: 'granted' | 'denied' | 'undetermined';
  granted: boolean;
  canAskAgain: boolean;
}

/** Ends a subscription. Calling it twice is harmless. */
export type Unsubscribe = () => void;
