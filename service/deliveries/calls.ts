// The calls under /deliveries: only apps that know this version of the records may make them.
import type { FastifyRequest } from 'fastify';
import { z } from 'zod';
import { type Methods, type Routes, refuseFaulty, type SignedIn } from '../base/routes.ts';

const VERSION = '4';

/** What users typed is sent without the blanks around it. */
export const typedText = (min: number, max: number) =>
  z
    .string()
    .min(min)
    .max(max)
    .refine((text) => text === text.trim(), 'Texts are sent trimmed.');

/** The usual ways to declare calls, each of which wants the version in its header. */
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
