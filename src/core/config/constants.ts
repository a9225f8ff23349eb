import { appInfo } from '@/platform/appInfo';

// A release build names its server in the setting `apiBaseUrl`; this reserved name belongs to nobody.
export const DEFAULT_API_BASE_URL = 'https://api.zuvo.example';

/** Origin of the REST API and of the realtime socket, without a final slash. */
export const API_BASE_URL = (appInfo.settings.apiBaseUrl ?? '').replace(/\/$/, '') || DEFAULT_API_BASE_URL;

/** What this client understands of ride qualities; announced to the server. */
export const RIDE_QUALITY_CLIENT_VERSION = 1;
export const RIDE_QUALITY_LABELS = { BIKE_PLUS: 'Xe máy điện' } as const;

/** What this client understands of parcel delivery; announced to the server. */
export const DELIVERY_CLIENT_VERSION = 4;
