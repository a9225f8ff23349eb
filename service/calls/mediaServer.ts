// Access to the room of a call. The service has no media server, but can sign tokens for one that a setting names.
import { createHmac } from 'node:crypto';
import { z } from 'zod';
import type { Account } from '../base/accounts.ts';

/** A LiveKit server, as `livekit-server --dev` prints it. */
export const mediaServer = z.strictObject({ url: z.url(), apiKey: z.string().min(1), apiSecret: z.string().min(1) });

const TOKEN_LIFETIME_SEC = 2 * 3_600; // longer than any call

/** Address and token of the room. Without a media server they lead nowhere, and browsers use a silent stand-in. */
export function admissionTo(callId: string, account: Account, server: z.infer<typeof mediaServer> | null) {
  if (!server) return { url: 'wss://media.invalid', token: `${callId}.${account.role}` };
  const nowSec = Math.floor(Date.now() / 1_000); // the media server has a clock of its own
  return {
    url: server.url,
    token: signedToken(server.apiSecret, {
      iss: server.apiKey,
      sub: account.id,
      nbf: nowSec - 60,
      exp: nowSec + TOKEN_LIFETIME_SEC,
      video: {
        room: callId,
        roomJoin: true,
        canSubscribe: true,
        canPublishSources: ['microphone'],
        canPublishData: false,
      },
    }),
  };
}

function signedToken(secret: string, claims: object) {
  const content = [{ alg: 'HS256', typ: 'JWT' }, claims].map(encoded).join('.');
  return `${content}.${createHmac('sha256', secret).update(content).digest('base64url')}`;
}

const encoded = (part: object) => Buffer.from(JSON.stringify(part)).toString('base64url');
