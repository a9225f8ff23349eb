/*
 * Sends a GET with `XMLHttpRequest` and turns its end into a `PlainAnswer`, so a lost connection
 * or a timeout resolves with status 0 instead of rejecting.
 */
import type { PlainAnswer } from './plainRequest';

export const askPlainly = (url: string, headers: Headers, timeoutMs: number): Promise<PlainAnswer> =>
  new Promise((resolve) => {
    const request = new XMLHttpRequest(); // done in one turn; `fetch` takes several for the body
    request.open('GET', url);
    for (const [name, value] of headers) request.setRequestHeader(name, value);
    request.timeout = timeoutMs;
    // `loadend` comes after success, error and timeout alike, and after `ontimeout` has set
    // `isLate`.
    request.onloadend = () =>
      resolve({
        status: request.status,
        statusText: request.statusText,
        isLate,
        headers: headersOf(request),
        text: request.responseText,
      });
    let isLate = false;
    request.ontimeout = () => {
      isLate = true;
    };
    request.send();
  });

function headersOf(request: XMLHttpRequest): Record<string, string> {
  const lines = request.getAllResponseHeaders().split('\r\n').filter(Boolean);
  // Cuts at the first colon only, since values may contain more: `a: b:c` becomes `a` and `b:c`.
  return Object.fromEntries(
    lines.map((line) => [line.slice(0, line.indexOf(':')), line.slice(line.indexOf(':') + 1).trim()]),
  );
}
