// Both apps with fast refresh, and the local service, which restarts when it is changed: `npm run dev`.
import { spawn } from 'node:child_process';
import { copyMapWorker } from './mapWorker.ts';

const port = Number(process.env.PORT ?? 4000);
const expoPort = port + 3;
copyMapWorker();

const processes = [
  spawn(process.execPath, ['node_modules/expo/bin/cli', 'start', '--port', String(expoPort)], {
    stdio: ['ignore', 'inherit', 'inherit'],
    env: { ...process.env, EXPO_PUBLIC_APP_VARIANT: 'both', APP_ENV: 'local', EXPO_NO_TELEMETRY: '1' },
  }),
  spawn(process.execPath, ['--watch', '--watch-preserve-output', 'service/main.ts'], {
    stdio: 'inherit',
    env: { ...process.env, PORT: String(port), EXPO_PORT: String(expoPort) },
  }),
];

// If one process ends, the other is stopped.
const stop = () => {
  for (const child of processes) child.kill();
};
for (const child of processes) {
  child.once('exit', (code) => {
    process.exitCode ||= code ?? 0;
    stop();
  });
}
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, stop);
