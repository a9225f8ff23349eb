import { record } from './testDevice';

export async function speak(text: string): Promise<void> {
  record('spokenTexts', text);
  speechSynthesis.cancel();
  const sentence = new SpeechSynthesisUtterance(text);
  sentence.lang = 'vi-VN';
  sentence.rate = 0.95;
  speechSynthesis.speak(sentence);
}

export async function stopSpeaking(): Promise<void> {
  speechSynthesis.cancel();
}
