import { type ConfigPlugin, withAndroidManifest } from 'expo/config-plugins';

/** The page of location settings is looked up before it is opened, and Android hides what an app does not name. */
const withLocationSettingsQuery: ConfigPlugin = (config) =>
  withAndroidManifest(config, ({ modResults, ...android }) => {
    const [queries = {}] = modResults.manifest.queries;
    const settings = { action: [{ $: { 'android:name': 'android.settings.LOCATION_SOURCE_SETTINGS' } }] };
    modResults.manifest.queries = [{ ...queries, intent: [...(queries.intent ?? []), settings] }];
    return { ...android, modResults };
  });

export default withLocationSettingsQuery;
