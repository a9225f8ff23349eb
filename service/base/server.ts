// The HTTP server around all resources: CORS, error bodies, the request list and the trouble that tests ask for.
import multipart from '@fastify/multipart';
import fastify, { type FastifyInstance, type FastifyReply, type FastifyRequest } from 'fastify';
import { now } from './clock.ts';
import { Refusal } from './refusal.ts';
import { noteRequest, type ReceivedRequest } from './requestList.ts';
import { type Trouble, troubleFor } from './trouble.ts';

/**
 * Builds the Fastify server and leads each request through its hooks. `onRequest` sets the shared
 * headers and notes the request, `preValidation` looks up planned trouble once the body is parsed,
 * `onSend` delays, replaces or cuts the answer, and `onResponse` records the status. They share
 * one `Handling` per request; preflights and control calls have none, so the later hooks leave
 * them alone.
 */
const LARGEST_UPLOAD = 25 * 1024 * 1024;

const CORS = {
  'Access-Control-Allow-Origin': '*',
  'Access-Control-Expose-Headers':
    'Retry-After, ETag, Last-Modified, Cache-Control, Expires, Date, Age, Vary, Content-Length, x-auth-diag-id',
};
const CORS_PREFLIGHT = {
  'Access-Control-Allow-Methods': 'GET, POST, PUT, PATCH, DELETE',
  'Access-Control-Allow-Headers':
    'Authorization, Content-Type, Accept, Accept-Language, X-Ride-Quality-Version, X-App-Version, Idempotency-Key, X-Delivery-Version, x-zuvo-document-photo-policy, If-None-Match, If-Modified-Since, Cache-Control',
  'Access-Control-Max-Age': '600',
};

interface Handling {
  noted: ReceivedRequest;
  trouble: Trouble | null;
}

export function createServer() {
  const server = fastify({
    bodyLimit: LARGEST_UPLOAD,
    routerOptions: { ignoreTrailingSlash: true, maxParamLength: 2_048 },
    forceCloseConnections: true,
  });
  // Keyed weakly by the request, so an entry needs no removal when the request is done.
  const handlings = new WeakMap<FastifyRequest, Handling>();

  server.register(multipart, { limits: { fileSize: LARGEST_UPLOAD } });
  acceptEmptyJson(server);

  server.addHook('onRequest', async (request, reply) => {
    // If a reused connection breaks, Chromium sends the request again by itself, even a POST. So none is reused.
    reply.headers({ ...CORS, Connection: 'close', Date: new Date(now()).toUTCString() });
    // Returning the reply ends the request here, before it is noted, so preflights do not show up
    // in the request list.
    if (request.method === 'OPTIONS') return reply.headers(CORS_PREFLIGHT).code(204).send();
    if (isControl(request)) return;
    const { method, headers, query } = request;
    handlings.set(request, { noted: noteRequest({ method, path: pathOf(request), query, headers }), trouble: null });
  });

  server.addHook('preValidation', async (request, reply) => {
    const handling = handlings.get(request);
    if (!handling) return;
    handling.noted.body = request.body;
    // Trouble is looked up by the concrete path and by the route's pattern. Without a matching
    // route there is no pattern, and the path serves as both.
    const trouble = troubleFor(request.method, pathOf(request), request.routeOptions.url ?? pathOf(request));
    handling.trouble = trouble;
    // With `carryOut` the handler does its work first, and the trouble touches only its answer, in
    // `onSend`. Otherwise the handler is never reached.
    if (!trouble || trouble.carryOut) return;
    if (trouble.cut) {
      // A hijacked reply does not pass through `onSend`, so the delay has to happen here.
      await pause(trouble.delayMs);
      return cut(request, reply);
    }
    request.raw.resume(); // reads an upload to its end: its sender reads no answer before that
    return reply.send(''); // `onSend` puts the planned answer in its place
  });

  server.addHook('onSend', async (request, reply, payload) => {
    const trouble = handlings.get(request)?.trouble;
    if (!trouble) return payload;
    await pause(trouble.delayMs);
    // The handler's changes are already made at this point; the client just never learns of them.
    if (trouble.cut) {
      request.raw.socket.destroy();
      return payload;
    }
    const { answer } = trouble;
    if (!answer) return payload;
    // A length set for the handler's answer would not fit the replacement.
    reply.removeHeader('content-length');
    reply
      .code(answer.status)
      .type('application/json')
      .headers(answer.headers ?? {});
    // An undefined body is sent empty, while null is sent as the text `null`.
    return answer.body === undefined ? '' : JSON.stringify(answer.body);
  });

  server.addHook('onResponse', async (request, reply) => {
    const handling = handlings.get(request);
    if (!handling) return;
    handling.noted.body = request.body;
    // After a planned cut the status stays null, whatever code the reply holds.
    if (!handling.trouble?.cut) handling.noted.status = reply.statusCode;
  });

  server.setErrorHandler((error: Error & { statusCode?: number }, request, reply) => {
    // Fastify's own errors bring a status, such as 413 for a body above the limit. An error
    // without one counts as 500 and is printed. Only a `Refusal` chooses its body; the others get
    // a general text.
    const status = error instanceof Refusal ? error.status : (error.statusCode ?? 500);
    if (status >= 500) console.error(`${request.method} ${request.url} failed:`, error);
    const body = error instanceof Refusal ? error.body : { error: errorText(status) };
    if (body.retryAfterSec) reply.header('Retry-After', String(body.retryAfterSec));
    return reply.code(status).type('application/json').send(JSON.stringify(body));
  });

  server.setNotFoundHandler((request, reply) => {
    console.warn(`Unknown request: ${request.method} ${request.url}`);
    return reply.code(404).send({ error: 'Không tìm thấy dữ liệu.' });
  });

  return server;
}

/**
 * Fastify's default parser refuses an empty JSON body. Here it becomes undefined, which a call
 * without a body schema accepts. Broken JSON is refused with 400.
 */
function acceptEmptyJson(server: FastifyInstance) {
  server.removeContentTypeParser('application/json');
  server.addContentTypeParser('application/json', { parseAs: 'string' }, (_request, text, done) => {
    try {
      done(null, text === '' ? undefined : JSON.parse(String(text)));
    } catch {
      done(new Refusal(400, { error: 'Dữ liệu không hợp lệ.' }));
    }
  });
}

function cut(request: FastifyRequest, reply: FastifyReply) {
  // Keeps Fastify from sending a reply of its own on the socket that is destroyed next.
  reply.hijack();
  request.raw.socket.destroy();
}

const errorText = (status: number) =>
  status >= 500 ? 'Máy chủ đang bận hoặc tạm gián đoạn. Vui lòng thử lại.' : 'Dữ liệu không hợp lệ.';
const pause = (ms: number) => (ms > 0 ? new Promise((done) => setTimeout(done, ms)) : undefined);
const pathOf = (request: FastifyRequest) => request.url.split('?')[0];
/** The page that shows both phones, and the controls that it calls, are not part of the API. */
const isControl = ({ url }: FastifyRequest) => url === '/' || url.startsWith('/__local');
