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

/** Connects the socket for the signed-in session, and ends the session if the server says so over the socket. */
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
    void useAuthStore.getState().signOut({ force: true }); // This signs out even if the phone's storage fails.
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
 * Runs at the start and after each reconnection. If the account's phone number was changed but the answer was lost, the
 * session ends within minutes. So the session of the new number must be fetched before that.
 */
async function settlePhoneMove(): Promise<void> {
  if (!(await readPhoneMove(useAuthStore.getState().role))) return;
  // If the import fails, the next connection tries again.
  const settling = await import('@/account/contactChange/settlePhoneMove').catch(() => null);
  await settling?.settlePhoneMove();
}

function moveSimulator(payload: unknown): void {
  const { lat, lng } = (payload ?? {}) as Record<string, unknown>;
  if (typeof lat === 'number' && typeof lng === 'number') hooks.moveSimulator({ lat, lng });
}
