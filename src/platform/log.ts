/** What a log line may carry: ids, states and counts. Never names, phone numbers, tokens, positions or message texts. */
export type LogDetails = Record<string, string | number | boolean | null | undefined>;

/** Something went wrong and the app goes on: `logWarning('push', 'Không đăng ký được thiết bị', error)`. */
export function logWarning(tag: string, text: string, error?: unknown, details?: LogDetails): void {
  const facts = { ...details, ...(error === undefined ? {} : describeError(error)) };
  if (Object.keys(facts).length > 0) console.warn(`[${tag}] ${text}`, facts);
  else console.warn(`[${tag}] ${text}`);
}

/** An error of the REST client also holds its request, and that the bearer token: only these three fields are read. */
function describeError(error: unknown): LogDetails {
  if (typeof error !== 'object' || error === null) return { message: String(error) };
  const { message, code, response } = error as { message?: unknown; code?: unknown; response?: { status?: unknown } };
  const facts: LogDetails = {};
  if (typeof message === 'string') facts.message = message;
  if (typeof code === 'string' || typeof code === 'number') facts.code = code;
  if (typeof response?.status === 'number') facts.status = response.status;
  return facts;
}
