// `crypto.randomUUID` and `crypto.subtle` are missing on pages without https.
import { bytesToHex } from './bytes';

export function randomUUID(): string {
  const bytes = randomBytes(16);
  bytes[6] = ((bytes[6] ?? 0) & 0x0f) | 0x40; // version 4
  bytes[8] = ((bytes[8] ?? 0) & 0x3f) | 0x80; // variant of the standard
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
  const hashes = await import('@noble/hashes/sha2.js'); // not needed for a first screen
  return hashes.sha256(new TextEncoder().encode(text));
}
