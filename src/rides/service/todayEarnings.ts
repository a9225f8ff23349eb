import { apiClient } from '@/core/api/apiClient';
import { createMemoryReadCache } from '@/core/api/memoryReadCache';

const earnings = createMemoryReadCache<unknown>(30_000);

/** What the driver earned today. */
export function driverTodayEarnings(options?: { force?: boolean }): Promise<unknown> {
  return earnings.get(async () => (await apiClient.get<unknown>('/rides/driver/today-earnings')).data, options);
}

/** To be called after each step that earns money. */
export const invalidateDriverTodayEarnings = (): void => earnings.clear();
