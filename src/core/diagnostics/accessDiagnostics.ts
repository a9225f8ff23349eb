/*
 * Gives the app one shared diagnostics buffer and the functions that feed it with steps, app
 * states and the arrival at the home screen. Each of them reaches the buffer through
 * `accessBuffer`, which makes a switched-off one on first use unless an observer was set before.
 * The buffer is given `uploadBatch`, which posts a batch to the API and throws if it is not
 * accepted.
 */
import { appInfo } from '@/platform/appInfo';
import type { AppStateName } from '@/platform/appState';
import { APP_VARIANTS, type UserRole } from '../config/appVariant';
import { API_BASE_URL } from '../config/constants';
import {
  type AccessDiagnosticBatch,
  type AccessDiagnosticBuffer,
  type AccessFields,
  type AccessPoint,
  createAccessDiagnosticBuffer,
} from './accessBuffer';

const UPLOAD_LIMIT_MS = 2_000;

let buffer: AccessDiagnosticBuffer | undefined;

/** The one buffer of the app. It is switched off: nothing is recorded or sent. */
export function accessBuffer(): AccessDiagnosticBuffer {
  // Made on first use, not on loading: `newRunId` is a constant further down and could not be
  // called yet while the module loads.
  buffer ??= createAccessDiagnosticBuffer({ enabled: false, run: newRunId(), meta: accessMeta(), send: uploadBatch });
  return buffer;
}

export function setAccessDiagnosticObserver(observer: AccessDiagnosticBuffer): void {
  buffer = observer;
}

export function recordAccessDiagnostic(point: AccessPoint, event: string, fields: AccessFields = {}): void {
  accessBuffer().record(point, event, fields);
}

export const accessDiag = recordAccessDiagnostic;

/** Records a step's start; the returned function records its end, once. */
export function beginAccessStep(point: AccessPoint, stage: string, fields: AccessFields = {}) {
  // Read once at the start, so a step that began while recording was off never gets an end without
  // a start.
  let running = accessBuffer().active();
  if (running) accessDiag(point, 'step_start', { ...fields, stage });
  return (outcome: string, endFields: AccessFields = {}): void => {
    if (!running) return;
    running = false;
    // Stage and outcome come after the spread, so `endFields` cannot replace them.
    accessDiag(point, 'step_end', { ...endFields, stage, outcome });
  };
}

export function accessAppState(state: AppStateName): void {
  accessDiag('AD01', 'app_state', { state });
  // After a refused upload the buffer waits for a new event or for this return to the app.
  if (state === 'active') accessBuffer().resume();
}

/** The home screen is mounted: recording ends soon. */
export function accessEntryReady(role: UserRole): void {
  accessDiag('AD06', 'home_mounted', { role });
  accessBuffer().finishEntry();
}

/** The phone entry screen reports here; nothing of it is recorded. */
export function phoneEntryDiagnostic(_event: string, _fields: AccessFields): void {}

/**
 * The time in base 36 and up to ten random characters; `slice` starts at 2 to skip the leading
 * "0.".
 */
const newRunId = () => `r${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 12)}`;

/** Describes the build and the phone. A value of an unexpected form becomes "unknown". */
export function accessMeta(): Record<'bundle' | 'role' | 'version' | 'build' | 'os' | 'model', string> {
  // Null and undefined become an empty text, which fails each pattern below as they all need a
  // character. "1.4.2" passes as a version, "1.4.2-beta" becomes "unknown".
  const valid = (value: unknown, pattern: RegExp) => {
    const text = String(value ?? '');
    return pattern.test(text) ? text : 'unknown';
  };
  const bundles: (string | null)[] = Object.values(APP_VARIANTS).flatMap(({ bundleId }) => [
    bundleId,
    `${bundleId}.local`,
  ]);
  const bundle = (bundles.includes(appInfo.applicationId) && appInfo.applicationId) || 'unknown';
  // An unknown bundle also makes the role unknown; without that check it would be reported as a
  // rider's.
  return {
    bundle,
    role: bundle === 'unknown' ? bundle : bundle.includes('driver') ? 'driver' : 'rider',
    version: valid(appInfo.nativeVersion, /^[\d.]{1,20}$/),
    build: valid(appInfo.nativeBuild, /^\d{1,20}$/),
    os: valid(appInfo.apiLevel, /^[\d.]{1,24}$/),
    model: 'unknown', // Android does not report one
  };
}

async function uploadBatch(batch: AccessDiagnosticBatch): Promise<void> {
  const limit = new AbortController();
  const timer = setTimeout(() => limit.abort(), UPLOAD_LIMIT_MS);
  try {
    const answer = await fetch(`${API_BASE_URL}/diagnostics/access`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(batch),
      signal: limit.signal,
    });
    // `fetch` does not reject on an error status, so this throw is what tells the buffer that the
    // upload failed. Even a 200 counts as refused.
    if (answer.status !== 204) throw new Error(`diagnostics refused: ${answer.status}`);
  } finally {
    // Runs after failures too, so that no timer outlives its upload.
    clearTimeout(timer);
  }
}
