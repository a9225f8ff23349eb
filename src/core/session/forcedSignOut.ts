import { isAxiosError } from 'axios';
import { steadyNow } from '../clock/steadyNow';
import { showQueuedAlert } from '../popups/queuedAlert';

const OWN_PROFILE_PATHS = ['/me', '/drivers/me'];
export const ACCOUNT_LOCKED_MESSAGE = 'Tài khoản đã bị khóa. Vui lòng liên hệ hỗ trợ zuvo.';
const LOCKED_TEXT = /đã bị (?:khoá|khóa)/;
const REPEAT_PAUSE_MS = 1_500;

export function isAccountLockedResponse(status: number | undefined, body: unknown): boolean {
  const { code, error } = (body ?? {}) as { code?: unknown; error?: unknown };
  return status === 403 && (code === 'ACCOUNT_LOCKED' || (typeof error === 'string' && LOCKED_TEXT.test(error)));
}

export function isAccountLockedError(error: unknown): boolean {
  return isAxiosError(error) && isAccountLockedResponse(error.response?.status, error.response?.data);
}

/** Whether an answer to the session's own token means that the session, or its account, is gone. */
export function shouldInvalidateAccountSession(status: number | undefined, path: string, body: unknown): boolean {
  const resource = path.replace(/[?#].*$/s, '').replace(/\/+$/, '');
  const profileIsGone = status === 404 && OWN_PROFILE_PATHS.includes(resource);
  return status === 401 || profileIsGone || isAccountLockedResponse(status, body);
}

export const showAccountLockedNotice = createNotice('Tài khoản bị khóa', ACCOUNT_LOCKED_MESSAGE);

export const showSessionReplacedNotice = createNotice(
  'Phiên đăng nhập đã kết thúc',
  'Tài khoản đã đăng nhập trên thiết bị khác nên thiết bị này đã đăng xuất.',
);

/**
 * The socket and the REST client may ask for the notice at the same time. It is then shown once, if it is still
 * relevant for one of them. A caller with an `isRelevant` of its own answers a press of the user, so its notice is
 * shown each time.
 */
function createNotice(title: string, message: string) {
  let pending: { done: Promise<void>; checks: (() => boolean)[] } | null = null;
  let closedAt = Number.NEGATIVE_INFINITY;

  const show = async (checks: (() => boolean)[]) => {
    let shown = false;
    const isRelevant = () => {
      shown = checks.some((check) => check());
      return shown;
    };
    try {
      await showQueuedAlert(title, message, { isCurrent: isRelevant });
      if (shown) closedAt = steadyNow();
    } finally {
      pending = null;
    }
  };

  return async (isRelevant?: () => boolean): Promise<void> => {
    const check = isRelevant ?? (() => true);
    if (!check()) return;
    if (pending) {
      pending.checks.push(check);
      return pending.done;
    }
    if (!isRelevant && steadyNow() - closedAt < REPEAT_PAUSE_MS) return;
    const checks = [check];
    const done = show(checks);
    pending = { checks, done };
    return done;
  };
}
