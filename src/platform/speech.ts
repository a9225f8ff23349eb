import { requireNativeModule } from 'expo';

interface Voice {
  prepare(): Promise<boolean>;
  speak(text: string): Promise<boolean>;
  stop(): Promise<void>;
}

const voice = requireNativeModule<Voice>('Speech'); // Defined in `modules/speech`.

let latest = 0; // Counts sentences and stops, so that a later one replaces a sentence that still waits for the voice.
let preparing: Promise<boolean> | null = null;

/** Says a Vietnamese sentence, and interrupts the former one. */
export async function speak(text: string): Promise<void> {
  const turn = ++latest;
  if (await voice.speak(text)) return;
  // This is the first sentence, or Android has ended the voice to save memory or to update it.
  preparing ??= voice.prepare().finally(() => {
    preparing = null;
  });
  if ((await preparing) && turn === latest) await voice.speak(text);
}

export function stopSpeaking(): Promise<void> {
  latest++;
  return voice.stop();
}
