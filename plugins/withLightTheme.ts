import { type ConfigPlugin, withAndroidStyles } from 'expo/config-plugins';

/** The apps have light colours only. A phone in dark mode would write white text into their white fields. */
const withLightTheme: ConfigPlugin = (config) =>
  withAndroidStyles(config, (android) => {
    const theme = android.modResults.resources.style?.find((style) => style.$.name === 'AppTheme');
    if (!theme) throw new Error('The native project has no AppTheme.');
    theme.$.parent = 'Theme.AppCompat.Light.NoActionBar';
    return android;
  });

export default withLightTheme;
