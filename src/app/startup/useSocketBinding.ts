import { useEffect } from 'react';
import { connectSocket } from '@/core/api/connectSocket';
import { disconnectSocket, setSocketAccountLockedHandler, setSocketSessionReplacedHandler } from '@/core/api/socket';
import { accessDiag } from '@/core/diagnostics/accessDiagnostics';
import { hooks } from '@/core/hooks';
import { useAuthStore } from '@/core/session/authStore';
import { showAccountLockedNotice, showSessionReplacedNotice } from '@/core/session/forcedSignOut';
import { readPhoneMove } from '@/core/session/rememberedPhones';
import { isSignOutInProgress } from '@/core/session/sessionRevision';

const INBOX_DELAY_MS = 200;

/** Ties the realtime socket to the signed-in session, and ends the session when the server says so there. */
export function useSocketBinding(): void {
  const token = useAuthStore((state) => state.token);

  useEffect(() => {
    if (token) return bindSession(token);
    disconnectSocket();
    hooks.clearInbox();
  }, [token]);
}

function bindSession(token: string): () => void {
  const socket = connectSocket(token);
  const releaseCalls = hooks.bindCalls(socket);
  const followingInbox = setTimeout(hooks.followInbox, INBOX_DELAY_MS);

  const endSession = (event: string, showNotice: () => Promise<void>) => () => {
    if (isSignOutInProgress() || useAuthStore.getState().token !== token) return;
    accessDiag('AD03', event);
    void showNotice();
    void useAuthStore.getState().signOut({ force: true }); // also when the phone's storage does not let go
  };
  const onLocked = endSession('socket_account_locked', showAccountLockedNotice);
  const onReplaced = endSession('socket_session_replaced', showSessionReplacedNotice);

  setSocketAccountLockedHandler(onLocked);
  setSocketSessionReplacedHandler(onReplaced);
  socket.on('account:locked', onLocked);
  socket.on('session:replaced', onReplaced);
  socket.on('simulator:location', moveSimulator);
  socket.on('connect', settlePhoneMove);

  return () => {
    releaseCalls();
    clearTimeout(followingInbox);
    socket.off('account:locked', onLocked);
    socket.off('session:replaced', onReplaced);
    socket.off('simulator:location', moveSimulator);
    socket.off('connect', settlePhoneMove);
    setSocketAccountLockedHandler(null);
    setSocketSessionReplacedHandler(null);
    hooks.leaveInbox();
  };
}

/**
 * At the start and after each reconnection. A code that has changed the number without the app hearing of it ends the
 * session within minutes: the new one must be fetched before.
 */
async function settlePhoneMove(): Promise<void> {
  if (!(await readPhoneMove(useAuthStore.getState().role))) return;
  const settling = await import('@/account/contactChange/settlePhoneMove').catch(() => null); // the next connection tries again
  await settling?.settlePhoneMove();
}

function moveSimulator(payload: unknown): void {
  const { lat, lng } = (payload ?? {}) as Record<string, unknown>;
  if (typeof lat === 'number' && typeof lng === 'number') hooks.moveSimulator({ lat, lng });
}
