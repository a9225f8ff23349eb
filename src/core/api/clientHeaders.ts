import { appInfo } from '@/platform/appInfo';
import { RIDE_QUALITY_CLIENT_VERSION } from '../config/constants';

/** What every request tells the server of this client. */
export const CLIENT_HEADERS = {
  'Accept-Language': 'vi-VN',
  'X-Ride-Quality-Version': String(RIDE_QUALITY_CLIENT_VERSION),
  'X-App-Version': appInfo.nativeVersion || appInfo.configuredVersion || 'unknown',
};
