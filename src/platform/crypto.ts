// Do not use the global `crypto` on phones: its UUIDs may come from `Math.random`. The package's `getRandomBytes` falls
// back to that in development, too.
import * as Crypto from 'expo-crypto';

/** Version 4, lower case. */
export function randomUUID(): string {
  return Crypto.randomUUID().toLowerCase();
}

export function randomBytes(count: number): Uint8Array {
  return Crypto.getRandomValues(new Uint8Array(count));
}

/** The hash of the UTF-8 bytes, in lower case. */
export async function sha256Hex(text: string): Promise<string> {
  const digest = await Crypto.digestStringAsync(Crypto.CryptoDigestAlgorithm.SHA256, text, {
    encoding: Crypto.CryptoEncoding.HEX,
  });
  return digest.toLowerCase();
}

export function sha256Base64(text: string): Promise<string> {
  return Crypto.digestStringAsync(Crypto.CryptoDigestAlgorithm.SHA256, text, {
    encoding: Crypto.CryptoEncoding.BASE64,
  });
}
