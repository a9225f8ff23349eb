import { useEffect } from 'react';
import { isOAuthReturnUrl } from '@/auth/rider/socialSettings';
import { isRiderApp } from '@/core/config/appVariant';
import { afterStartup } from '@/core/popups/queuedAlert';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { initialUrl, onUrl } from '@/platform/links';
import { openBookingScreen } from '@/rides/record/openBookingScreen';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { parseInviteFromUrl, parseVoucherFromUrl } from '@/wallet/invite/inviteLinks';

/** After a sign-in, the rider's home comes first and the booking slides over it. */
const BOOKING_DELAY_MS = 350;

/** Whose the voucher is that waits for a booking; null: of whoever signs in. */
let voucherAccount: string | null = null;

/** Takes invites and vouchers from links. What arrives before the sign-in is kept for it. */
export function useDeepLinks(): void {
  const token = useAuthStore((state) => state.token);
  const account = useAuthStore(signedInAccount);
  const role = useAuthStore((state) => state.role);

  useEffect(followLinks, []);

  useEffect(() => {
    if (token) void afterStartup().then(bindInvite);
  }, [token]);

  // By the account: a renewed token is no sign-in, and the rider is busy with something else.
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

/** Also for a rider with a reservation: the code is for another ride. */
const openBookingForm = (voucher: string) => openBookingScreen({ voucher, draftBooking: true });

function followLinks(): () => void {
  let overtaken = false; // the link that opened the app is history once another one has come
  const stop = onUrl((url) => {
    overtaken = true;
    void takeLink(url);
  });
  initialUrl().then(
    (url) => {
      if (url && !overtaken) void takeLink(url);
    },
    () => {},
  );
  return () => {
    overtaken = true;
    stop();
  };
}

async function takeLink(url: string): Promise<void> {
  if (isOAuthReturnUrl(url)) return; // the sign-in waits for it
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

/** Few have one: its code is not part of a start. */
async function bindInvite(): Promise<void> {
  await (await import('@/wallet/invite/bindPendingInvite')).tryBindPendingInvite();
}
