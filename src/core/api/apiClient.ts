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
    /** The user stays signed in even if the answer refuses their session. */
    skipAuthSignOut?: boolean;
    /** A failed read is not repeated. */
    skipTransientReadRetry?: boolean;
    /** A write that changes nothing (an estimate, a preview) is repeated like a read. */
    retryTransientRead?: boolean;
    /**
     * Within a network action, the request is sent once more after a reconnection, also if it is a POST or has
     * `skipTransientReadRetry`.
     */
    resumeReadOnReconnect?: boolean;
    /** After a lost connection the caller gets the failure at once, because it looks up the outcome itself. */
    skipReconnectionWait?: boolean;
    /** A lost connection shows no network notice. */
    skipNetworkNotice?: boolean;
  }
}

/** Sends every request to the REST API. Reads are repeated while the connection is poor, writes never. */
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
