import { CodeGenerator, type ConfigPlugin, withMainActivity } from 'expo/config-plugins';

/**
 * Makes each notification and link act once. If Android has ended the app, or if it is opened from the list of recent
 * apps, Android starts it again with the notification or link that had opened it first, which is removed here. If the
 * user has tapped a new one, `onNewIntent` gets it before JavaScript runs, so it is stored in place of the old one.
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
