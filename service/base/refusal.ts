/** Everything an error answer may carry besides its status. */
interface RefusalBody {
  error?: string;
  code?: string;
  details?: unknown[];
  fieldErrors?: Record<string, string>;
  applicationStatus?: string;
  lockedForSec?: number;
  retryAfterSec?: number;
  [other: string]: unknown;
}

/** Thrown by a handler: the request is answered with this status and body. */
export class Refusal extends Error {
  readonly status: number;
  readonly body: RefusalBody;

  constructor(status: number, body: RefusalBody) {
    super(body.error ?? body.code ?? String(status));
    this.status = status;
    this.body = body;
  }
}

/** Refuses the request: `refuse(409, 'Chuyến đi đã có tài xế.', 'RIDE_TAKEN')`. */
export function refuse(status: number, error: string, code?: string, more: RefusalBody = {}): never {
  throw new Refusal(status, { error, ...(code ? { code } : {}), ...more });
}
