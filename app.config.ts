import type { ExpoConfig } from 'expo/config';

const variant = process.env.APP_VARIANT === 'driver' ? 'driver' : 'rider';
const environment = readEnvironment();

// The phone's build holds one role; written into the code as a constant, the other role's screens drop out.
process.env.EXPO_PUBLIC_APP_VARIANT ??= variant;

const identity = {
  rider: { id: 'com.kivra.rider', name: 'Zuvo', slug: 'kivra-rider', scheme: 'kivra' },
  driver: { id: 'com.kivra.driver', name: 'Zuvo Driver', slug: 'kivra-driver', scheme: 'kivra-driver' },
}[variant];

const suffix = {
  production: { id: '', name: '', scheme: '' },
  staging: { id: '.staging', name: ' Test', scheme: '-staging' },
  local: { id: '.local', name: ' Local', scheme: '-local' },
}[environment];

const config: ExpoConfig = {
  name: identity.name + suffix.name,
  slug: identity.slug,
  scheme: identity.scheme + suffix.scheme,
  version: '1.0.0',
  orientation: 'default',
  userInterfaceStyle: 'light',
  platforms: ['android', 'web'],
  web: { bundler: 'metro', output: 'single' },
  android: {
    package: identity.id + suffix.id,
    versionCode: 1,
    allowBackup: false,
    softwareKeyboardLayoutMode: 'resize',
  },
  experiments: { chunking: { mode: 'granular' } } as ExpoConfig['experiments'],
  extra: {
    router: { root: 'routes' }, // src/app is the composition root, not a folder of routes
    appVariant: variant,
    ...(environment === 'production' ? {} : { environment }),
    // A local build finds the service of this machine, on a phone through `adb reverse`.
    apiBaseUrl: process.env.API_BASE_URL ?? (environment === 'local' ? 'http://localhost:4000' : ''),
  },
};

export default config;

function readEnvironment(): 'production' | 'staging' | 'local' {
  const named = process.env.APP_ENV;
  if (named === 'production' || named === 'staging' || named === 'local') return named;
  return 'local';
}
