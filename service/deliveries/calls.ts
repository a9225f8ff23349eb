// The calls under /deliveries. Apps must name the version of the records that they know.
import type { FastifyRequest } from 'fastify';
import { z } from 'zod';
import { type Methods, type Routes, refuseFaulty, type SignedIn } from '../base/routes.ts';

const VERSION = '4';

/** A text that a user has typed. The app must trim it. */
export const typedText = (min: number, max: number) =>
  z
    .string()
    .min(min)
    .max(max)
    .refine((text) => text === text.trim(), 'Texts are sent trimmed.');

/** Like `Routes`, for calls that must have the version in their header. */
export const deliveryCalls = ({ signedIn, rider, driver }: Routes) => ({
  signedIn: versioned(signedIn),
  rider: versioned(rider),
  driver: versioned(driver),
});

function versioned(methods: Methods<SignedIn>): Methods<SignedIn> {
  const checking =
    (add: Methods<SignedIn>['get']): Methods<SignedIn>['get'] =>
    (path, schemas, handle) =>
      add(path, schemas, (call) => {
        checkVersion(call.request);
        return handle(call);
      });
  const { get, post, put, patch, delete: remove } = methods;
  return {
    get: checking(get),
    post: checking(post),
    put: checking(put),
    patch: checking(patch),
    delete: checking(remove),
  };
}

function checkVersion(request: FastifyRequest) {
  if (request.headers['x-delivery-version'] !== VERSION) {
    refuseFaulty(request, `The header X-Delivery-Version must be ${VERSION}.`);
  }
}
