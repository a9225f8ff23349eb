import axios from 'axios';
import { appInfo } from '@/platform/appInfo';
import { API_BASE_URL, RIDE_QUALITY_CLIENT_VERSION } from '../config/constants';
import { errorHook, successHook } from './errorHook';
import { requestHook } from './requestHook';

declare module 'axios' {
  /** What a caller may ask for besides axios' own options. */
  interface AxiosRequestConfig<D, P> {
    /** No bearer token: the call is public. */
    skipAuthToken?: boolean;
    /** An answer that refuses the session signs nobody out. */
    skipAuthSignOut?: boolean;
    /** A failed read is not repeated. */
    skipTransientReadRetry?: boolean;
    /** A write that changes nothing (an estimate, a preview) is repeated like a read. */
    retryTransientRead?: boolean;
    /** A read for its network action: sent once more when the connection comes back. */
    resumeReadOnReconnect?: boolean;
    /** A write whose caller asks for its result by itself: it hears of a broken connection at once, not after a wait. */
    skipReconnectionWait?: boolean;
    /** A lost connection is no matter for the network notice. */
    skipNetworkNotice?: boolean;
  }
}

/** The one way to the REST API. Reads are repeated while the connection is poor, writes never. */
export const apiClient = axios.create({
  baseURL: API_BASE_URL,
  timeout: 15_000,
  headers: {
    'Content-Type': 'application/json',
    'Accept-Language': 'vi-VN',
    'X-Ride-Quality-Version': String(RIDE_QUALITY_CLIENT_VERSION),
    'X-App-Version': appInfo.nativeVersion || appInfo.configuredVersion || 'unknown',
  },
});

apiClient.interceptors.request.use(requestHook);
apiClient.interceptors.response.use(
  successHook,
  errorHook((request) => apiClient.request(request)),
);
