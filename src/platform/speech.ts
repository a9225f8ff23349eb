import * as Speech from 'expo-speech';

/** Says a Vietnamese sentence in place of what is being said. */
export async function speak(text: string): Promise<void> {
  await Speech.stop();
  Speech.speak(text, { language: 'vi', rate: 0.95 }); // with "vi-VN" the package silently takes the phone's language
}

export function stopSpeaking(): Promise<void> {
  return Speech.stop();
}
