/** Every secret of the apps. All else lies in `storage`, in plain text. */
export type SecretKey =
  | 'auth_token'
  | 'driver_direct_registration_attempt'
  | 'camera_draft'
  | '@zuvo:registration-phone-pending:v1'
  | '@zuvo:login-otp-pending:v1'
  | `@zuvo/contact-field/v1/${string}`
  | 'zuvo.driver.login.device';

/** The phone's key store: small values under plain keys. */
export interface SecretVault {
  read(key: string): Promise<string | null>;
  write(key: string, value: string): Promise<void>;
  remove(key: string): Promise<void>;
}

/** Some phones fail on values above a few kilobytes. */
const PART_BYTES = 2_000;

/**
 * Secrets of any length under any name. A short one is stored as `=` and its text. A long one lies in parts
 * `<key>.<stamp>.<i>`, which the head `+<stamp>:<count>` names once all of them are written.
 */
export function createSecretStore(vault: SecretVault) {
  const removeAll = async (keys: string[]) => {
    for (const key of keys) await vault.remove(key);
  };

  const get = async (name: SecretKey): Promise<string | null> => {
    const key = vaultKey(name);
    const head = await vault.read(key);
    if (head?.startsWith('=')) return head.slice(1);
    const { parts } = readHead(key, head);
    if (parts.length === 0) return null;
    const texts = await Promise.all(parts.map(vault.read));
    if (!texts.includes(null)) return texts.join('');
    // Either a part is lost, or the value was replaced while it was read.
    return (await vault.read(key)) === head ? null : get(name);
  };

  return {
    get,

    async set(name: SecretKey, value: string): Promise<void> {
      const key = vaultKey(name);
      const old = readHead(key, await vault.read(key));
      const texts = splitByBytes(value, PART_BYTES);
      if (texts.length === 1) {
        await vault.write(key, `=${value}`);
      } else {
        const stamp = old.stamp + 1;
        const parts = partKeys(key, stamp, texts.length);
        try {
          for (const [index, text] of texts.entries()) await vault.write(parts[index] as string, text);
          await vault.write(key, `+${stamp}:${texts.length}`);
        } catch (error) {
          await removeAll(parts).catch(() => undefined); // the old value stays; the first error tells more
          throw error;
        }
      }
      await removeAll(old.parts);
    },

    async remove(name: SecretKey): Promise<void> {
      const key = vaultKey(name);
      const { parts } = readHead(key, await vault.read(key));
      await vault.remove(key);
      await removeAll(parts);
    },
  };
}

function readHead(key: string, head: string | null): { stamp: number; parts: string[] } {
  const [, stamp, count] = /^\+(\d+):(\d+)$/.exec(head ?? '') ?? [];
  return stamp ? { stamp: Number(stamp), parts: partKeys(key, Number(stamp), Number(count)) } : { stamp: 0, parts: [] };
}

const partKeys = (key: string, stamp: number, count: number) =>
  Array.from({ length: count }, (_, index) => `${key}.${stamp}.${index}`);

/** The key store takes letters, digits, `.`, `-` and `_`. In any other name all else becomes `.` and two hex digits. */
export function vaultKey(name: string): string {
  if (/^[\w.-]+$/.test(name)) return name;
  return Array.from(new TextEncoder().encode(name), (byte) => {
    const sign = String.fromCharCode(byte);
    return /[\w-]/.test(sign) ? sign : `.${byte.toString(16).toUpperCase().padStart(2, '0')}`;
  }).join('');
}

/** At least one piece; no character is cut in two. */
function splitByBytes(text: string, limit: number): string[] {
  const pieces: string[] = [];
  let piece = '';
  let size = 0;
  for (const character of text) {
    const bytes = utf8Length(character);
    if (size + bytes > limit) {
      pieces.push(piece);
      piece = '';
      size = 0;
    }
    piece += character;
    size += bytes;
  }
  return [...pieces, piece];
}

function utf8Length(character: string): number {
  const code = character.codePointAt(0) ?? 0;
  return code < 0x80 ? 1 : code < 0x800 ? 2 : code < 0x10000 ? 3 : 4;
}
