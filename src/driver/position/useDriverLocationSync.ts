import { useEffect, useMemo } from 'react';
import type { DriverLocationSample } from '@/core/geo/locationFreshness';
import { useLatest } from '@/platform/useLatest';
import { createPositionReporter } from './positionReporter';

/** Reports the driver's position while `enabled`, without redrawing anything. Each `account` has its own reporter. */
export function useDriverLocationSync(
  enabled: boolean,
  account: string | null,
  onAvailability?: (isAvailable: boolean) => void,
  onFix?: (fix: DriverLocationSample) => void,
) {
  const latest = useLatest({ onAvailability, onFix });
  // biome-ignore lint/correctness/useExhaustiveDependencies: one reporter for each account
  const reporter = useMemo(
    () =>
      createPositionReporter({
        onAvailability: (isAvailable) => latest.current.onAvailability?.(isAvailable),
        onFix: (fix) => latest.current.onFix?.(fix),
      }),
    [account, latest],
  );
  const isReporting = enabled && account !== null;
  useEffect(() => (isReporting ? reporter.start() : undefined), [isReporting, reporter]);

  const { pushLocation, refreshLocation } = reporter;
  return { pushLocation, refreshLocation };
}
