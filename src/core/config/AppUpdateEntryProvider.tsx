import { createContext, type ReactNode, useCallback, useContext, useMemo, useState } from 'react';
import type { AppUpdateAudience, DriverCategory } from './appUpdateRules';

/** What the update gate and the home screens tell each other. */
export interface AppUpdateEntry {
  /** Null until the driver's screens know the vehicle. */
  driverCategory: DriverCategory | null;
  markDriverEntryReady(category: DriverCategory): void;
  /** The audience for which the installed build is known to need no update. */
  clearedAudience: AppUpdateAudience | null;
  setClearedAudience(audience: AppUpdateAudience | null): void;
}

const EntryContext = createContext<AppUpdateEntry | null>(null);

/** Forgets its values when `account` changes. The children stay mounted. */
export function AppUpdateEntryProvider({ account, children }: { account: string; children?: ReactNode }) {
  const [driver, setDriver] = useState<{ account: string; category: DriverCategory }>();
  const [cleared, setCleared] = useState<{ account: string; audience: AppUpdateAudience | null }>();
  const driverCategory = driver?.account === account ? driver.category : null;
  const clearedAudience = cleared?.account === account ? cleared.audience : null;

  const markDriverEntryReady = useCallback((category: DriverCategory) => setDriver({ account, category }), [account]);
  const setClearedAudience = useCallback(
    (audience: AppUpdateAudience | null) =>
      setCleared((last) => (last?.account === account && last.audience === audience ? last : { account, audience })),
    [account],
  );
  const entry = useMemo<AppUpdateEntry>(
    () => ({ driverCategory, markDriverEntryReady, clearedAudience, setClearedAudience }),
    [driverCategory, markDriverEntryReady, clearedAudience, setClearedAudience],
  );
  return <EntryContext value={entry}>{children}</EntryContext>;
}

export function useAppUpdateEntry(): AppUpdateEntry {
  const entry = useContext(EntryContext);
  if (!entry) throw new Error('useAppUpdateEntry phải nằm trong AppUpdateEntryProvider.');
  return entry;
}
