import { existsSync, readFileSync } from 'node:fs';
import type { ExpoConfig } from 'expo/config';

const variant = choice('APP_VARIANT', ['rider', 'driver']);
const environment = choice('APP_ENV', ['local', 'staging', 'production']);
const isLocal = environment === 'local';

// A phone's build is for one role. As a constant in the code, this lets the bundler leave out the other role's screens.
process.env.EXPO_PUBLIC_APP_VARIANT ??= variant;

const BLUE = '#0068FF';
const NAVY = '#07367E';

const identity = {
  rider: {
    id: 'com.kivra.rider',
    name: 'Zuvo',
    slug: 'kivra-rider',
    scheme: 'kivra',
    iconColor: BLUE,
    splash: './assets/brand/splash-native.png',
  },
  driver: {
    id: 'com.kivra.driver',
    name: 'Zuvo Driver',
    slug: 'kivra-driver',
    scheme: 'kivra-driver',
    iconColor: NAVY,
    splash: './assets/brand/splash-driver.png',
  },
}[variant];

const suffix = {
  production: { id: '', name: '', scheme: '' },
  staging: { id: '.staging', name: ' Test', scheme: '-staging' },
  local: { id: '.local', name: ' Local', scheme: '-local' },
}[environment];

const packageName = identity.id + suffix.id;
const pushService = './google-services.json'; // not in the repository, because it belongs to the publisher of the apps
const pushProjectId = readPushProject();

const config: ExpoConfig = {
  name: identity.name + suffix.name,
  slug: identity.slug,
  scheme: identity.scheme + suffix.scheme,
  version: '1.0.0',
  orientation: 'default',
  platforms: ['android', 'web'],
  web: { bundler: 'metro', output: 'single', lang: 'vi' },
  icon: `./assets/icons/${variant}.png`,
  android: {
    package: packageName,
    versionCode: 1,
    adaptiveIcon: {
      foregroundImage: `./assets/icons/${variant}-foreground.png`,
      backgroundColor: identity.iconColor,
    },
    allowBackup: false,
    softwareKeyboardLayoutMode: 'resize',
    permissions: [
      'ACCESS_FINE_LOCATION',
      'ACCESS_COARSE_LOCATION',
      'FOREGROUND_SERVICE',
      'FOREGROUND_SERVICE_MICROPHONE',
      'POST_NOTIFICATIONS',
      'RECEIVE_BOOT_COMPLETED',
      'WAKE_LOCK',
      'VIBRATE',
      'CAMERA',
      'RECORD_AUDIO',
      'MODIFY_AUDIO_SETTINGS',
      'INTERNET',
      'ACCESS_NETWORK_STATE',
      'ACCESS_WIFI_STATE',
    ],
    // Up to Android 9, the image picker cannot open the camera without WRITE_EXTERNAL_STORAGE. Later phones ignore it.
    blockedPermissions: [
      'android.permission.SYSTEM_ALERT_WINDOW',
      'android.permission.READ_EXTERNAL_STORAGE',
      'android.permission.FOREGROUND_SERVICE_MEDIA_PLAYBACK',
    ],
    ...(pushProjectId && { googleServicesFile: pushService }),
  },
  plugins: [
    // Only the driver app reads the position in the background: to measure trips, and for geofences.
    [
      'expo-location',
      variant === 'driver'
        ? { isAndroidForegroundServiceEnabled: true, isAndroidBackgroundLocationEnabled: true }
        : undefined,
    ],
    [
      'expo-notifications',
      { icon: './assets/icons/notification.png', color: BLUE, defaultChannel: 'general-notifications' },
    ],
    ['expo-audio', { enableBackgroundRecording: true, enableBackgroundPlayback: false }],
    ['expo-font', { fonts: ['./assets/fonts/AppIcons.ttf'] }], // built in, to be there at the first frame
    'expo-image-picker', // not with `microphonePermission: false`: that would remove the permission from the whole app
    ['expo-splash-screen', { image: identity.splash, imageWidth: 288, backgroundColor: BLUE }],
    'expo-secure-store',
    '@maplibre/maplibre-react-native',
    [
      'expo-build-properties',
      {
        android: {
          usesCleartextTraffic: isLocal,
          // The map package accesses private fields of these classes by name, to avoid hanging when a map is closed.
          extraProguardRules: '-keep class org.maplibre.android.maps.renderer.** { *; }',
        },
      },
    ],
    './plugins/withFreshLaunches.ts',
    './plugins/withLeftToRight.ts',
    './plugins/withLocationSettingsQuery.ts',
    './plugins/withLightTheme.ts',
    './plugins/withLiveKit.ts',
    './plugins/withSingleWrites.ts',
  ],
  extra: {
    router: { root: 'routes' }, // src/app is the composition root, not a folder of routes
    appVariant: variant,
    ...(environment !== 'production' && testSettings(environment)),
    ...serverSettings(),
    ...operatorSettings(),
    ...(pushProjectId && { pushProjectId }),
  },
};

