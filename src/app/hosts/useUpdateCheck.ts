import { useEffect, useState } from 'react';
import { useAppUpdateEntry } from '@/core/config/AppUpdateEntryProvider';
import {
  type AppUpdateAudience,
  appUpdateAudience,
  fetchAppUpdateConfig,
  parseNativeBuild,
  requiresAppUpdate,
  storeTargets,
} from '@/core/config/appUpdateRules';
import type { UserRole } from '@/core/config/appVariant';
import { takeEarlyUpdateAnswer } from '@/core/config/earlyUpdateCheck';
import { accessDiag } from '@/core/diagnostics/accessDiagnostics';
import { isStartingUp } from '@/core/popups/queuedAlert';
import { appInfo } from '@/platform/appInfo';
import { onAppState } from '@/platform/appState';

export type UpdateGate = 'inactive' | 'checking' | 'clear' | 'required';

/** Whether the build is new enough for the signed-in user. Checked at the sign-in and at each return to the app. */
export function useUpdateCheck(authenticated: boolean, role: UserRole): UpdateGate {
  const { driverCategory, setClearedAudience } = useAppUpdateEntry();
  const audience = authenticated ? appUpdateAudience(role, driverCategory) : null;
  const [answer, setAnswer] = useState<{ audience: AppUpdateAudience; outdated: boolean }>();

  useEffect(() => {
    if (!audience) return;
    const stop = checkBuild(audience, (outdated) => {
      setAnswer({ audience, outdated });
      setClearedAudience(outdated ? null : audience);
    });
    return () => {
      stop();
      setAnswer(undefined);
      setClearedAudience(null);
    };
  }, [audience, setClearedAudience]);

  if (!audience) return 'inactive';
  if (answer?.audience !== audience) return 'checking';
  return answer.outdated ? 'required' : 'clear';
}

/**
 * The app waits for the first check; later ones run in the background at each return. Returns the function that stops
 * this.
 */
function checkBuild(audience: AppUpdateAudience, onAnswer: (outdated: boolean) => void): () => void {
  let latest = 0; // Answers of checks that are not the latest are ignored.
  let blocking = true;

  const check = async () => {
    latest += 1;
    const number = latest;
    accessDiag('AD06', 'update_check_start', { required: blocking });
    const early = isStartingUp() ? takeEarlyUpdateAnswer() : undefined;
    const config = await (early ?? fetchAppUpdateConfig({ force: blocking })).catch(() => null);
    if (number !== latest) return;

    const outdated = config !== null && requiresAppUpdate(config, audience, parseNativeBuild(appInfo.nativeBuild));
    // A card that cannot open the store would leave the user stuck.
    const required = outdated && storeTargets() !== null;
    if (config)
      accessDiag('AD06', 'update_check_done', {
        required,
        reason: outdated && !required ? 'missing_store_target' : undefined,
      });
    else accessDiag('AD06', 'update_check_failed');
    // If the check at the sign-in fails, the user may go on. If a later one fails, nothing changes.
    if (config || blocking) onAnswer(required);
    blocking = false;
  };

  void check();
  const stopListening = onAppState((state) => {
    if (state === 'active' && !blocking) void check();
  });
  return () => {
    latest = Number.POSITIVE_INFINITY;
    stopListening();
  };
}
