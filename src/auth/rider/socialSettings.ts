import { getDeepLinkScheme } from '@/core/config/appVariant';
import { appInfo } from '@/platform/appInfo';

/** Whether riders can sign in with Google or Facebook: the build setting `riderSocialSignIn`, off unless it is set. */
export const SHOW_RIDER_SOCIAL_LOGIN_BUTTONS: boolean = appInfo.settings.riderSocialSignIn === true;

/** The address to which the page of the other service returns. */
export const RIDER_SOCIAL_RETURN_URL = `${getDeepLinkScheme()}://oauth/rider`;

const OAUTH_RETURN = /^kivra(-driver)?(-staging|-local)?:\/\/oauth(?=[/?#]|$)/i;

/** Whether a link that opens the app is the answer to a social sign-in, in any of our builds. */
export const isOAuthReturnUrl = (url: string): boolean => OAUTH_RETURN.test(url);

export function isRiderSocialCallback(url: string): boolean {
  return url === RIDER_SOCIAL_RETURN_URL || (url.startsWith(`${RIDER_SOCIAL_RETURN_URL}?`) && !/[#\s]/.test(url));
}

const INVALID_ANSWER = 'Phản hồi đăng nhập không hợp lệ.';
const NOT_FINISHED = 'Đăng nhập chưa hoàn tất. Vui lòng thử lại.';
const CANCELLED = 'SOCIAL_CANCELLED';

/**
 * Reads the ticket from the address to which an attempt has returned. Throws if the answer is invalid or belongs to
 * another attempt.
 */
export function parseRiderSocialCallback(url: string, attemptId: string): { ticket: string } {
  if (!isRiderSocialCallback(url)) throw new Error(INVALID_ANSWER);
  const answer = readQuery(url.split('?')[1] ?? '');
  if (answer.get('attempt') !== attemptId) throw new Error(NOT_FINISHED);
  if (answer.get('error') === CANCELLED) throw Object.assign(new Error('Đã huỷ đăng nhập.'), { code: CANCELLED });
  if (answer.has('error')) throw new Error(NOT_FINISHED);
  const ticket = answer.get('ticket') ?? '';
  if (!/^[A-Za-z0-9_-]{43}$/.test(ticket)) throw new Error('Vé đăng nhập không hợp lệ.');
  return { ticket };
}

/** Stricter than `URLSearchParams`: throws if an entry is doubled or broken. */
function readQuery(query: string): Map<string, string> {
  const entries = new Map<string, string>();
  for (const part of query.split('&')) {
    const [, name, value] = /^([^=]+)=(.*)$/.exec(part)?.map(decoded) ?? [];
    if (!name || value === undefined || entries.has(name)) throw new Error(INVALID_ANSWER);
    entries.set(name, value);
  }
  return entries;
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    throw new Error(INVALID_ANSWER);
  }
}

/** Whether the rider has cancelled on the page of the other service. */
export const isSocialCancellation = (error: unknown): boolean => (error as { code?: unknown })?.code === CANCELLED;
