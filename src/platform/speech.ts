import { requireNativeModule } from 'expo';

interface Voice {
  prepare(): Promise<boolean>;
  speak(text: string): Promise<boolean>;
  stop(): Promise<void>;
}

const voice = requireNativeModule<Voice>('Speech'); // of `modules/speech`

let latest = 0; // a stop also overtakes a sentence that still waits for the voice
let preparing: Promise<boolean> | null = null;

/** Says a Vietnamese sentence in place of what is being said. */
export async function speak(text: string): Promise<void> {
  const turn = ++latest;
  if (await voice.speak(text)) return;
  // It is the first sentence, or Android has ended the voice: for memory, or to update it.
  preparing ??= voice.prepare().finally(() => {
    preparing = null;
  });
  if ((await preparing) && turn === latest) await voice.speak(text);
}

export function stopSpeaking(): Promise<void> {
  latest++;
  return voice.stop();
}
