// Starts the local service and prints its addresses.
import { BIKE_DRIVER_PHONE, CAR_DRIVER_PHONE, FIRST_PIN, RIDER_PHONE } from './base/accounts.ts';
import { startService } from './startService.ts';

// Fires only for a process started with an IPC channel; from a terminal it has no effect.
process.once('disconnect', () => process.exit()); // a test run has started this process, and has ended

const port = Number(process.env.PORT ?? 4000);

try {
  await startService(port);
} catch (error) {
  // The error's own port wins, since the one in use may be a neighbour of the chosen port.
  const { code, port: taken = port } = error as { code?: string; port?: number };
  if (code !== 'EADDRINUSE') throw error;
  // Suggests a port 100 higher, 4100 for 4000, which moves the apps' ports along with it.
  console.error(`Port ${taken} is in use: stop the program that uses it, or choose another with PORT=${port + 100}.`);
  process.exit(1);
}

console.log(`
  Both phones   http://localhost:${port}
  Rider app     http://localhost:${port + 1}   ${RIDER_PHONE}
  Driver app    http://localhost:${port + 2}   ${BIKE_DRIVER_PHONE} (motorbike), ${CAR_DRIVER_PHONE} (car)

  The PIN of every account and every one-time code is ${FIRST_PIN}.
  Without a camera, drivers get past their selfie at http://localhost:${port + 2}/?set.simulatorCameraBypass=true
`);
