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

/** Whether the installed build is good enough for who is signed in: asked at sign-in and on each return to the app. */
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

/** A first check that the app waits for, then one in the background at each return. Answers "stop". */
function checkBuild(audience: AppUpdateAudience, onAnswer: (outdated: boolean) => void): () => void {
  let latest = 0; // a check overtaken by a newer one says nothing any more
  let blocking = true;

  const check = async () => {
    latest += 1;
    const number = latest;
    accessDiag('AD06', 'update_check_start', { required: blocking });
    const early = isStartingUp() ? takeEarlyUpdateAnswer() : undefined;
    const config = await (early ?? fetchAppUpdateConfig({ force: blocking })).catch(() => null);
    if (number !== latest) return;

    const outdated = config !== null && requiresAppUpdate(config, audience, parseNativeBuild(appInfo.nativeBuild));
    const required = outdated && storeTargets() !== null; // a card without a way to the store would be a trap
    if (config)
      accessDiag('AD06', 'update_check_done', {
        required,
        reason: outdated && !required ? 'missing_store_target' : undefined,
      });
    else accessDiag('AD06', 'update_check_failed');
    if (config || blocking) onAnswer(required); // no answer at sign-in lets the user in, later it changes nothing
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
