const path = require('node:path');
const { getDefaultConfig } = require('expo/metro-config');
const { INSTEAD, LEFT_OUT, isLeftOut } = require('./scripts/metro/parts.cjs');

const config = getDefaultConfig(__dirname);

// Each screen of a feature's `screens.ts` is run when it is first used, not with its neighbours. But a phone runs what
// every start needs as a whole, while its storage answers: `startupTasks.ts` asks for it.
const NEEDED_AT_START =
  /node_modules.(@react-navigation|react-native-screens|react-native-safe-area-context)|src.(app.(navigation|hosts)|rider.home|ui)\b/;
const runsAsAWhole = new Proxy({}, { has: (_, file) => NEEDED_AT_START.test(file) });
config.transformer.getTransformOptions = async () => ({ transform: { inlineRequires: { blockList: runsAsAWhole } } });

// Development pages (the gallery, those of `npm run bench`) take the place of the app's root component.
const otherRoot = process.env.APP_ROOT && path.resolve(__dirname, process.env.APP_ROOT);
const hasDeliveries = process.env.APP_ENV !== 'production';

config.resolver.resolveRequest = (context, name, platform) => {
  if (otherRoot && name === '@/app/App') return context.resolveRequest(context, otherRoot, platform);
  if (!hasDeliveries && name.startsWith('@/delivery/')) name = '@/delivery/absent';
  if (isLeftOut(name, context.originModulePath)) return { type: 'sourceFile', filePath: LEFT_OUT };
  return context.resolveRequest(context, INSTEAD[name] ?? name, platform);
};

module.exports = config;
