import { record } from './testDevice';

export async function speak(text: string): Promise<void> {
  record('spokenTexts', text);
}

export async function stopSpeaking(): Promise<void> {}
