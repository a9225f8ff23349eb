import { useAuthStore } from '@/core/session/authStore';

/** Whose money is shown; null: nobody's. A renewed token of the account empties no form. */
export const useWalletOwner = (): string | null =>
  useAuthStore(({ token, profile }) => (token && profile?.id ? profile.id : null));
