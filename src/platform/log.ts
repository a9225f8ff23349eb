/**
 * What may be logged: ids, states and counts. Never log names, phone numbers, tokens, positions or texts of messages.
 */
export type LogDetails = Record<string, string | number | boolean | null | undefined>;

/** For failures that do not stop the app: `logWarning('push', 'Không đăng ký được thiết bị', error)`. */
export function logWarning(tag: string, text: string, error?: unknown, details?: LogDetails): void {
  const facts = { ...details, ...(error === undefined ? {} : describeError(error)) };
  if (Object.keys(facts).length > 0) console.warn(`[${tag}] ${text}`, facts);
  else console.warn(`[${tag}] ${text}`);
}

/** Reads only these three fields: an error of the REST client also holds its request with the session's token. */
function describeError(error: unknown): LogDetails {
  if (typeof error !== 'object' || error === null) return { message: String(error) };
  const { message, code, response } = error as { message?: unknown; code?: unknown; response?: { status?: unknown } };
  const facts: LogDetails = {};
  if (typeof message === 'string') facts.message = message;
  if (typeof code === 'string' || typeof code === 'number') facts.code = code;
  if (typeof response?.status === 'number') facts.status = response.status;
  return facts;
}
