// The tokens that tie a voucher check to the fare that was estimated.
import type { FastifyRequest } from 'fastify';
import { refuseFaulty } from '../base/routes.ts';

export const quoteFor = (vehicleType: string, fareVnd: number) => `${vehicleType}.${fareVnd}`;

/** Refuses a voucher check whose fare is not the one of its quote. Without a quote ("" or none) any fare is right. */
export function checkQuote(request: FastifyRequest, token: string | undefined, fareVnd: number) {
  if (token && !token.endsWith(`.${fareVnd}`)) {
    refuseFaulty(request, `The fare ${fareVnd} is not that of the quote ${token}.`);
  }
}
