const path = require('node:path');
const { getDefaultConfig } = require('expo/metro-config');

const config = getDefaultConfig(__dirname);

// Each screen of a feature's `screens.ts` is run when it is first used, not with its neighbours.
config.transformer.getTransformOptions = async () => ({ transform: { inlineRequires: true } });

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
