import { appInfo } from '@/platform/appInfo';

// Used if the build has no setting `apiBaseUrl`. This is a reserved name, so it leads to no server.
export const DEFAULT_API_BASE_URL = 'https://api.zuvo.example';

/** Origin of the REST API and of the realtime socket, without a final slash. */
export const API_BASE_URL = (appInfo.settings.apiBaseUrl ?? '').replace(/\/$/, '') || DEFAULT_API_BASE_URL;

/** Tells the server which ride qualities this client understands. */
export const RIDE_QUALITY_CLIENT_VERSION = 1;
export const RIDE_QUALITY_LABELS = { BIKE_PLUS: 'Xe máy điện' } as const;

/** Tells the server which version of parcel delivery this client understands. */
export const DELIVERY_CLIENT_VERSION = 4;
