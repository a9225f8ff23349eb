import { type ConfigPlugin, withAndroidManifest } from 'expo/config-plugins';

/** Lets the app check whether the phone has a page of location settings: Android tells only about pages named here. */
const withLocationSettingsQuery: ConfigPlugin = (config) =>
  withAndroidManifest(config, ({ modResults, ...android }) => {
    const [queries = {}] = modResults.manifest.queries;
    const settings = { action: [{ $: { 'android:name': 'android.settings.LOCATION_SOURCE_SETTINGS' } }] };
    modResults.manifest.queries = [{ ...queries, intent: [...(queries.intent ?? []), settings] }];
    return { ...android, modResults };
  });

export default withLocationSettingsQuery;
