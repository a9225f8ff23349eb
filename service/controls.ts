// Controls for tests and developers: clock, trouble, settings, accounts.
import { z } from 'zod';
import { type Account, changeAccount, findAccount } from './base/accounts.ts';
import { moveClock } from './base/clock.ts';
import { phone, type Role, role } from './base/fields.ts';
import { refuse } from './base/refusal.ts';
import { forgetRequests, requestsAfter } from './base/requestList.ts';
import type { Routes } from './base/routes.ts';
import { sendEvent, switchSockets } from './base/sockets.ts';
import { changeSettings, wholeState } from './base/state.ts';
import { changeWeather, forgetPlannedAnswers, planAnswer, plannedAnswer, weather } from './base/trouble.ts';

const done = { ok: true };

/**
 * `reset` is handed in by the caller, so this module does not need to know what a full reset
 * covers.
 */
export function controls({ local }: Routes, reset: () => void) {
  // Query values arrive as text, so `after` is converted: '5' becomes 5. Without it, the list is
  // asked for from 0.
  local.get('/__local/requests', { query: z.strictObject({ after: z.coerce.number().default(0) }) }, ({ query }) =>
    requestsAfter(query.after),
  );
  local.delete('/__local/requests', {}, () => {
    forgetRequests();
    return done;
  });
  local.post('/__local/answers', { body: plannedAnswer }, ({ body }) => {
    planAnswer(body);
    return done;
  });
  local.delete('/__local/answers', {}, () => {
    forgetPlannedAnswers();
    return done;
  });
  // A call without a body restores the defaults, which come from parsing an empty object. A new
  // weather field therefore needs a default or must be optional.
  local.put('/__local/weather', { body: weather.optional() }, ({ body }) => {
    changeWeather(body ?? weather.parse({}));
    return done;
  });
  // aheadMs cannot be negative.
  local.post('/__local/clock', { body: z.strictObject({ aheadMs: z.number().nonnegative() }) }, ({ body }) => {
    moveClock(body.aheadMs);
    return done;
  });
  local.post(
    '/__local/emit',
    { body: z.strictObject({ role, phone, event: z.string(), payload: z.unknown().optional() }) },
    ({ body }) => {
      sendEvent(accountAt(body.role, body.phone), body.event, body.payload);
      return done;
    },
  );
  local.post('/__local/sockets', { body: z.strictObject({ open: z.boolean() }) }, ({ body }) => {
    switchSockets(body.open);
    return done;
  });
  // The body is an open record, so unknown names and wrong values are left to changeSettings. It
  // returns a fault as text, which becomes a 400 here.
  local.patch('/__local/settings', { body: z.record(z.string(), z.unknown()) }, ({ body }) => {
    const fault = changeSettings(body);
    if (fault) refuse(400, fault);
    return done;
  });
  local.patch('/__local/accounts/:role/:phone', { body: z.record(z.string(), z.unknown()) }, ({ params, body }) => {
    // The role comes from the path as plain text and is parsed before the lookup. An unknown
    // account is refused with 404 before anything is changed.
    const fault = changeAccount(accountAt(role.parse(params.role), params.phone), body);
    if (fault) refuse(400, fault);
    return done;
  });
  // JSON would write a Map or Set as an empty object, so showMaps converts them. Parsing the text
  // again yields plain data, detached from the live state.
  local.get('/__local/state', {}, () => JSON.parse(JSON.stringify(wholeState(), showMaps)));
  local.post('/__local/reset', {}, () => {
    reset();
    return done;
  });
}

/**
 * refuse does not return, so callers get an account and need no null check.
 */
const accountAt = (role: Role, phone: string): Account =>
  findAccount(role, phone) ?? refuse(404, `There is no ${role} ${phone}.`);

/**
 * JSON.stringify also visits what this returns, so nested collections are converted too: a Map
 * from 'a' to a Set of 1 and 2 becomes {"a":[1,2]}.
 */
function showMaps(_key: string, value: unknown) {
  if (value instanceof Map) return Object.fromEntries(value);
  if (value instanceof Set) return [...value];
  return value;
}
