// What the builds leave out. Whoever calls a part of it after all is told by `leftOut.cjs`, which takes its place.
const { readFileSync } = require('node:fs');
const path = require('node:path');

const ROOT = path.join(__dirname, '../..');

// Parts of libraries that nothing of ours runs. Browsers would load them with every start.
const UNUSED_IN_BROWSERS = [
  './components/AnimatedFlatList',
  './components/AnimatedSectionList',
  './AnimatedMock',
  './animations/DecayAnimation',
  './animations/SpringAnimation',
  './fetch.js', // axios has two ways to send a request
];
// Only development pages navigate by addresses, and show the headers, buttons and tabs of the libraries.
const UNUSED_IN_APPS = [
  './getStateFromPath.js',
  './getPathFromState.js',
  './validatePathConfig.js',
  './useRoutePath.js',
  './useLinkTo.js',
  './useScrollToTop.js',
  './useLinkProps.js',
  './Link.js',
  './Button.js',
  './Badge.js',
  './createStandardNavigationFactories.js',
  './createStaticNavigation.js',
  './NavigationIndependentTree.js',
  './ServerContainer.js',
  './DrawerRouter.js',
  './HeaderSearchBar.js',
  './HeaderBackButton.js',
  './Header/HeaderBackButton.js',
  './HeaderButton.js',
  './Header/HeaderButton.js',
  './PlatformPressable.js',
  'color',
];
// The index of a library brings all of it. Of these, the apps get the modules that are named here. Metro resolves a name
// once for all files of a folder: what an index loses, the files beside it lose too.
const PARTS_IN_USE = {
  // Drawings are made of paths and circles.
  'react-native-svg/src/ReactNativeSVG.ts': ['elements'],
  'react-native-svg/src/elements.ts': ['Svg', 'Path', 'Circle'],
  '@maplibre/maplibre-react-native/lib/module/index.js': ['Map', 'Camera', 'Marker', 'GeoJSONSource', 'Layer'],
  'react-native-vision-camera/src/index.ts': ['Camera', 'useCameraDevice', 'VisionCamera'],
  // Calls have sound and nothing else.
  'livekit-client/dist/core/core.mjs': ['createRoom', 'events', 'options', 'logger'],
  '@livekit/protocol/src/index.js': ['livekit_models_pb', 'livekit_rtc_pb'],
  '@bufbuild/protobuf/dist/esm/index.js': ['proto3', 'proto-int64', 'message', 'timestamp_pb'],
};
// An update may give a part another name. Then there is no build, rather than an app without it.
for (const [index, parts] of Object.entries(PARTS_IN_USE)) {
  const source = readFileSync(path.join(ROOT, 'node_modules', index), 'utf8');
  const missing = parts.filter((part) => !source.includes(`/${part}`));
  if (missing.length) throw new Error(`${index} has no ${missing}: see PARTS_IN_USE in scripts/metro/parts.cjs.`);
}
// These do more than bring their parts, so they lose only what is named here.
const UNUSED_PARTS = {
  // Pictures, and encryption by the apps themselves.
  '@livekit/react-native/src/index.tsx': /hooks|components|e2ee|useParticipant|useRoom|Legacy/,
  '@livekit/react-native-webrtc/src/index.ts': /Crypt|KeyProvider|View|RTCAudioSession/,
  // The push service of Expo: our backend speaks to the phones' own.
  'expo-notifications/build/index.js': /ExpoPushToken|AutoRegistration|topic/,
  // Tabs of the system.
  'react-native-screens/src/index.tsx': /tabs/,
};
// A phone's build holds one role. Where a feature has screens and pages of both, these stay out of the other role's build.
const OF_ONE_ROLE = {
  driver: [
    'DriverPrivacyConsentScreen',
    'DriverRegisterCategoryScreen',
    'DriverRegistrationRedirectScreen',
    'DriverHistoryScreen',
    'DriverTripPage',
    'DriverWalletPage',
    'DriverTopupScreen',
    'DriverEarningsScreen',
    'DriverDeliveriesScreen',
    'DeliveryRunScreen',
    'DriverOrderPage',
    'DriverCodCasesScreen',
  ],
  rider: [
    'RiderApplyScreen',
    'ProfileScreen',
    'RiderPersonalInfoScreen',
    'RiderContactEditScreen',
    'RiderSettingsScreen',
    'RiderGeneralSettingsScreen',
    'HistoryScreen',
    'RiderTripPage',
    'RiderDeliveriesScreen',
    'DeliveryBookingScreen',
    'RiderOrderPage',
    'RiderCodCasesScreen',
  ],
};
const variant = process.env.EXPO_PUBLIC_APP_VARIANT ?? process.env.APP_VARIANT ?? 'rider'; // browsers have `both`
const OF_OTHER_ROLE = { rider: OF_ONE_ROLE.driver, driver: OF_ONE_ROLE.rider }[variant] ?? [];

const NO_POLYFILL = path.join(__dirname, 'noPolyfill.cjs');
const INSTEAD = {
  // The same client, in modules that can be left out one by one.
  'livekit-client': 'livekit-client/core',
  '@livekit/protocol': path.join(ROOT, 'node_modules/@livekit/protocol/src/index.js'),
  // Calls would bring them for phones that lack what ours have.
  'react-native-url-polyfill': NO_POLYFILL,
  'web-streams-polyfill': NO_POLYFILL,
  'promise.allsettled': NO_POLYFILL,
  'array.prototype.at': NO_POLYFILL,
};
const LEFT_OUT = path.join(__dirname, 'leftOut.cjs');

/** Whether a build does without the module that `importer` asks for by `name`. Development pages are no app. */
function isLeftOut(name, importer, { platform, isApp }) {
  if (isApp && UNUSED_IN_APPS.includes(name)) return true;
  if (platform === 'web' && UNUSED_IN_BROWSERS.includes(name)) return true;
  if (!name.startsWith('.')) return false;
  const part = path.parse(name).name;
  const index = importer.replaceAll(path.sep, '/').split('/node_modules/').at(-1);
  if (index in PARTS_IN_USE) return !PARTS_IN_USE[index].includes(part);
  return OF_OTHER_ROLE.includes(part) || (UNUSED_PARTS[index]?.test(name) ?? false);
}

module.exports = { INSTEAD, LEFT_OUT, OF_ONE_ROLE, isLeftOut };
