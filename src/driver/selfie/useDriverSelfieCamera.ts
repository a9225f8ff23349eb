/*
 * Follows the front camera from the question for permission to its ready signal, and turns what
 * goes wrong into one message for the screen. The wait for the start begins only when permission
 * is granted and a front camera exists. The caller has to report back through `onReady` and
 * `onError`, because the hook does not watch the camera itself.
 */
import { useEffect, useState } from 'react';
import { beginAccessStep } from '@/core/diagnostics/accessDiagnostics';
import { faceCameraAllowed, useHasFrontCamera } from '@/platform/faceCamera';
import { openAppSettings } from '@/platform/links';
import { logWarning } from '@/platform/log';
import { requestCameraAccess } from '@/ui/photos/cameraPermission';

const ANSWER_LIMIT_MS = 10_000;
const START_LIMIT_MS = 10_000;

/** `error`: the phone could not be asked. */
type CameraPermission = 'checking' | 'granted' | 'denied' | 'error';

/** The front camera of one scan: whether it may be used, whether it runs, and what is wrong with it. */
export function useDriverSelfieCamera(active: boolean, bypass: boolean) {
  const access = useCameraPermission(active);
  const hasFrontCamera = useHasFrontCamera();
  const [isReady, setIsReady] = useState(false);
  const [failure, setFailure] = useState<string | null>(null);
  const isAllowed = access.permission === 'granted';

  // Becoming ready, failing or turning inactive makes this false, and the cleanup of the effect
  // then stops the timer and closes the diagnostic step.
  const isStarting = active && isAllowed && hasFrontCamera && !isReady && !failure;
  useEffect(() => {
    if (!isStarting || bypass) return;
    const end = beginAccessStep('AD05', 'camera_start');
    const timer = setTimeout(() => setFailure('Không mở được camera. Vui lòng quét lại.'), START_LIMIT_MS);
    return () => {
      clearTimeout(timer);
      end('ended');
    };
  }, [isStarting, bypass]);

  // A refusal gives no message here; the caller can tell it from `permission`.
  const problem = () => {
    if (access.permission === 'error') return 'Không mở được quyền camera. Vui lòng thử lại.';
    if (!isAllowed) return null;
    return hasFrontCamera ? failure : 'Không tìm thấy camera trước.';
  };

  return {
    ...access,
    hasFrontCamera,
    isReady,
    problem: problem(),
    onReady() {
      // A camera that starts after the time limit still counts, and its failure message is
      // withdrawn.
      setIsReady(true);
      setFailure(null);
    },
    onError(code: string, message: string) {
      logWarning('driver-liveness', 'camera failed:', { code, message });
      setIsReady(false);
      setFailure('Camera gặp lỗi. Vui lòng quét lại.');
    },
  };
}

/** Asks once by itself. If the driver changes the permission in the settings, it counts when they come back. */
function useCameraPermission(active: boolean) {
  const [permission, setPermission] = useState<CameraPermission>(() => (faceCameraAllowed() ? 'granted' : 'checking'));
  // Null means that there is nothing to ask, because access was already granted at the first
  // render.
  const [question, setQuestion] = useState(permission === 'granted' ? null : { automatic: true });

  useEffect(() => {
    if (!active || !question) return;
    const end = beginAccessStep('AD05', 'camera_permission');
    let isWaiting = true;
    const timer = setTimeout(() => setPermission('error'), ANSWER_LIMIT_MS); // a later answer still counts
    const settle = (answer: CameraPermission) => {
      if (!isWaiting) return;
      clearTimeout(timer);
      setPermission(answer);
      end(answer);
    };
    requestCameraAccess(() => isWaiting, question.automatic).then(
      (granted) => settle(granted ? 'granted' : 'denied'),
      () => settle('error'),
    );
    // From here on, an answer to this question is dropped, so it cannot overwrite the state of a
    // later one.
    return () => {
      isWaiting = false;
      clearTimeout(timer);
    };
  }, [active, question]);

  return {
    permission,
    requestPermission() {
      setPermission('checking');
      // A new object each time makes the effect run again, even if the question before was of the
      // same kind.
      setQuestion({ automatic: false });
    },
    openSettings: () => openAppSettings().catch(() => setPermission('error')),
  };
}
