// How a resource declares its calls. Schemas are strict: what the API reference does not allow is refused and printed.
import '@fastify/multipart';
import type { FastifyInstance, FastifyReply, FastifyRequest, HTTPMethods } from 'fastify';
import { z } from 'zod';
import { type Account, admit, lockedAccount } from './accounts.ts';
import { refuse } from './refusal.ts';
import { whileAnswering } from './sockets.ts';

type PathParameter<Path> = Path extends `${string}:${infer Name}/${infer Rest}`
  ? Name | PathParameter<`/${Rest}`>
  : Path extends `${string}:${infer Name}`
    ? Name
    : never;

interface Schemas<Body extends z.ZodType, Query extends z.ZodType> {
  body?: Body;
  query?: Query;
}

interface Call<Path extends string, Body extends z.ZodType, Query extends z.ZodType> {
  /** Undefined for a call without a body schema; such a call must not carry one. */
  body: z.output<Body>;
  query: z.output<Query>;
  params: Record<PathParameter<Path>, string>;
  request: FastifyRequest;
  /** For an answer other than 200 with JSON: set status or type here, then return the content. */
  reply: FastifyReply;
}

/** Returns the JSON body; null is a body, too. Undefined is answered with 204 and no body. */
type Handler<Path extends string, Body extends z.ZodType, Query extends z.ZodType, Caller> = (
  call: Call<Path, Body, Query> & Caller,
) => unknown;

type AddRoute<Caller> = <
  Path extends string,
  Body extends z.ZodType = z.ZodOptional<z.ZodNull>,
  Query extends z.ZodType = z.ZodObject,
>(
  path: Path,
  schemas: Schemas<Body, Query>,
  handle: Handler<Path, Body, Query, Caller>,
) => void;

export interface Methods<Caller> {
  get: AddRoute<Caller>;
  post: AddRoute<Caller>;
  put: AddRoute<Caller>;
  patch: AddRoute<Caller>;
  delete: AddRoute<Caller>;
}

export interface SignedIn {
  account: Account;
  token: string;
}

export interface Routes {
  /** Public calls; they carry no token. */
  anyone: Methods<object>;
  /** Calls that carry a token when the app holds one. */
  guest: Methods<Partial<SignedIn>>;
  signedIn: Methods<SignedIn>;
  rider: Methods<SignedIn>;
  driver: Methods<SignedIn>;
  /** Controls of tests, under `/__local`. */
  local: Methods<object>;
}

export interface Resource {
  routes(routes: Routes): void;
  /** Fills the state to start with, at start and after each reset. */
  seed?(): void;
}

export function routesOf(server: FastifyInstance): Routes {
  return {
    anyone: methods(server, (request) => {
      if (request.headers.authorization) refuseFaulty(request, 'This call is public: it must not carry a token.');
      return {};
    }),
    guest: methods(server, (request) => (request.headers.authorization ? signedIn(request) : {})),
    signedIn: methods(server, signedIn),
    rider: methods(server, (request) => signedIn(request, 'rider')),
    driver: methods(server, (request) => signedIn(request, 'driver')),
    local: methods(server, () => ({})),
  };
}

function methods<Caller>(server: FastifyInstance, identify: (request: FastifyRequest) => Caller): Methods<Caller> {
  const adding =
    (method: HTTPMethods): AddRoute<Caller> =>
    (path, schemas, handle) => {
      const { body = z.null().optional(), query = z.strictObject({}) } = schemas;
      server.route({
        method,
        url: path,
        handler: async (request, reply) => {
          const caller = identify(request);
          const call = {
            body: checked(request, body, request.isMultipart() ? undefined : request.body),
            query: checked(request, query, request.query),
            params: request.params,
            request,
            reply,
          };
          const accountId = (caller as Partial<SignedIn>).account?.id;
          const answer = await whileAnswering(reply.raw, accountId, () => handle({ ...call, ...caller } as never));
          if (reply.sent) return reply;
          if (answer === undefined) return reply.code(204).send();
          return reply.hasHeader('content-type') ? answer : reply.type('application/json').send(JSON.stringify(answer));
        },
      });
    };
  return {
    get: adding('GET'),
    post: adding('POST'),
    put: adding('PUT'),
    patch: adding('PATCH'),
    delete: adding('DELETE'),
  };
}

function signedIn(request: FastifyRequest, role?: Account['role']): SignedIn {
  const token = request.headers.authorization?.replace(/^Bearer /, '') ?? '';
  const admission = admit(token);
  if ('refusal' in admission) {
    if (admission.refusal === 'ACCOUNT_LOCKED') lockedAccount();
    refuse(401, 'Phiên đăng nhập đã kết thúc. Vui lòng đăng nhập lại.', admission.refusal);
  }
  if (role && admission.account.role !== role) {
    refuse(403, role === 'driver' ? 'Chỉ tài xế dùng được mục này.' : 'Chỉ khách hàng dùng được mục này.');
  }
  return admission;
}

function checked(request: FastifyRequest, schema: z.ZodType, value: unknown) {
  const result = schema.safeParse(value);
  return result.success
    ? result.data
    : refuseFaulty(request, z.prettifyError(result.error), result.error.issues.map(detailOf));
}

/** Refuses a request that breaks the API reference, and prints why for the app's developer. */
export function refuseFaulty({ method, url }: FastifyRequest, fault: string, details: unknown[] = []): never {
  console.warn(`Faulty request: ${method} ${url}\n${fault}`);
  refuse(400, 'Dữ liệu không hợp lệ.', undefined, { details });
}

/** An issue as clients read it. */
function detailOf(issue: z.core.$ZodIssue) {
  const { path, message } = issue;
  if (issue.code === 'too_small') return { path, code: issue.code, message, minimum: Number(issue.minimum) };
  if (issue.code === 'invalid_format' && issue.format === 'email') {
    return { path, code: 'invalid_string', message, validation: 'email' };
  }
  return { path, code: issue.code, message };
}
