/*
 * Feeds invented frames to the nod check and compares the state that comes out. A frame carries no
 * time unless a test sets one, and then counts as 100 ms after the one before. Tests that need a
 * rest already found start from one shared state, in which five level frames have fixed the
 * baseline at 0.
 */
import { expect, test } from '@jest/globals';
import { advanceNodState, type FaceFrame, initialNodState, type NodState } from './nodLiveness';

const face = (pitch: number, more: Partial<FaceFrame> = {}): FaceFrame => ({
  faceCount: 1,
  pitch,
  yaw: 0,
  roll: 0,
  ...more,
});
const see = (state: NodState, ...frames: FaceFrame[]) => frames.reduce(advanceNodState, state);
const steady = [0, 0, 0, 0, 0].map((pitch) => face(pitch));
/** The head at rest, looked at until 500 ms. */
const atRest = see(initialNodState(), ...steady);

// A nod needs two successive frames at least 6 degrees off on one side, one of them by 12 or more.
// So 12, 6 passes on the peak of its first frame, 7, 8 never gets far enough, -13 starts a new
// count, and 3 clears it.
test.each([
  // pitches after the rest, recognised
  [[7, 13], true],
  [[-7, -13], true],
  [[12, 6], true],
  [[7, 8], false],
  [[13, -13], false],
  [[13, 3, 13], false],
  [[13], false],
])('%j is a nod: %s', (pitches, recognised) => {
  const after = see(atRest, ...pitches.map((pitch) => face(pitch)));
  expect(after).toMatchObject({ phase: recognised ? 'DONE' : 'NOD', completedNods: recognised ? 1 : 0 });
});

test('the rest is found while the head stays within six degrees', () => {
  const held = see(initialNodState(), face(0), face(6));
  expect(held).toMatchObject({ baselinePitch: 3, stableFrames: 2 });
  expect(see(initialNodState(), face(0), face(6.5))).toMatchObject({ baselinePitch: 6.5, stableFrames: 1 });
});

// The loss begins at 1,000, so 1,800 is exactly at the limit and 1,801 is beyond it.
test('a lost face is forgiven for 800 ms, and interrupts the nod', () => {
  const lost = (sampledAtMs: number) => face(0, { faceCount: 0, sampledAtMs });
  const forgiven = see(atRest, face(13), lost(1_000), lost(1_500), lost(1_800));
  expect(forgiven).toMatchObject({ phase: 'NOD', baselinePitch: 0, movementFrames: 0 });
  expect(see(forgiven, lost(1_801))).toMatchObject({ phase: 'ALIGN', baselinePitch: null, lastSampleAtMs: 1_801 });
});

test.each([
  ['turned by 18 degrees', { yaw: 18 }, { phase: 'NOD', invalidFrames: 0 }],
  ['turned farther', { yaw: 18.1 }, { phase: 'NOD', invalidFrames: 1 }],
  ['without an angle', { roll: Number.NaN }, { phase: 'NOD', invalidFrames: 1 }],
  ['a second face', { faceCount: 2 }, { phase: 'ALIGN', lastSampleAtMs: 600 }],
])('a frame after the rest was found: %s', (_case, frame, expected) => {
  expect(see(atRest, face(0, frame))).toMatchObject(expected);
});

test('a frame that comes late changes nothing, and a finished check stays finished', () => {
  // 500 is the time of the last frame, and `toBe` demands the very same object, not an equal one.
  expect(see(atRest, face(13, { sampledAtMs: 500 }))).toBe(atRest);
  const done = see(atRest, face(13), face(13));
  expect(see(done, face(0, { faceCount: 2 }))).toBe(done);
});
