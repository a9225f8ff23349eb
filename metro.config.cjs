const path = require('node:path');
const { getDefaultConfig } = require('expo/metro-config');

const config = getDefaultConfig(__dirname);

// Each screen of a feature's `screens.ts` is run when it is first used, not with its neighbours. But a phone runs what
// every start needs as a whole, while its storage answers: `startupTasks.ts` asks for it.
const NEEDED_AT_START =
  /node_modules.(@react-navigation|react-native-screens|react-native-safe-area-context)|src.(app.(navigation|hosts|interim)|rider.home|ui)\b/;
const runsAsAWhole = new Proxy({}, { has: (_, file) => NEEDED_AT_START.test(file) });
config.transformer.getTransformOptions = async (_, { platform }) => ({
  transform: { inlineRequires: platform === 'web' || { blockList: runsAsAWhole } },
});

// Development pages (the gallery, the empty app of the speed measures) take the place of the app's root component.
const otherRoot = process.env.APP_ROOT && path.resolve(__dirname, process.env.APP_ROOT);
// In browsers every animation would bring all the code of long lists, for two components that nobody uses.
const ANIMATED_LISTS = ['./components/AnimatedFlatList', './components/AnimatedSectionList'];

config.resolver.resolveRequest = (context, name, platform) => {
  if (otherRoot && name === '@/app/App') return context.resolveRequest(context, otherRoot, platform);
  if (platform === 'web' && ANIMATED_LISTS.includes(name)) return { type: 'empty' };
  return context.resolveRequest(context, name, platform);
};

module.exports = config;
