import { useContext, useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { useAppUpdateEntry } from '@/core/config/AppUpdateEntryProvider';
import { appUpdateAudience } from '@/core/config/appUpdateRules';
import type { UserRole } from '@/core/config/appVariant';
import {
  isPermissionIntroductionBlocked,
  subscribePermissionIntroductionBlockers,
} from '@/core/permissions/introductionBlockers';
import { rememberPermissionIntroState } from '@/core/permissions/introductionState';
import { StartupScreenLayout } from '@/core/screen/startupLayout';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { isSignOutInProgress } from '@/core/session/sessionRevision';
import { appInfo } from '@/platform/appInfo';
import { appState, onAppState } from '@/platform/appState';
import { useLatest } from '@/platform/useLatest';
import { DevicePermissionDialog } from './DevicePermissionDialog';
import { driverPermissionIntro, riderPermissionIntro } from './introductionTexts';
import { type IntroductionAnswer, runDevicePermissionIntroduction } from './runIntroduction';

interface Props {
  role?: UserRole;
  /** The home screen is in front. */
  focused: boolean;
  /** The home screen has nothing of its own to show first. */
  enabled?: boolean;
  /** The introduction is over, or was not due. */
  onReady?: () => void;
}

/** Explains the phone's permissions on the home screen, once that is due and nothing else is open. */
export function DevicePermissionIntro({ role = 'rider', focused, enabled = true, onReady }: Props) {
  const isFree = useFreeScreen(role);
  const introduction = useIntroduction(role, focused && enabled && isFree, onReady);
  const { question } = introduction;
  const { description, items } = role === 'driver' ? driverPermissionIntro : riderPermissionIntro;

  return (
    <DevicePermissionDialog
      visible={question?.isOpen ?? false}
      description={description}
      items={items}
      locationSettingsHint={role === 'driver' && question ? settingsHint(question.needsSettings) : undefined}
      choice={question?.choice ?? null}
      onShow={introduction.onShow}
      onContinue={() => introduction.choose('continue')}
      onLater={() => introduction.choose('later')}
    />
  );
}

/** Whether start-up is over, this build is known to be good enough, and neither a modal nor the update card is open. */
function useFreeScreen(role: UserRole): boolean {
  const isStarting = useContext(StartupScreenLayout) !== null;
  const { driverCategory, clearedAudience } = useAppUpdateEntry();
  const audience = appUpdateAudience(role, driverCategory);
  const isBlocked = useSyncExternalStore(subscribePermissionIntroductionBlockers, isPermissionIntroductionBlocked);
  return !isStarting && !isBlocked && (audience === null || audience === clearedAudience);
}

/** The question in the dialog. It stays the same while the dialog fades away. */
interface Question {
  isOpen: boolean;
  needsSettings: boolean;
  choice: 'continue' | 'later' | null;
  isCurrent: () => boolean;
  answer: (answer: IntroductionAnswer) => void;
}

/** Runs the introduction while the screen allows it. After an interruption it starts from the beginning. */
function useIntroduction(role: UserRole, allowed: boolean, onReady?: () => void) {
  const [question, setQuestion] = useState<Question | null>(null);
  const account = useAuthStore(signedInAccount);
  const latestOnReady = useLatest(onReady);
  const isAskingSystem = useRef(false);
  const isAppOpen = useSyncExternalStore(onAppState, () => isOpen(isAskingSystem.current));
  const mayRun = allowed && isAppOpen;

  useEffect(() => {
    if (!mayRun || account === null) return;
    const run = new AbortController();
    const { signal } = run;
    const isSameAccount = () => signedInAccount(useAuthStore.getState()) === account && !isSignOutInProgress();
    const isCurrent = () => !signal.aborted && isOpen(isAskingSystem.current) && isSameAccount();

    const close = () => setQuestion((last) => last && { ...last, isOpen: false });

    const introduce = async () => {
      const outcome = await runDevicePermissionIntroduction({
        role,
        signal,
        current: isCurrent,
        onPhase(phase) {
          isAskingSystem.current = phase === 'native';
        },
        show: (needsSettings) =>
          new Promise((answer) => {
            signal.addEventListener('abort', () => answer(null));
            setQuestion({ isOpen: true, needsSettings, choice: null, isCurrent, answer });
          }),
        close,
      }).catch(() => 'done'); // if it fails, the home screen goes on without it
      if (outcome !== 'done' || !isCurrent()) return;
      isAskingSystem.current = false;
      latestOnReady.current?.();
    };
    void introduce();

    return () => {
      run.abort();
      isAskingSystem.current = false;
      close();
    };
  }, [mayRun, role, account, latestOnReady]);

  return {
    question,
    /** The dialog counts as seen once it is shown, even if something covers it before it is answered. */
    onShow() {
      if (question?.isCurrent()) void rememberPermissionIntroState(role, 'seen');
    },
    choose(choice: 'continue' | 'later') {
      if (!question?.isOpen || question.choice) return;
      setQuestion({ ...question, choice });
      question.answer(choice);
    },
  };
}

/** The app also counts as open while the system asks: its prompts and settings put the app into the background. */
const isOpen = (isAskingSystem: boolean) => isAskingSystem || appState() === 'active';

const FIRST_LEVEL_WITH_SETTINGS_PAGE = 30; // Android 11

function settingsHint(needsSettings: boolean): string | undefined {
  if (needsSettings) return 'Bạn có thể chỉnh vị trí trong Cài đặt → Quyền trên thiết bị.';
  if ((appInfo.apiLevel ?? 0) < FIRST_LEVEL_WITH_SETTINGS_PAGE) return undefined;
  return 'Nếu Android mở phần cài đặt quyền, chọn Cho phép mọi lúc để dùng vị trí nền.';
}
