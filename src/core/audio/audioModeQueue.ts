let lastChange: Promise<unknown> = Promise.resolve(); // never fails

/**
 * Changes the phone's audio mode, after all earlier changes have ended. `shouldApply` is asked just before. Returns
 * whether the mode was applied.
 */
export function configureAudioMode<Mode>(
  apply: (mode: Mode) => Promise<unknown>,
  mode: Mode,
  shouldApply: () => boolean = () => true,
): Promise<boolean> {
  const change = lastChange.then(async () => {
    if (!shouldApply()) return false;
    await apply(mode);
    return true;
  });
  lastChange = change.catch(() => {});
  return change;
}

/** Resolves once every change asked for so far has run. */
export async function waitForAudioModeChanges(): Promise<void> {
  await lastChange;
}
