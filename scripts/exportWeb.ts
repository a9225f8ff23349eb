import { spawnSync } from 'node:child_process';
import { copyMapWorker } from './mapWorker.ts';

/** Builds for the browser into `folder`. `root` replaces the app's root component. Returns the seconds that it took. */
export function exportWeb(folder: string, root?: string) {
  const startedAt = performance.now();
  try {
    copyMapWorker();
    runExpo(folder, root);
  } catch (error) {
    const { message } = error as Error;
    const isDiskFull = message.includes('ENOSPC');
    console.error(
      isDiskFull
        ? 'The disk is full: free some space, then start again.'
        : `${message}\nThe browser build failed: see the lines above.`,
    );
    process.exit(1);
  }
  return (performance.now() - startedAt) / 1000;
}

function runExpo(folder: string, root?: string) {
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
  if (expo.status !== 0) throw new Error(`${expo.stdout}${expo.stderr}`);
}