export default config;

/** The value of the variable, or the first name if it is not set. Throws at a misspelt one. */
function choice<Name extends string>(variable: string, names: [Name, ...Name[]]): Name {
  const wanted = process.env[variable] || names[0];
  const name = names.find((known) => known === wanted);
  if (!name) throw new Error(`${variable} is "${wanted}"; it may be ${names.join(', ')}.`);
  return name;
}

/** With `simulatorCameraBypass`, the selfie can be skipped on emulators. */
function testSettings(environment: string) {
  return { environment, simulatorCameraBypass: process.env.SIMULATOR_CAMERA_BYPASS === 'true' };
}

/** A local build uses this machine's local service, also for the map. Phones reach it through `adb reverse`. */
function serverSettings() {
  const { API_BASE_URL, GOONG_API_BASE, GOONG_API_KEY, GOONG_MAPTILES_BASE, GOONG_MAPTILES_KEY } = process.env;
  const apiBaseUrl = API_BASE_URL ?? (isLocal ? 'http://localhost:4000' : '');
  return {
    apiBaseUrl,
    goongApiBase: GOONG_API_BASE ?? (isLocal ? `${apiBaseUrl}/map` : ''),
    goongApiKey: GOONG_API_KEY ?? (isLocal ? 'local' : ''),
    goongMaptilesBase: GOONG_MAPTILES_BASE ?? (isLocal ? `${apiBaseUrl}/map-tiles` : ''),
    goongMaptilesKey: GOONG_MAPTILES_KEY ?? (isLocal ? 'local' : ''),
  };
}

/** Null if the file does not contain this app, because the native build fails with such a file. */
function readPushProject(): string | null {
  if (!existsSync(pushService)) return null;
  const { project_info, client }: PushServices = JSON.parse(readFileSync(pushService, 'utf8'));
  const isKnown = client.some(({ client_info }) => client_info.android_client_info.package_name === packageName);
  return isKnown ? project_info.project_id : null;
}

interface PushServices {
  project_info: { project_id: string };
  client: { client_info: { android_client_info: { package_name: string } } }[];
}

/** Settings of the operator: public pages, services for invites and bank apps, the legal profile, social sign-in. */
function operatorSettings() {
  const { PUBLIC_SITE_URL, ZALO_SHARE_PAGE, VIETQR_LINKS, LEGAL_PROFILE, RIDER_SOCIAL_SIGN_IN } = process.env;
  return {
    riderSocialSignIn: RIDER_SOCIAL_SIGN_IN === 'true',
    ...(PUBLIC_SITE_URL && { publicSiteUrl: PUBLIC_SITE_URL }),
    ...(ZALO_SHARE_PAGE && { zaloSharePage: ZALO_SHARE_PAGE }),
    ...(VIETQR_LINKS && { vietQrLinks: VIETQR_LINKS }),
    ...(LEGAL_PROFILE && { legalProfile: JSON.parse(LEGAL_PROFILE) }),
  };
}
