export type AccessPoint = 'AD01' | 'AD02' | 'AD03' | 'AD04' | 'AD05' | 'AD06';
export type AccessFields = Record<string, unknown>;

export interface AccessDiagnosticEvent {
  point: AccessPoint;
  event: string;
  seq: number;
  at: number;
  elapsedMs: number;
  attempt: string;
  fields: Record<string, string | number | boolean>;
}

export interface AccessDiagnosticBatch {
  tag: 'AUTH_DIAG_TEMP';
  run: string;
  meta: Record<string, string>;
  events: AccessDiagnosticEvent[];
}

interface BufferOptions {
  enabled: boolean;
  run: string;
  meta: Record<string, string>;
  /** Fails if the server did not take the batch. */
  send(batch: AccessDiagnosticBatch): Promise<void>;
  clock?: () => number;
  timer?: (task: () => void, delayMs: number) => unknown;
}

export type AccessDiagnosticBuffer = ReturnType<typeof createAccessDiagnosticBuffer>;

const WINDOW_MS = 600_000;
const WINDOW_AFTER_HOME_MS = 30_000;
const MAX_RECORDED = 1_200;
const MAX_UPLOADS = 80;
const MAX_FAILURES_IN_A_ROW = 3;
const MAX_QUEUED = 200;
const MAX_QUEUED_LENGTH = 65_536;
const MAX_BATCH = 30;
const MAX_BATCH_LENGTH = 15_360;
const PAUSE_AFTER_FAILURE_MS = 30_000;
const MIN_UPLOAD_DELAY_MS = 1_000;

const EVENT_NAME = /^[a-z_]{2,48}$/;
const HARMLESS_TEXT = /^(?!.*\d{9})[\w./:-]{0,96}$/; // nine digits in a row could be a phone or identity number
const KEPT_FIELDS = new Set(
  (
    'stage outcome reason role route method code serverCode status durationMs timeoutMs retry width height state ' +
    'required exists hasSession focused loading permission trigger phase messageKind requestId serverRequestId'
  ).split(' '),
);

/** Keeps the known fields with values that cannot tell who the user is. */
export function cleanAccessFields(fields: AccessFields): AccessDiagnosticEvent['fields'] {
  const isHarmless = (value: unknown): value is string | number | boolean =>
    typeof value === 'boolean' || Number.isFinite(value) || (typeof value === 'string' && HARMLESS_TEXT.test(value));
  const kept: AccessDiagnosticEvent['fields'] = {};
  for (const [key, value] of Object.entries(fields)) {
    if (KEPT_FIELDS.has(key) && isHarmless(value)) kept[key] = value;
  }
  return kept;
}

/** Collects events and uploads them in small batches, within fixed limits. Its functions never throw. */
export function createAccessDiagnosticBuffer(options: BufferOptions) {
  const { enabled, run, meta, send, clock = Date.now, timer = setTimeout } = options;
  const createdAt = clock();
  let windowEndsAt = createdAt + WINDOW_MS;
  let attempts = 0;
  let recorded = 0;
  let uploads = 0;
  let failures = 0;
  let pausedUntil = 0;
  let uploadPending = false; // scheduled or running

  type Queued = { event: AccessDiagnosticEvent; length: number };
  const queue: Queued[] = [];
  let queuedLength = 0;

  const attemptLabel = () => (attempts ? `a${attempts}` : 'none');
  const active = () => enabled && clock() < windowEndsAt && recorded < MAX_RECORDED && uploads < MAX_UPLOADS;
  const hasRoomFor = (length: number) => queue.length < MAX_QUEUED && queuedLength + length <= MAX_QUEUED_LENGTH;

  const takeOldest = () => {
    const oldest = queue.shift() as Queued;
    queuedLength -= oldest.length;
    return oldest;
  };

  const record = (point: AccessPoint, event: string, fields: AccessFields = {}) => {
    if (!active() || !EVENT_NAME.test(event)) return;
    recorded += 1;
    const at = clock();
    const entry: AccessDiagnosticEvent = {
      point,
      event,
      seq: recorded,
      at,
      elapsedMs: at - createdAt,
      attempt: attemptLabel(),
      fields: cleanAccessFields(fields),
    };
    const { length } = JSON.stringify(entry);
    while (queue.length && !hasRoomFor(length)) takeOldest();
    if (!hasRoomFor(length)) return;
    queue.push({ event: entry, length });
    queuedLength += length;
    scheduleUpload();
  };

  const scheduleUpload = () => {
    if (!enabled || uploadPending || !queue.length) return;
    if (failures >= MAX_FAILURES_IN_A_ROW || uploads >= MAX_UPLOADS) return;
    uploadPending = true;
    timer(() => void upload(), Math.max(MIN_UPLOAD_DELAY_MS, pausedUntil - clock()));
  };

  const takeBatch = () => {
    const taken: Queued[] = [];
    let length = JSON.stringify({ tag: 'AUTH_DIAG_TEMP', run, meta, events: [] }).length;
    while (queue.length && taken.length < MAX_BATCH && length + queue[0].length + 1 < MAX_BATCH_LENGTH) {
      length += queue[0].length + 1; // with its comma
      taken.push(takeOldest());
    }
    return taken;
  };

  const upload = async () => {
    const taken = takeBatch();
    uploads += 1;
    try {
      await send({ tag: 'AUTH_DIAG_TEMP', run, meta, events: taken.map(({ event }) => event) });
      failures = 0;
      uploadPending = false;
      scheduleUpload();
    } catch {
      failures += 1;
      pausedUntil = clock() + PAUSE_AFTER_FAILURE_MS;
      for (const entry of taken.reverse()) {
        if (!hasRoomFor(entry.length)) break;
        queue.unshift(entry);
        queuedLength += entry.length;
      }
      uploadPending = false; // the next event or return to the app schedules again
    }
  };

  return {
    record: quietly(record),
    beginAttempt: quietly(() => {
      attempts += 1;
      windowEndsAt = clock() + WINDOW_MS;
      failures = 0;
    }),
    /** Call this when the home screen is ready: recording ends soon after. */
    finishEntry: quietly(() => {
      windowEndsAt = Math.min(windowEndsAt, clock() + WINDOW_AFTER_HOME_MS);
    }),
    resume: quietly(scheduleUpload),
    context: () => ({ run, attempt: attemptLabel() }),
    active,
  };
}

function quietly<Args extends unknown[]>(task: (...args: Args) => void) {
  return (...args: Args): void => {
    try {
      task(...args);
    } catch {
      // A failure of the diagnostics must not disturb the app.
    }
  };
}
