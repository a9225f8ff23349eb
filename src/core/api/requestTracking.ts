import type { InternalAxiosRequestConfig } from 'axios';
import type { NetworkRequestBinding } from '../network/requestBinding';

declare module 'axios' {
  /** What the client notes on a request. Retries of the request keep it. */
  interface AxiosRequestConfig<D, P> {
    /** The session that the request belongs to. */
    __authSessionRevision?: number;
    /** When the first attempt began, on the clock of `performance.now()`. */
    __transientRetryStartedAt?: number;
    __transientRetryCount?: number;
    /** When the current attempt was sent, on the same clock. */
    __sentAt?: number;
    /** `scopeVersion` of the network notices at the first attempt. It changes with the shown screen. */
    __networkScopeVersion?: number;
    /** `recoveryVersion` of the network notices when the current attempt began. */
    __networkRecoveryVersion?: number;
    /** The request runs under a network action, which reports lost connections itself. */
    __networkActionManaged?: boolean;
    __networkActionRequest?: NetworkRequestBinding;
    /** The request was sent once more after a reconnection. */
    __networkRecoveryRetried?: boolean;
  }
}

export type TrackedRequest = InternalAxiosRequestConfig;
