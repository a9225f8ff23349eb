import { spawnSync } from 'node:child_process';
import { globSync, statSync } from 'node:fs';
import { join } from 'node:path';

/** The size in kB of the bytecode that a phone loads. `root` replaces the app's root component. */
export function phoneCodeSize(variant: 'rider' | 'driver', root?: string): number {
  const folder = `dist/bench/android-${root ? 'empty' : variant}`;
  const { status, stdout, stderr } = spawnSync(
    process.execPath,
    ['node_modules/expo/bin/cli', 'export', '--platform', 'android', '--output-dir', folder],
    {
      encoding: 'utf8',
      env: { ...process.env, ...(root && { APP_ROOT: root }), APP_VARIANT: variant, EXPO_NO_TELEMETRY: '1', CI: '1' },
    },
  );
  if (status !== 0) throw new Error(`The build for Android failed.\n${stdout}${stderr}`);
  const bytes = globSync('**/*.hbc', { cwd: folder }).reduce((sum, file) => sum + statSync(join(folder, file)).size, 0);
  return bytes / 1000;
}
