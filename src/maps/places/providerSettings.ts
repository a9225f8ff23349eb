import { appInfo } from '@/platform/appInfo';

const setting = (name: string): string => String(appInfo.settings[name] ?? '').trim();

/** Origin of the map provider's REST services, without a final slash. */
export const GOONG_API_BASE = setting('goongApiBase');
/** Without this key no routes are requested. */
export const GOONG_API_KEY = setting('goongApiKey');
/** For the map's style and everything that it loads. Without this key no style is loaded. */
export const GOONG_MAPTILES_KEY = setting('goongMaptilesKey');
export const GOONG_STYLE_URL = `${setting('goongMaptilesBase')}/assets/goong_map_web.json?${new URLSearchParams({ api_key: GOONG_MAPTILES_KEY })}`;
