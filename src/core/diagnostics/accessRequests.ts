/*
 * Follows a diagnosed request through three events: start, ready and end. `beginAccessRequest`
 * files an attempt under the request's config object and marks its headers; the other two
 * functions look it up there. They need that same object and do nothing for a request that was not
 * begun or has already ended.
 */
import type { InternalAxiosRequestConfig } from 'axios';
import { API_BASE_URL, DEFAULT_API_BASE_URL } from '../config/constants';
import type { AccessFields } from './accessBuffer';
import { accessBuffer, accessDiag, accessMeta } from './accessDiagnostics';

/** The requests on the way from a cold start to the home screen. */
const DIAGNOSED_ROUTES = new Set([
  '/auth/phone/check',
  '/auth/login',
  '/auth/driver/accept-privacy',
  '/me',
  '/drivers/me',
  '/drivers/me/verification-selfie/uploads',
  '/drivers/me/verification-selfie',
  '/platform/app-update-config',
  '/platform/vehicle-types',
  '/platform/service-offerings',
  '/platform/ui-content',
  '/platform/map-config',
]);

interface Attempt {
  requestId: string;
  route: string;
  startedAt: number;
  /**
   * Tells, if no status arrives, whether the request failed before or after it was ready to go.
   */
  ready: boolean;
}

/**
 * Weak keys: an attempt whose end is never reported goes away with its config.
 */
const attempts = new WeakMap<InternalAxiosRequestConfig, Attempt>();
let lastRequest = 0;

/** Records one attempt of a request; each retry is another attempt. Does nothing while diagnostics are off. */
export function beginAccessRequest(request: InternalAxiosRequestConfig): void {
  // The query is cut off, so "/me?x=1" is matched and recorded as "/me". The match is exact, and
  // longer paths need their own entry.
  const route = (request.url ?? '').split('?', 1)[0];
  if (!accessBuffer().active() || !DIAGNOSED_ROUTES.has(route)) return;
  const { run, attempt } = accessBuffer().context();
  const { build, bundle } = accessMeta();
  lastRequest += 1;
  const requestId = `${run}-q${lastRequest}`;
  // A retry with the same config object replaces the former attempt and starts its time again.
  attempts.set(request, { requestId, route, startedAt: Date.now(), ready: false });
  request.headers.set({
    'X-Auth-Diag-Id': requestId,
    'X-Auth-Diag-Run': run,
    'X-Auth-Diag-Attempt': attempt,
    'X-App-Build': build,
    'X-App-Bundle': bundle,
  });
  accessDiag('AD03', 'request_start', {
    route,
    requestId,
    method: (request.method ?? 'get').toUpperCase(),
    retry: request.__transientRetryCount ?? 0,
    reason: API_BASE_URL === DEFAULT_API_BASE_URL ? 'owned_https' : 'unexpected_api_base',
  });
}

export function accessRequestReady(request: InternalAxiosRequestConfig): void {
  const attempt = attempts.get(request);
  if (!attempt || attempt.ready) return;
  attempt.ready = true;
  accessDiag('AD03', 'request_ready', identify(attempt));
}

export function endAccessRequest(request: InternalAxiosRequestConfig | undefined, fields: AccessFields): void {
  const attempt = request && attempts.get(request);
  if (!attempt) return;
  // Removed before recording, so a second report of the same end is ignored.
  attempts.delete(request);
  // A status of 401 gives "http_response". Without a status, or with 0, a ready request gives
  // "transport" and an unready one "request_setup".
  const reached = fields.status ? 'http_response' : attempt.ready ? 'transport' : 'request_setup';
  // The attempt's own route, id and duration win over the caller's fields, but a stage from the
  // caller wins over the derived one.
  accessDiag('AD03', 'request_end', { ...fields, ...identify(attempt), stage: fields.stage ?? reached });
}

/**
 * Measured from the start each time: in `request_ready` it is the time of preparation, in
 * `request_end` the whole time.
 */
const identify = ({ route, requestId, startedAt }: Attempt) => ({
  route,
  requestId,
  durationMs: Date.now() - startedAt,
});
