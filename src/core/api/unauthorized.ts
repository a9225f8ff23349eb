import { isAxiosError } from 'axios';
import { accessDiag } from '../diagnostics/accessDiagnostics';
import { isAccountLockedResponse, shouldInvalidateAccountSession } from '../session/forcedSignOut';
import { getApiSessionRevision, isOwnAuthorization } from './apiToken';

type UnauthorizedHandler = (code?: string) => void;

let unauthorizedHandler: UnauthorizedHandler | null = null;

/** Sets what happens when the server refuses the session. The handler gets "ACCOUNT_LOCKED" or the server's code, if any. */
export function setUnauthorizedHandler(handler: UnauthorizedHandler | null): void {
  unauthorizedHandler = handler;
}

/** Calls the handler if the answer refuses the current session. An answer to an earlier session signs nobody out. */
export function reportRefusedSession(error: unknown): void {
  if (!isAxiosError(error) || !error.response || !error.config || error.config.skipAuthSignOut) return;
  const { config: request, response } = error;
  if (request.__authSessionRevision !== getApiSessionRevision()) return;
  if (!isOwnAuthorization(request.headers.get('Authorization'))) return;
  if (!shouldInvalidateAccountSession(response.status, request.url ?? '', response.data)) return;

  const code = isAccountLockedResponse(response.status, response.data) ? 'ACCOUNT_LOCKED' : response.data?.code;
  accessDiag('AD03', 'session_invalidated', { status: response.status, serverCode: response.data?.code });
  unauthorizedHandler?.(code);
}
