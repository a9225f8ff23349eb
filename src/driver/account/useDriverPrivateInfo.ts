import { useState } from 'react';
import { useDriverOnboarding } from '@/dossier/data/useDriverOnboarding';
import { useDriverPrivateProfile } from '@/dossier/data/useDriverPrivateProfile';

/** What the driver's personal page shows: their record, the private data and the dossier, read together. */
export function useDriverPrivateInfo() {
  const dossier = useDriverOnboarding(true);
  const record = useDriverPrivateProfile();
  const { driver, pending } = record;
  const busy = record.loading || record.refreshing || dossier.loading || dossier.refreshing;

  const failures = [record.accountError, record.privateError, record.requestsError, dossier.error].filter(Boolean);
  const failure = useSettled([...new Set(failures)].join('\n'), !busy);

  const refresh = () => void Promise.all([dossier.refresh(), record.refresh()]);
  const pullRefresh = () => void Promise.all([dossier.pullRefresh(), record.pullRefresh()]);
  return {
    dossier,
    record,
    busy,
    failure,
    editable: !busy && !failure && driver !== null && pending === null,
    refresh,
    pullRefresh,
    pullRefreshing: dossier.pullRefreshing || record.pullRefreshing,
  };
}

/** The last value that has settled: the way to try again keeps its place meanwhile. */
function useSettled<Value>(value: Value, isSettled: boolean): Value {
  const [settled, setSettled] = useState(value);
  if (isSettled && settled !== value) setSettled(value);
  return settled;
}
