import { AndroidConfig, type ConfigPlugin, withAndroidManifest } from 'expo/config-plugins';

/**
 * Keeps the screens left to right. All texts are Vietnamese, but a phone in Arabic or Hebrew would mirror the screens,
 * and the swipe controls of a driver's steps would begin at their end.
 */
const withLeftToRight: ConfigPlugin = (config) =>
  withAndroidManifest(config, (android) => {
    const application = AndroidConfig.Manifest.getMainApplicationOrThrow(android.modResults).$;
    application['android:supportsRtl'] = 'false';
    // Without this, the build fails if a library's manifest has another value.
    Object.assign(application, { 'tools:replace': 'android:supportsRtl' });
    return android;
  });

export default withLeftToRight;
