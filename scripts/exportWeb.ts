import { spawnSync } from 'node:child_process';
import { copyMapWorker } from './mapWorker.ts';

/** Exports a browser build into `folder`; `root` names another root component than the app's own. */
export function exportWeb(folder: string, root?: string) {
  const startedAt = performance.now();
  copyMapWorker();
  const expo = spawnSync(
    process.execPath,
    ['node_modules/expo/bin/cli', 'export', '--platform', 'web', '--output-dir', folder],
    {
      encoding: 'utf8',
      env: {
        ...process.env,
        ...(root ? { APP_ROOT: root } : {}),
        EXPO_PUBLIC_APP_VARIANT: 'both',
        APP_ENV: 'local',
        EXPO_NO_TELEMETRY: '1',
        CI: '1',
      },
    },
  );
  if (expo.status !== 0) {
    console.error(`${expo.stdout}${expo.stderr}\nThe browser build failed: see the lines above.`);
    process.exit(1);
  }
  return (performance.now() - startedAt) / 1000;
}
