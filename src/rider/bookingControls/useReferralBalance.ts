export interface ReferralBalance {
  /** None before the first reading, and after one that failed. */
  balanceVnd: number | null;
  loading: boolean;
  /** Right before a booking that is paid from the wallet. Fails when the wallet cannot be read. */
  readAnew(signal: AbortSignal): Promise<number>;
}

/** What the reward wallet holds. */
export function useReferralBalance(): ReferralBalance {
  return { balanceVnd: null, loading: false, readAnew: () => Promise.reject(new Error('No wallet yet')) };
}
