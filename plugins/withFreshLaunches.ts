import { CodeGenerator, type ConfigPlugin, withMainActivity } from 'expo/config-plugins';

/**
 * Android starts an app that it has ended, or that is opened from the list of recent apps, with what had opened it first:
 * an old notification or link would act again each time. Where a new one comes along, it follows in `onNewIntent`, before
 * anybody can hear of it: it waits in the place of the old one.
 */
const withFreshLaunches: ConfigPlugin = (config) =>
  withMainActivity(config, (activity) => {
    const insertBefore = (anchor: RegExp, tag: string, newSrc: string) => {
      const src = activity.modResults.contents;
      activity.modResults.contents = CodeGenerator.mergeContents({
        src,
        newSrc,
        tag,
        anchor,
        offset: 0,
        comment: '//',
      }).contents;
    };
    insertBefore(
      /super\.onCreate\(/,
      'forget-old-launch',
      `    val isFromHistory = (intent.flags and android.content.Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY) != 0
    if (savedInstanceState != null || isFromHistory) setIntent(android.content.Intent(this, javaClass))`,
    );
    insertBefore(
      /override fun onCreate\(savedInstanceState: Bundle\?\)/,
      'keep-new-launch',
      `  override fun onNewIntent(intent: android.content.Intent) {
    setIntent(intent)
    super.onNewIntent(intent)
  }
`,
    );
    return activity;
  });

export default withFreshLaunches;
