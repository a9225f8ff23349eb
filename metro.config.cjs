const { readFileSync } = require('node:fs');
const path = require('node:path');
const { getDefaultConfig } = require('expo/metro-config');

const config = getDefaultConfig(__dirname);

// Each screen of a feature's `screens.ts` is run when it is first used, not with its neighbours. But a phone runs what
// every start needs as a whole, while its storage answers: `startupTasks.ts` asks for it.
const NEEDED_AT_START =
  /node_modules.(@react-navigation|react-native-screens|react-native-safe-area-context)|src.(app.(navigation|hosts)|rider.home|ui)\b/;
const runsAsAWhole = new Proxy({}, { has: (_, file) => NEEDED_AT_START.test(file) });
config.transformer.getTransformOptions = async (_, { platform }) => ({
  transform: { inlineRequires: platform === 'web' || { blockList: runsAsAWhole } },
});

// Development pages (the gallery, the empty app of the speed measures) take the place of the app's root component.
const otherRoot = process.env.APP_ROOT && path.resolve(__dirname, process.env.APP_ROOT);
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
// The index of a library brings all of it. Of these, the apps get the modules that are named here.
const PARTS_IN_USE = {
  // Drawings are made of paths and circles.
  'react-native-svg/src/ReactNativeSVG.ts': ['elements'],
  'react-native-svg/src/elements.ts': ['Svg', 'Path', 'Circle'],
  '@maplibre/maplibre-react-native/lib/module/index.js': ['Map', 'Camera', 'Marker', 'GeoJSONSource', 'Layer'],
  'react-native-vision-camera/src/index.ts': ['Camera', 'useCameraDevice', 'VisionCamera'],
  // Calls have sound and nothing else.
  'livekit-client/dist/core/core.mjs': ['createRoom', 'events', 'options', 'logger'],
  '@livekit/protocol/src/index.js': ['livekit_models_pb', 'livekit_rtc_pb'],
  '@bufbuild/protobuf/dist/esm/index.js': ['proto3', 'proto-int64', 'timestamp_pb'],
};
// An update may give a part another name. Then there is no build, rather than an app without it.
for (const [index, parts] of Object.entries(PARTS_IN_USE)) {
  const source = readFileSync(path.join(__dirname, 'node_modules', index), 'utf8');
  const missing = parts.filter((part) => !source.includes(`/${part}`));
  if (missing.length) throw new Error(`${index} has no ${missing}: see PARTS_IN_USE in metro.config.cjs.`);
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
// A phone's build holds one role. Where a feature has screens and pages of both, their names tell whose they are.
const OF_OTHER_ROLE = {
  rider: /\/(Driver\w+|DeliveryRun)(Screen|Page)$/,
  driver: /\/(Rider\w+|Profile|History|DeliveryBooking)(Screen|Page)$/,
}[process.env.EXPO_PUBLIC_APP_VARIANT ?? process.env.APP_VARIANT ?? 'rider']; // browsers have `both`
const NO_POLYFILL = path.join(__dirname, 'scripts/metro/noPolyfill.cjs');
const INSTEAD = {
  // The same client, in modules that can be left out one by one.
  'livekit-client': 'livekit-client/core',
  '@livekit/protocol': path.join(__dirname, 'node_modules/@livekit/protocol/src/index.js'),
  // Calls would bring them for phones that lack what ours have.
  'react-native-url-polyfill': NO_POLYFILL,
  'web-streams-polyfill': NO_POLYFILL,
  'promise.allsettled': NO_POLYFILL,
  'array.prototype.at': NO_POLYFILL,
};
const LEFT_OUT = path.join(__dirname, 'scripts/metro/leftOut.cjs');
const hasDeliveries = process.env.APP_ENV !== 'production';

function isUnused(name, importer, platform) {
  if (!otherRoot && UNUSED_IN_APPS.includes(name)) return true;
  if (platform === 'web' && UNUSED_IN_BROWSERS.includes(name)) return true;
  if (OF_OTHER_ROLE?.test(name)) return true;
  if (!name.startsWith('.')) return false;
  const index = importer.replaceAll(path.sep, '/').split('/node_modules/').at(-1);
  const parts = PARTS_IN_USE[index];
  return parts ? !parts.includes(path.parse(name).name) : UNUSED_PARTS[index]?.test(name);
}

config.resolver.resolveRequest = (context, name, platform) => {
  if (otherRoot && name === '@/app/App') return context.resolveRequest(context, otherRoot, platform);
  if (otherRoot && name === '@/app/startup/beforeScreens') return { type: 'empty' };
  if (!hasDeliveries && name.startsWith('@/delivery/')) name = '@/delivery/absent';
  if (isUnused(name, context.originModulePath, platform)) return { type: 'sourceFile', filePath: LEFT_OUT };
  return context.resolveRequest(context, INSTEAD[name] ?? name, platform);
};

module.exports = config;
