import type { InternalAxiosRequestConfig } from 'axios';
import type { NetworkRequestBinding } from '../network/requestBinding';

declare module 'axios' {
  /** What the client notes on a request; it outlives retries. */
  interface AxiosRequestConfig<D, P> {
    /** The session that the request belongs to. */
    __authSessionRevision?: number;
    /** When the first attempt began, on the clock of `performance.now()`. */
    __transientRetryStartedAt?: number;
    __transientRetryCount?: number;
    /** When the current attempt was sent, on the same clock. */
    __sentAt?: number;
    /** The shown screen at the first attempt. */
    __networkScopeVersion?: number;
    /** What was known of the connection when the current attempt began. */
    __networkRecoveryVersion?: number;
    /** The request runs under a network action, which reports lost connections itself. */
    __networkActionManaged?: boolean;
    __networkActionRequest?: NetworkRequestBinding;
    /** The request was sent once more after a reconnection. */
    __networkRecoveryRetried?: boolean;
  }
}

export type TrackedRequest = InternalAxiosRequestConfig;
