import { accessDiag } from '@/core/diagnostics/accessDiagnostics';
import type { StartupReport } from '@/core/screen/startupLayout';
import { appState } from '@/platform/appState';

/** These screens report when they are ready. Any other screen is ready as soon as it is shown. */
const SELF_REPORTING = new Set([
  'Login',
  'RegistrationPhoneOtp',
  'RiderHome',
  'DriverDashboard',
  'DriverSelfieGate',
  'RiderBooking',
  'DriverRideRequest',
]);
/** If a drawn screen has no content after this time, it counts as ready. */
const CONTENT_LIMIT_MS = 6_000;

export type FirstScreenWatch = ReturnType<typeof watchFirstScreen>;

/** Passed to `onReady`. Tells whether the screen is still ready and the app still in front. */
export type StillReady = () => boolean;

/** Finds out when the first screen can be shown. Each change starts the check again, so `onReady` may come twice. */
export function watchFirstScreen(onReady: (stillReady: StillReady) => void) {
  const reports = new Map<string, 'ready' | 'layout'>();
  let route: { key: string; name: string } | null = null;
  let rootIsDrawn = false;
  let updateCardIsDrawn = false;
  let overdue = false;
  let stopped = false;
  let contentLimit: ReturnType<typeof setTimeout> | undefined;
  let cancelCheck = () => {};

  const isReady = () => {
    if (stopped || !route || !rootIsDrawn || appState() !== 'active') return false;
    if (updateCardIsDrawn) return true;
    if (route.name === 'RiderTabs') return false; // No tab is open yet.
    return overdue || reports.get(route.key) === 'ready' || !SELF_REPORTING.has(route.name);
  };

  const check = () => {
    cancelCheck();
    if (!isReady()) return;
    let cancelled = false;
    const stillReady = () => !cancelled && appState() === 'active';
    const cancelFrames = afterTwoFrames(() => {
      if (!stillReady()) return;
      accessDiag('AD01', 'startup_screen_laid_out', { route: route?.name });
      onReady(stillReady);
    });
    cancelCheck = () => {
      cancelled = true;
      cancelFrames();
    };
  };

  const limitContent = () => {
    clearTimeout(contentLimit);
    overdue = false;
    if (stopped || !route || reports.get(route.key) !== 'layout') return;
    contentLimit = setTimeout(() => {
      overdue = true;
      check();
    }, CONTENT_LIMIT_MS);
  };

  const report: StartupReport = (key, state) => {
    if ((reports.get(key) ?? null) === state) return;
    if (state) reports.set(key, state);
    else reports.delete(key);
    if (key !== route?.key) return;
    limitContent();
    check();
  };

  return {
    report,
    check,
    showsRoute(shown: { key: string; name: string } | null) {
      if (shown?.key === route?.key) return;
      route = shown;
      limitContent();
      check();
    },
    rootDrawn() {
      if (rootIsDrawn) return;
      rootIsDrawn = true;
      check();
    },
    /** The card that asks for an update covers all screens, so they need not be ready. */
    updateCardDrawn(drawn: boolean) {
      if (drawn === updateCardIsDrawn) return;
      updateCardIsDrawn = drawn;
      check();
    },
    stop() {
      stopped = true;
      cancelCheck();
      clearTimeout(contentLimit);
    },
  };
}

function afterTwoFrames(run: () => void): () => void {
  let frame = requestAnimationFrame(() => {
    frame = requestAnimationFrame(run);
  });
  return () => cancelAnimationFrame(frame);
}
