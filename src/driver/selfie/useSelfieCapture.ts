/*
 * Runs a face scan from the awaited nod to the sent selfie. Faces from the camera advance the nod
 * state, and a finished nod, the time limit, a failed detector or the caller starts `capture`. The
 * controller in `attempt` is the lock between these: it is set before anything is awaited, and
 * only a failure releases it. What an attempt has achieved stays in `progress`, so the next one
 * goes on from there.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { extractFormError } from '@/core/api/apiErrors';
import { steadyNow } from '@/core/clock/steadyNow';
import { markActionConnectionFailure } from '@/core/network/actionFailures';
import { appState } from '@/platform/appState';
import type { FaceAngles, FaceCameraHandle } from '@/platform/faceCamera';
import { logWarning } from '@/platform/log';
import type { DriverProfile } from '@/rides/service/driverProfile';
import { advanceNodState, type FaceFrame, initialNodState, type NodState } from './nodLiveness';
import { runSelfieAttempt, type SelfieProgress } from './selfieAttempt';

/** How long the driver has for the nod. After that, the photo is taken without it. */
const NOD_LIMIT_MS = 8_000;

/** `unfinished`: the server has the selfie, but this phone could not note it. */
type CaptureStep = 'nod' | 'photo' | 'sending' | 'unfinished';

interface SelfieScanState {
  driverId: string;
  driver: DriverProfile | null;
  /** The driver is looking at this screen. */
  active: boolean;
  cameraReady: boolean;
  bypass: boolean;
  onVerified: (driver: DriverProfile) => void;
}

/** Waits for the nod, takes the photo and sends it. One attempt at a time; it ends when the component unmounts. */
export function useSelfieCapture(scan: SelfieScanState) {
  const { driverId, driver, active, cameraReady, bypass, onVerified } = scan;
  const camera = useRef<FaceCameraHandle>(null);
  const nod = useRef(initialNodState());
  // Kept through failed attempts. `driver` is taken from the first render only.
  const progress = useRef<SelfieProgress>({ driver, confirmed: null });
  const attempt = useRef<AbortController>(null);
  const detectorFailed = useRef(false);

  const [phase, setPhase] = useState<NodState['phase']>('ALIGN');
  const [step, setStep] = useState<CaptureStep>('nod');
  const [wasTried, setWasTried] = useState(false);
  const [failure, setFailure] = useState<string | null>(null);

  useEffect(() => () => attempt.current?.abort(), []);

  const takePhoto = async () => {
    if (!camera.current) throw new Error('The camera is gone.');
    return camera.current.takePhoto();
  };

  const capture = async (source: 'camera' | 'simulator' = 'camera') => {
    if (attempt.current || !active || appState() !== 'active') return;
    const own = new AbortController();
    attempt.current = own;
    setWasTried(true);
    setFailure(null);
    setStep(progress.current.confirmed ? 'sending' : 'photo');
    try {
      const verified = await runSelfieAttempt({
        driverId,
        progress: progress.current,
        source: source === 'simulator' ? source : takePhoto,
        onPhotoTaken: () => setStep('sending'),
        signal: own.signal,
      });
      // The lock stays set after a success, so no second attempt can follow.
      if (!own.signal.aborted) onVerified(verified);
    } catch (error) {
      if (own.signal.aborted) return;
      attempt.current = null;
      // A state left at DONE would start the next attempt with the very next frame, without a new
      // nod.
      nod.current = initialNodState();
      setPhase('ALIGN');
      setStep(progress.current.confirmed ? 'unfinished' : 'nod');
      markActionConnectionFailure(error); // an alert each time: the network notice comes only once a minute
      setFailure(extractFormError(error, 'Không hoàn tất được quét khuôn mặt. Hãy thử lại.'));
    }
  };

  // Sees the values of the latest render, so the timer need not restart when they change.
  const captureAfterLimit = useEffectEvent(() => void capture());
  // The clock starts only a first attempt, because `wasTried` stays true after a failure. If the
  // camera or the screen drops out during the wait, the eight seconds begin anew.
  const isNodAwaited = active && cameraReady && !wasTried && !bypass;
  useEffect(() => {
    if (!isNodAwaited) return;
    const timer = setTimeout(captureAfterLimit, NOD_LIMIT_MS);
    return () => clearTimeout(timer);
  }, [isNodAwaited]);

  return {
    camera,
    phase,
    step,
    isBusy: step === 'photo' || step === 'sending',
    failure,
    capture,
    onFaces(faces: FaceAngles[]) {
      if (!active || !cameraReady || attempt.current || progress.current.confirmed) return;
      nod.current = advanceNodState(nod.current, frameOf(faces));
      setPhase(nod.current.phase);
      // If `capture` turned back because the app was not active, the state stays DONE and the next
      // frame tries again.
      if (nod.current.phase === 'DONE') void capture();
    },
    onDetectorFailed(error: Error) {
      if (!cameraReady || detectorFailed.current) return;
      // Remembered for as long as the component is mounted, so repeated detector errors start no
      // further attempts.
      detectorFailed.current = true;
      logWarning('driver-liveness', 'face detector failed:', error);
      void capture();
    },
  };
}

const NO_ANGLES: FaceAngles = { pitch: Number.NaN, yaw: Number.NaN, roll: Number.NaN };

/**
 * Only the first face gives its angles. That is enough, since two or more faces restart the check
 * by their number alone, and none leaves angles that are not finite.
 */
const frameOf = (faces: FaceAngles[]): FaceFrame => ({
  ...(faces[0] ?? NO_ANGLES),
  faceCount: faces.length,
  sampledAtMs: steadyNow(),
});
