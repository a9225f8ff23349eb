import { useEffect } from 'react';
import { isOAuthReturnUrl } from '@/auth/rider/socialSettings';
import { isRiderApp } from '@/core/config/appVariant';
import { afterStartup } from '@/core/popups/queuedAlert';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { initialUrl, onUrl } from '@/platform/links';
import { openBookingScreen } from '@/rides/record/openBookingScreen';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { parseInviteFromUrl, parseVoucherFromUrl } from '@/wallet/invite/inviteLinks';

/** After a sign-in, the home is shown first, and then the booking opens above it. */
const BOOKING_DELAY_MS = 350;

/** The account that the pending voucher belongs to; null if it is for the next one to sign in. */
let voucherAccount: string | null = null;

/** Handles invites and vouchers in links. If nobody is signed in, they are kept for the next sign-in. */
export function useDeepLinks(): void {
  const token = useAuthStore((state) => state.token);
  const account = useAuthStore(signedInAccount);
  const role = useAuthStore((state) => state.role);

  useEffect(followLinks, []);

  useEffect(() => {
    if (token) void afterStartup().then(bindInvite);
  }, [token]);

  // Depends on the account and not on the token: a renewed token is no sign-in, so the booking must not open again.
  useEffect(() => {
    if (!account) return;
    const { pendingVoucherCode: voucher, setPendingVoucherCode } = useBookingStore.getState();
    if (!voucher || role !== 'rider' || !isRiderApp()) return;
    if (voucherAccount !== null && voucherAccount !== account) return setPendingVoucherCode(null);
    voucherAccount = account;
    const opening = setTimeout(() => openBookingForm(voucher), BOOKING_DELAY_MS);
    return () => clearTimeout(opening);
  }, [account, role]);
}

/** `draftBooking` opens the form even if the rider has a reservation, because the voucher is for another ride. */
const openBookingForm = (voucher: string) => openBookingScreen({ voucher, draftBooking: true });

function followLinks(): () => void {
  let hasNewerLink = false; // The link that opened the app is ignored if a newer one has come.
  const stop = onUrl((url) => {
    hasNewerLink = true;
    void takeLink(url);
  });
  initialUrl().then(
    (url) => {
      if (url && !hasNewerLink) void takeLink(url);
    },
    () => {},
  );
  return () => {
    hasNewerLink = true;
    stop();
  };
}

async function takeLink(url: string): Promise<void> {
  if (isOAuthReturnUrl(url)) return; // The sign-in handles this address.
  const invite = parseInviteFromUrl(url);
  if (invite) {
    const { token, profile } = useAuthStore.getState();
    const { savePendingReferral } = await import('@/wallet/invite/pendingReferral');
    await savePendingReferral(invite, Date.now(), token ? profile?.phone : undefined).catch(() => {});
    return bindInvite();
  }
  const voucher = isRiderApp() && parseVoucherFromUrl(url);
  if (!voucher) return;
  useBookingStore.getState().setPendingVoucherCode(voucher);
  const session = useAuthStore.getState();
  voucherAccount = signedInAccount(session);
  if (session.token && session.role === 'rider') requestAnimationFrame(() => openBookingForm(voucher));
}

/** Loaded only when needed, because few users have an invite. */
async function bindInvite(): Promise<void> {
  await (await import('@/wallet/invite/bindPendingInvite')).tryBindPendingInvite();
}
