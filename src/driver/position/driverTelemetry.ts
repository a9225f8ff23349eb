/** How often a driver's position is reported. On a trip it is reported more often, because the rider watches it. */
export const DRIVER_TELEMETRY = {
  idleHeartbeatMs: 60_000,
  idleMinMoveM: 50,
  activeMovingHeartbeatMs: 5_000,
  activeStationaryHeartbeatMs: 12_000,
  activeMinMoveM: 25,
  /** Less than this since the last report counts as standing still. */
  activeStationaryRadiusM: 8,
};

interface SinceLastPush {
  onTrip: boolean;
  elapsedMs: number;
  /** Undefined if there is no report to measure from. */
  distanceFromLastPushM?: number;
}

export function decideDriverTelemetryPush({ onTrip, elapsedMs, distanceFromLastPushM }: SinceLastPush) {
  const movedM = distanceFromLastPushM ?? Number.POSITIVE_INFINITY;
  const standsStill = movedM < DRIVER_TELEMETRY.activeStationaryRadiusM;
  const heartbeatMs = !onTrip
    ? DRIVER_TELEMETRY.idleHeartbeatMs
    : standsStill
      ? DRIVER_TELEMETRY.activeStationaryHeartbeatMs
      : DRIVER_TELEMETRY.activeMovingHeartbeatMs;
  const minMoveM = onTrip ? DRIVER_TELEMETRY.activeMinMoveM : DRIVER_TELEMETRY.idleMinMoveM;
  return { shouldPush: movedM >= minMoveM || elapsedMs >= heartbeatMs, heartbeatMs, minMoveM };
}
