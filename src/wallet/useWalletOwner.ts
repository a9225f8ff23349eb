import { useAuthStore } from '@/core/session/authStore';

/** Whose money is shown: another account, and another session of the same one, begin with nothing. Null: nobody's. */
export const useWalletOwner = (): string | null =>
  useAuthStore(({ token, profile }) => (token && profile?.id ? `${token}:${profile.id}` : null));
