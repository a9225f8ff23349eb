/** One measured position of a trip. No two have the same time. */
export interface TravelSample {
  lat: number;
  lng: number;
  accuracy: number; // m
  sampledAt: number; // epoch ms, of the server's clock
}

export const MAX_PENDING_TRAVEL_SAMPLES = 600;
export const TRAVEL_UPLOAD_BATCH_SIZE = 30;
export const WORST_ACCURACY_M = 5_000;
const FUTURE_TOLERANCE_MS = 5_000;

/** Joins the lists, oldest first, without invalid samples and those later than `now`. Only the newest 600 stay. */
export function mergeTravelSamples(
  kept: readonly TravelSample[],
  added: readonly TravelSample[],
  now: number,
): TravelSample[] {
  const byTime = new Map<number, TravelSample>();
  for (const sample of [...kept, ...added]) if (isTravelSample(sample, now)) byTime.set(sample.sampledAt, sample);
  return [...byTime.values()].sort((a, b) => a.sampledAt - b.sampledAt).slice(-MAX_PENDING_TRAVEL_SAMPLES);
}

/** What still has to be sent when the server has `acknowledged`. */
export function acknowledgeTravelSamples(
  pending: readonly TravelSample[],
  acknowledged: readonly TravelSample[],
): TravelSample[] {
  const held = new Set(acknowledged.map(({ sampledAt }) => sampledAt));
  return pending.filter(({ sampledAt }) => !held.has(sampledAt));
}

/** Phones date positions by their own clock, which may be wrong. This corrects the times. */
export function onServerTime(samples: readonly TravelSample[], serverAheadMs: number): TravelSample[] {
  // In whole seconds, so that a sample that comes twice gets the same time.
  const lag = Math.round(serverAheadMs / 1_000) * 1_000;
  return samples.map((sample) => ({ ...sample, sampledAt: sample.sampledAt + lag }));
}

function isTravelSample(sample: unknown, now: number): sample is TravelSample {
  const { lat, lng, accuracy, sampledAt } = (sample ?? {}) as Partial<Record<keyof TravelSample, unknown>>;
  return (
    isWithin(lat, -90, 90) &&
    isWithin(lng, -180, 180) &&
    isWithin(accuracy, 0, WORST_ACCURACY_M) &&
    isWithin(sampledAt, 0, now + FUTURE_TOLERANCE_MS)
  );
}

const isWithin = (value: unknown, least: number, most: number) =>
  Number.isFinite(value) && (value as number) >= least && (value as number) <= most;
