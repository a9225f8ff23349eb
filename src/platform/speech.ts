import * as Speech from 'expo-speech';

let latest = 0; // a stop also overtakes a sentence that still waits for the one before to end

/** Says a Vietnamese sentence in place of what is being said. */
export async function speak(text: string): Promise<void> {
  const turn = ++latest;
  await Speech.stop();
  if (turn !== latest) return;
  Speech.speak(text, { language: 'vi', rate: 0.95 }); // with "vi-VN" the package silently takes the phone's language
}

export function stopSpeaking(): Promise<void> {
  latest++;
  return Speech.stop();
}
