const path = require('node:path');
const { getDefaultConfig } = require('expo/metro-config');

const config = getDefaultConfig(__dirname);

// Each screen of a feature's `screens.ts` is run when it is first used, not with its neighbours.
config.transformer.getTransformOptions = async () => ({ transform: { inlineRequires: true } });

// Development pages (the gallery, the empty app of the speed measures) take the place of the app's root component.
const otherRoot = process.env.APP_ROOT && path.resolve(__dirname, process.env.APP_ROOT);
if (otherRoot) {
  config.resolver.resolveRequest = (context, name, platform) =>
    context.resolveRequest(context, name === '@/app/App' ? otherRoot : name, platform);
}

module.exports = config;
