import { AndroidConfig, type ConfigPlugin, withAndroidManifest } from 'expo/config-plugins';

/**
 * All texts are Vietnamese. A phone in Arabic or Hebrew would turn the screens round under them, and the swipes that
 * confirm a driver's steps would begin at their end.
 */
const withLeftToRight: ConfigPlugin = (config) =>
  withAndroidManifest(config, (android) => {
    const application = AndroidConfig.Manifest.getMainApplicationOrThrow(android.modResults).$;
    application['android:supportsRtl'] = 'false';
    // The build fails where a library's manifest says otherwise, unless this one may overrule it.
    Object.assign(application, { 'tools:replace': 'android:supportsRtl' });
    return android;
  });

export default withLeftToRight;
