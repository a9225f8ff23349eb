const path = require('node:path');
const { getDefaultConfig } = require('expo/metro-config');
const { INSTEAD, LEFT_OUT, isLeftOut } = require('./scripts/metro/parts.cjs');

const config = getDefaultConfig(__dirname);

// A module runs when it is first used, so that screens do not slow down the start. The modules that every start needs
// run at once, while the phone's storage is being read: `startupTasks.ts` imports them.
const NEEDED_AT_START =
  /node_modules.(@react-navigation|react-native-screens|react-native-safe-area-context)|src.(app.(navigation|hosts)|rider.home|ui)\b/;
const runsAsAWhole = new Proxy({}, { has: (_, file) => NEEDED_AT_START.test(file) });
config.transformer.getTransformOptions = async () => ({ transform: { inlineRequires: { blockList: runsAsAWhole } } });

// For the gallery and `npm run bench`: the file that replaces the app's root component.
const otherRoot = process.env.APP_ROOT && path.resolve(__dirname, process.env.APP_ROOT);
const hasDeliveries = process.env.APP_ENV !== 'production';

config.resolver.resolveRequest = (context, name, platform) => {
  if (otherRoot && name === '@/app/App') return context.resolveRequest(context, otherRoot, platform);
  if (!hasDeliveries && name.startsWith('@/delivery/')) name = '@/delivery/absent';
  if (isLeftOut(name, context.originModulePath)) return { type: 'sourceFile', filePath: LEFT_OUT };
  return context.resolveRequest(context, INSTEAD[name] ?? name, platform);
};

module.exports = config;
