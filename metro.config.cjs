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
// `@livekit/react-native` exports components for rooms beside what a call needs. Ours has a view of its own.
const UNUSED_IN_CALLS = '@livekit/components-react';
const hasDeliveries = process.env.APP_ENV !== 'production';
const unused = otherRoot ? UNUSED_IN_BROWSERS : [...UNUSED_IN_BROWSERS, ...UNUSED_IN_APPS];

config.resolver.resolveRequest = (context, name, platform) => {
  if (otherRoot && name === '@/app/App') return context.resolveRequest(context, otherRoot, platform);
  if (otherRoot && name === '@/app/startup/beforeScreens') return { type: 'empty' };
  if (!hasDeliveries && name.startsWith('@/delivery/')) name = '@/delivery/absent';
  if (name === UNUSED_IN_CALLS) return { type: 'empty' };
  if (platform === 'web' && unused.includes(name)) return { type: 'empty' };
  return context.resolveRequest(context, name, platform);
};

module.exports = config;
