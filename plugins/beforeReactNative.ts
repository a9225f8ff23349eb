import { CodeGenerator, type ConfigPlugin, withMainApplication } from 'expo/config-plugins';

/** A plugin that runs some Kotlin in `MainApplication.kt` before React Native loads. */
export function beforeReactNative(tag: string, kotlin: string): ConfigPlugin {
  return (config) =>
    withMainApplication(config, (app) => {
      app.modResults.contents = CodeGenerator.mergeContents({
        src: app.modResults.contents,
        newSrc: kotlin,
        tag,
        anchor: /loadReactNative\(this\)/,
        offset: 0, // the line before the anchor
        comment: '//',
      }).contents;
      return app;
    });
}
