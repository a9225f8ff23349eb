// On pages without https, browsers have neither `crypto.randomUUID` nor `crypto.subtle`.
import { bytesToHex } from './bytes';

export function randomUUID(): string {
  const bytes = randomBytes(16);
  bytes[6] = ((bytes[6] ?? 0) & 0x0f) | 0x40; // Marks version 4.
  bytes[8] = ((bytes[8] ?? 0) & 0x3f) | 0x80; // Marks the variant of the standard.
  return bytesToHex(bytes).replace(/^(.{8})(.{4})(.{4})(.{4})(.{12})$/, '$1-$2-$3-$4-$5');
}

export function randomBytes(count: number): Uint8Array {
  return crypto.getRandomValues(new Uint8Array(count));
}

export async function sha256Hex(text: string): Promise<string> {
  return bytesToHex(await sha256(text));
}

export async function sha256Base64(text: string): Promise<string> {
  return btoa(String.fromCharCode(...(await sha256(text))));
}

async function sha256(text: string): Promise<Uint8Array> {
  const hashes = await import('@noble/hashes/sha2.js'); // Loaded later, because the first screen does not need it.
  return hashes.sha256(new TextEncoder().encode(text));
}
