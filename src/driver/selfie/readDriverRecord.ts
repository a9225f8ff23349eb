/*
 * Fetches the driver's profile with a limit of 15 seconds, handing `getMe` the signal that
 * `requestWithDeadline` supplies.
 */
import { requestWithDeadline } from '@/core/api/requestWithDeadline';
import type { DriverProfile } from '@/rides/service/driverProfile';
import { driverService } from '@/rides/service/driverService';

export const readDriverRecord = (signal: AbortSignal): Promise<DriverProfile> =>
  requestWithDeadline((limit) => driverService.getMe({ signal: limit }), 15_000, signal, {
    diagnosticOperation: 'verification_profile',
  });
