import { useCallback, useEffect, useRef, useState } from 'react';

interface Run {
  owner: string;
  completion: Promise<void>;
}

/**
 * The pull-to-refresh of one screen. `owner` names whose data is shown (account, section):
 * a refresh of another owner neither joins this one nor touches its spinner.
 */
export function usePullToRefresh(owner: string) {
  const run = useRef<Run | null>(null);
  const [refreshingOwner, setRefreshingOwner] = useState<string | null>(null);

  const resetPullRefresh = useCallback(() => {
    run.current = null;
    setRefreshingOwner(null);
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of the owner ends its refresh
  useEffect(() => resetPullRefresh, [owner, resetPullRefresh]);

  /** A second pull joins the refresh that is running. */
  const runPullRefresh = useCallback(
    (task: () => Promise<unknown>): Promise<void> => {
      if (run.current?.owner === owner) return run.current.completion;
      const isCurrent = () => run.current === started;
      const refresh = async () => {
        await null; // a reset within the same step still prevents the task
        if (!isCurrent()) return;
        try {
          await task();
        } finally {
          if (isCurrent()) resetPullRefresh();
        }
      };
      const started: Run = { owner, completion: refresh() };
      run.current = started;
      setRefreshingOwner(owner);
      return started.completion;
    },
    [owner, resetPullRefresh],
  );

  return { pullRefreshing: refreshingOwner === owner, runPullRefresh, resetPullRefresh };
}
