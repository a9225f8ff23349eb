// Writes the notification sound, two soft bell tones: `node scripts/makeNotifySound.ts`.
import { mkdirSync, writeFileSync } from 'node:fs';

const RATE = 22_050;
const SECONDS = 0.9;
const tones = [
  { start: 0, hertz: 783.99 },
  { start: 0.14, hertz: 1174.66 },
];
const partials = [
  { ratio: 1, share: 0.62, fade: 5 },
  { ratio: 2, share: 0.22, fade: 8 },
  { ratio: 3.01, share: 0.1, fade: 13 },
];

const samples = Int16Array.from({ length: RATE * SECONDS }, (_, index) => {
  const time = index / RATE;
  const level = tones.reduce((sum, tone) => sum + bell(time - tone.start, tone.hertz), 0);
  const ending = Math.min(1, (SECONDS - time) / 0.05);
  return Math.round(level * ending * 0.55 * 32_767);
});

function bell(time: number, hertz: number) {
  if (time < 0) return 0;
  const attack = Math.min(1, time / 0.006);
  return partials.reduce(
    (sum, { ratio, share, fade }) =>
      sum + share * attack * Math.exp(-time * fade) * Math.sin(2 * Math.PI * hertz * ratio * time),
    0,
  );
}

const header = Buffer.alloc(44);
header.write('RIFF', 0);
header.writeUInt32LE(36 + samples.byteLength, 4);
header.write('WAVEfmt ', 8);
header.writeUInt32LE(16, 16);
header.writeUInt16LE(1, 20); // PCM
header.writeUInt16LE(1, 22); // one channel
header.writeUInt32LE(RATE, 24);
header.writeUInt32LE(RATE * 2, 28);
header.writeUInt16LE(2, 32);
header.writeUInt16LE(16, 34);
header.write('data', 36);
header.writeUInt32LE(samples.byteLength, 40);

mkdirSync('assets/sounds', { recursive: true });
writeFileSync('assets/sounds/notify.wav', Buffer.concat([header, Buffer.from(samples.buffer)]));
