/** One analysed picture of the camera. Angles are degrees, and not finite where the detector gave none. */
export interface FaceFrame {
  faceCount: number;
  pitch: number;
  yaw: number;
  roll: number;
  sampledAtMs?: number;
}

/** How far the driver has come: hold still, nod, done. */
export interface NodState {
  phase: 'ALIGN' | 'NOD' | 'DONE';
  completedNods: number;
  /** How the head is held at rest. */
  baselinePitch: number | null;
  stableFrames: number;
  /** Successive frames in which the head is away from its rest, to the same side. */
  movementFrames: number;
  movementDirection: -1 | 0 | 1;
  /** The farthest of these frames from the rest. */
  peakPitchDelta: number;
  /** Successive frames without one usable face. */
  invalidFrames: number;
  invalidSinceMs: number | null;
  lastSampleAtMs: number | null;
}

export const REQUIRED_NODS = 1;
/** How long the face may be lost before the check starts again. */
export const NOD_INVALID_GRACE_MS = 800;

const MAX_TURN = 18;
const STEADY_TOLERANCE = 6;
const STEADY_FRAMES = 5;
const LEAST_MOVEMENT = 6;
const MOVEMENT_FRAMES = 2;
const LEAST_PEAK = 12;
const ASSUMED_FRAME_MS = 100;

const NO_MOVEMENT = { movementFrames: 0, movementDirection: 0, peakPitchDelta: 0 } as const;

export const initialNodState = (): NodState => ({
  phase: 'ALIGN',
  completedNods: 0,
  baselinePitch: null,
  stableFrames: 0,
  ...NO_MOVEMENT,
  invalidFrames: 0,
  invalidSinceMs: null,
  lastSampleAtMs: null,
});

export const nodInstruction = (phase: NodState['phase']): string | null => (phase === 'DONE' ? null : 'Gật đầu xuống');

/** The state after one more frame. A frame that comes late or twice changes nothing. */
export function advanceNodState(state: NodState, frame: FaceFrame): NodState {
  if (state.phase === 'DONE') return state;
  const at = frame.sampledAtMs ?? (state.lastSampleAtMs ?? 0) + ASSUMED_FRAME_MS;
  if (!Number.isFinite(at) || (state.lastSampleAtMs !== null && at <= state.lastSampleAtMs)) return state;

  if (frame.faceCount > 1) return restart(at);
  if (!isUsable(frame)) return withoutFace(state, at);
  const seen = { ...state, invalidFrames: 0, invalidSinceMs: null, lastSampleAtMs: at };
  return state.phase === 'ALIGN' ? align(seen, frame.pitch, at) : followNod(seen, frame.pitch);
}

const restart = (at: number): NodState => ({ ...initialNodState(), lastSampleAtMs: at });

const isUsable = ({ faceCount, pitch, yaw, roll }: FaceFrame) =>
  faceCount === 1 && Math.abs(yaw) <= MAX_TURN && Math.abs(roll) <= MAX_TURN && Number.isFinite(pitch);

function withoutFace(state: NodState, at: number): NodState {
  const invalidSinceMs = state.invalidSinceMs ?? at;
  if (at - invalidSinceMs > NOD_INVALID_GRACE_MS) return restart(at);
  return { ...state, ...NO_MOVEMENT, invalidFrames: state.invalidFrames + 1, invalidSinceMs, lastSampleAtMs: at };
}

/** The baseline is the mean of the steady frames. */
function align(state: NodState, pitch: number, at: number): NodState {
  const { baselinePitch } = state;
  if (baselinePitch !== null && Math.abs(pitch - baselinePitch) > STEADY_TOLERANCE) {
    return { ...restart(at), baselinePitch: pitch, stableFrames: 1 };
  }
  const stableFrames = state.stableFrames + 1;
  const mean = baselinePitch === null ? pitch : (baselinePitch * state.stableFrames + pitch) / stableFrames;
  const phase = stableFrames >= STEADY_FRAMES ? 'NOD' : 'ALIGN';
  return { ...state, phase, baselinePitch: mean, stableFrames };
}

function followNod(state: NodState, pitch: number): NodState {
  const delta = pitch - (state.baselinePitch ?? 0);
  const distance = Math.abs(delta);
  if (distance < LEAST_MOVEMENT) return { ...state, ...NO_MOVEMENT };

  const movementDirection = delta > 0 ? 1 : -1;
  const goesOn = movementDirection === state.movementDirection;
  const movementFrames = goesOn ? state.movementFrames + 1 : 1;
  const peakPitchDelta = goesOn ? Math.max(state.peakPitchDelta, distance) : distance;
  const isNod = movementFrames >= MOVEMENT_FRAMES && peakPitchDelta >= LEAST_PEAK;
  return {
    ...state,
    movementFrames,
    movementDirection,
    peakPitchDelta,
    ...(isNod && { phase: 'DONE', completedNods: REQUIRED_NODS }),
  };
}
