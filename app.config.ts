import { existsSync, readFileSync } from 'node:fs';
import type { ExpoConfig } from 'expo/config';

const variant = choice('APP_VARIANT', ['rider', 'driver']);
const environment = choice('APP_ENV', ['local', 'staging', 'production']);
const isLocal = environment === 'local';

// The phone's build holds one role; written into the code as a constant, the other role's screens drop out.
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
const pushService = './google-services.json'; // not in the repository: it belongs to whoever publishes the apps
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
    // Without WRITE_EXTERNAL_STORAGE, the image picker opens no camera up to Android 9. Later phones are never asked for it.
    blockedPermissions: [
      'android.permission.SYSTEM_ALERT_WINDOW',
      'android.permission.READ_EXTERNAL_STORAGE',
      'android.permission.FOREGROUND_SERVICE_MEDIA_PLAYBACK',
    ],
    ...(pushProjectId && { googleServicesFile: pushService }),
  },
  plugins: [
    // Only drivers are followed in the background: their trips are measured, and geofences call them back.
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
    ['expo-font', { fonts: ['./assets/fonts/AppIcons.ttf'] }], // there at the first frame
    'expo-image-picker', // `microphonePermission: false` would take the microphone from the whole app
    ['expo-splash-screen', { image: identity.splash, imageWidth: 288, backgroundColor: BLUE }],
    'expo-secure-store',
    '@maplibre/maplibre-react-native',
    [
      'expo-build-properties',
      {
        android: {
          usesCleartextTraffic: isLocal,
          // The map package looks up private fields there by name, so that leaving a map cannot hang.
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

/** The first one unless the environment names another. A slip must not build some other app. */
function choice<Name extends string>(variable: string, names: [Name, ...Name[]]): Name {
  const wanted = process.env[variable] || names[0];
  const name = names.find((known) => known === wanted);
  if (!name) throw new Error(`${variable} is "${wanted}"; it may be ${names.join(', ')}.`);
  return name;
}

/** Nobody nods into the camera of an emulator. */
function testSettings(environment: string) {
  return { environment, simulatorCameraBypass: process.env.SIMULATOR_CAMERA_BYPASS === 'true' };
}

/** A local build finds the service of this machine, its map provider included; on a phone through `adb reverse`. */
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

/** Null where the file does not know this app: the native build refuses such a file. */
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

/** The operator's public site, where invites are shared, what opens bank apps, the facts of its legal profile as JSON, and what it switches on. */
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
