// Each Idempotency-Key makes one booking, however often a phone sends it.
import type { FastifyRequest } from 'fastify';
import { z } from 'zod';
import type { Account } from './accounts.ts';
import { refuseFaulty } from './routes.ts';
import { keep } from './state.ts';

const idempotencyKey = z.uuidv4().refine((key) => key === key.toLowerCase());

/** Remembers which record each key of an account has made. */
export function keyedBookings(name: string) {
  const state = keep(name, () => ({ made: new Map<string, { id: string; content: string }>() }));
  return {
    /** The id of the record that the request's key has made; undefined when it has made none. */
    find: (account: Account, request: FastifyRequest) => state.made.get(keyOf(account, request))?.id,

    /** Books and returns the new record's id. If the same request has booked before, returns the id of that record. */
    once(account: Account, request: FastifyRequest, body: unknown, book: () => string): string {
      const key = keyOf(account, request);
      const content = JSON.stringify(body);
      const known = state.made.get(key);
      if (known && known.content !== content) refuseFaulty(request, 'A changed booking needs a new Idempotency-Key.');
      if (known) return known.id;
      const id = book();
      state.made.set(key, { id, content });
      return id;
    },
  };
}

function keyOf(account: Account, request: FastifyRequest) {
  const key = idempotencyKey.safeParse(request.headers['idempotency-key']);
  if (!key.success) refuseFaulty(request, 'The header Idempotency-Key must be a UUID v4 in lower case.');
  return `${account.id} ${key.data}`;
}
