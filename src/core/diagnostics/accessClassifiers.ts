export interface AccessErrorClass {
  code: string;
  status?: number;
  serverCode?: string;
  reason?: string;
}

/** What a failure may contain. Every field may be missing. */
interface Failure {
  code?: unknown;
  name?: unknown;
  message?: unknown;
  cause?: { code?: unknown; message?: unknown };
  config?: { signal?: { aborted?: boolean } };
  request?: { _response?: unknown };
  response?: { status?: number; data?: { code?: string } };
}

const PART_LENGTH = 512;
const HEAD_LENGTH = 128;

/** The first fitting row names the reason. Numbers are the error codes of the phone's network layer. */
const REASONS: [reason: string, pattern: RegExp][] = [
  ['ats', /(?<!\d)-1022(?!\w)|app transport security/],
  ['tls', /(?<!\d)-120[0-6](?!\w)|certificate|\bssl\b|\btls\b|secure connection/],
  [
    'dns',
    /(?<!\d)-1003(?!\w)|enotfound|eai_again|cannot find host|could not resolve|unable to resolve|name resolution/,
  ],
  ['offline', /(?<!\d)-1009(?!\w)|enetunreach|internet connection appears to be offline|not connected to the internet/],
  ['timeout', /(?<!\d)-1001(?!\w)|econnaborted|etimedout|timed out|timeout/],
  ['aborted', /\baborterror\b/],
  ['connection', /(?<!\d)-100[45](?!\w)|econnreset|econnrefused|connection reset|connection refused/],
  ['network_unknown', /err_network|network request failed|network error/],
];

/** Why a request failed, without any data of the request. */
export function accessError(error: unknown): AccessErrorClass {
  try {
    const failure = (error ?? {}) as Failure;
    const { code, response } = failure;
    return {
      code: typeof code === 'string' ? code : 'UNCLASSIFIED',
      status: response?.status,
      serverCode: response?.data?.code,
      reason: reasonOf(failure),
    };
  } catch {
    return { code: 'UNCLASSIFIED' };
  }
}

function reasonOf(failure: Failure): string {
  if (failure.code === 'ERR_CANCELED' || failure.config?.signal?.aborted) return 'cancelled';
  if (typeof failure.response?.status === 'number') return 'http_response';
  const { code, name, message, cause, request } = failure;
  const words = [code, name, message, cause?.code, cause?.message, request?._response]
    .filter((part) => typeof part === 'string' || typeof part === 'number')
    .map((part) => String(part).slice(0, PART_LENGTH))
    .join(' ')
    .toLowerCase();
  return REASONS.find(([, pattern]) => pattern.test(words))?.[0] ?? 'unclassified';
}

/** The kind of an answer's body. An HTML page instead of JSON comes from a proxy or from the sign-in page of a hotspot. */
export function accessResponse(body: unknown, contentType: unknown): { outcome: string } {
  try {
    return {
      outcome: bodyKind(
        body,
        String(contentType ?? '')
          .slice(0, HEAD_LENGTH)
          .toLowerCase(),
      ),
    };
  } catch {
    return { outcome: 'unknown' };
  }
}

function bodyKind(body: unknown, contentType: string): string {
  const isPage = typeof body === 'string' && /^\s*<(?:!doctype|html|head|body)\b/i.test(body.slice(0, HEAD_LENGTH));
  if (isPage || contentType.includes('text/html')) return 'html';
  if (contentType.includes('json')) return 'json';
  if (body === null || body === undefined || body === '') return 'empty';
  return typeof body === 'object' ? 'object' : 'text';
}

const MESSAGE_KINDS: [kind: string, words: string[]][] = [
  ['invalid_credentials', ['Sai số điện thoại']],
  ['not_registered', ['chưa đăng ký']],
  ['session_replaced', ['thiết bị khác']],
  ['locked', ['khoá', 'khóa']],
  ['session', ['phiên đăng nhập']],
];

/** Which of the known texts a message is, so that the text itself need not be kept. */
export function accessMessageKind(message: unknown): string {
  if (message === null || message === undefined || message === '') return 'none';
  if (typeof message !== 'string') return 'other';
  return MESSAGE_KINDS.find(([, words]) => words.some((word) => message.includes(word)))?.[0] ?? 'other';
}
