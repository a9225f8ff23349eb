// Photos of money that changed hands, and of incidents.
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import type { CodEvidence } from '@/delivery/model/codRecords';
import { timeText } from '../base/clock.ts';
import type { Role } from '../base/fields.ts';
import { refuse } from '../base/refusal.ts';
import { type Resource, refuseFaulty } from '../base/routes.ts';
import { keep } from '../base/state.ts';
import { receiveForm, sendPicture, storePicture } from '../base/uploads.ts';
import { deliveryCalls } from './calls.ts';
import { codOrderOf } from './codChanging.ts';
import type { Intent } from './codLedger.ts';

interface Photo extends CodEvidence {
  /** Null if the photo has been deleted. Its record stays. */
  path: string | null;
}

const state = keep('codEvidence', () => ({ photos: new Map<string, Photo[]>() })); // by order, latest last

const photosOf = (orderId: string) => state.photos.get(orderId) ?? [];
const photoOf = (orderId: string, id: string) => photosOf(orderId).find((photo) => photo.id === id);

export const evidenceOf = (orderId: string): CodEvidence[] => photosOf(orderId).map(recordOf);

const recordOf = ({ path, ...evidence }: Photo): CodEvidence => evidence;

/** Whether the photo exists and has not been deleted. */
export const isThere = (orderId: string, id: string) => photoOf(orderId, id)?.redactedAt === null;

/** Whether the driver took this photo for this step, after preparing it. */
export function isProofOf(orderId: string, { kind, createdAt }: Intent, id: string) {
  const photo = photoOf(orderId, id);
  return photo?.kind === kind && photo.actorRole === 'driver' && photo.createdAt >= createdAt && isThere(orderId, id);
}

const kinds = z.enum(['ADVANCE', 'COLLECT', 'RECOVER', 'REFUND', 'INCIDENT']);

export const codEvidence: Resource = {
  routes(routes) {
    const { signedIn } = deliveryCalls(routes);

    // This must not raise the order's version, because the driver confirms the step right after the photo.
    signedIn.post('/deliveries/:id/cod/evidence', {}, async ({ account, params, request }) => {
      const { content, fields } = await receiveForm(request);
      const kind = kinds.safeParse(fields.kind).data;
      if (kind === undefined) refuseFaulty(request, 'The form needs the kind of the photo before the file.');
      if (account.role === 'rider' && kind !== 'INCIDENT')
        refuseFaulty(request, 'Riders only send photos of incidents.');
      const { id: orderId } = codOrderOf(account, params.id);
      return recordOf(addPhoto(orderId, kind, account.role, storePicture('deliveries', content)));
    });

    // Apps load the picture without the version header of the other calls.
    routes.signedIn.get('/deliveries/:id/cod/evidence/:evidenceId', {}, ({ account, params, reply }) => {
      const { id: orderId } = codOrderOf(account, params.id);
      const picture = sendPicture(reply, photoOf(orderId, params.evidenceId)?.path ?? null);
      reply.header('Cache-Control', 'no-store'); // it may be deleted
      return picture;
    });
  },
};

export function addPhoto(orderId: string, kind: Photo['kind'], actorRole: Role, path: string) {
  const photo: Photo = { id: randomUUID(), kind, actorRole, createdAt: timeText(), redactedAt: null, path };
  state.photos.set(orderId, [...photosOf(orderId), photo]);
  return photo;
}

/** Deletes a photo and keeps its record. */
export function redact(orderId: string, id: string) {
  const photo = photoOf(orderId, id);
  if (!photo || photo.redactedAt !== null) refuse(409, 'There is no such photo.');
  photo.redactedAt = timeText();
  photo.path = null;
}
