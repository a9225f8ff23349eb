// What drivers set themselves: services, wanted destination, selfie of the day, bank account.
import { z } from 'zod';
import { type Account, findAccount } from './base/accounts.ts';
import { after, now, timeText } from './base/clock.ts';
import { position } from './base/fields.ts';
import { refuse } from './base/refusal.ts';
import type { Resource } from './base/routes.ts';
import { sendEvent } from './base/sockets.ts';
import { keep } from './base/state.ts';
import { isStoredPicture, receivePicture, sendPicture } from './base/uploads.ts';
import { type Driver, destinationFields, driverOf } from './drivers.ts';

/**
 * Four hours, or 14,400,000 ms.
 */
const DESTINATION_LASTS_MS = 4 * 3_600_000;

const destination = z.discriminatedUnion('enabled', [
  z.strictObject({ enabled: z.literal(true), ...position, address: z.string().min(1) }),
  z.strictObject({ enabled: z.literal(false) }),
]);

/**
 * Accepts only a change of the bank details, with all four parts present and the reason in exactly
 * these words.
 */
const bankChange = z.strictObject({
  kind: z.literal('PRIVATE_PROFILE'),
  changes: z.strictObject({
    bankName: z.string(),
    bankAccount: z.string(),
    bankAccountHolder: z.string(),
    bankQr: z.string(),
  }),
  reason: z.literal('Tài xế cập nhật ngân hàng và QR nhận tiền.'),
});

interface ChangeRequest {
  kind: string;
  status: 'PENDING' | 'APPROVED' | 'REJECTED';
  requestedFields: string[];
  payload: { privatePatch: z.infer<typeof bankChange>['changes'] };
}

/**
 * Requests are kept by account id, newest first.
 */
const state = keep('driverChangeRequests', () => ({ requests: new Map<string, ChangeRequest[]>() }));

export const driverSettings: Resource = {
  routes({ driver, local }) {
    driver.patch(
      '/drivers/me/auto-accept',
      { body: z.strictObject({ autoAcceptEnabled: z.boolean() }) },
      ({ account, body }) => {
        driverOf(account).autoAcceptEnabled = body.autoAcceptEnabled;
        return body;
      },
    );

    driver.patch(
      '/drivers/me/service-preferences/:serviceCode',
      { body: z.strictObject({ enabled: z.boolean() }) },
      ({ account, params, body }) => {
        // Filtering keeps the same service objects, so the assignment below changes the driver's
        // preference itself and not a copy. Services the vehicle is not eligible for are answered
        // like unknown ones.
        const services = driverOf(account).servicePreferences.filter((service) => service.eligible);
        const changed = services.find((service) => service.serviceCode === params.serviceCode);
        if (!changed) refuse(404, 'Xe của bạn không chạy dịch vụ này.');
        // Looks at the other services only. With A on and B off, switching A off is refused, while
        // switching B off is allowed because A remains.
        const isLast = !services.some((service) => service !== changed && service.enabled);
        if (!body.enabled && isLast) refuse(409, 'Cần bật ít nhất một dịch vụ.');
        changed.enabled = body.enabled;
        return changed;
      },
    );

    driver.patch('/drivers/me/destination', { body: destination }, ({ account, body }) => {
      const record = driverOf(account);
      if (body.enabled) setDestination(record, body);
      else record.destination = null;
      // Answers from the record after the change, so setting and clearing return the same kind of
      // fields.
      return destinationFields(record.destination);
    });

    driver.post('/drivers/me/verification-selfie/uploads', {}, ({ request }) =>
      receivePicture(request, 'driver-selfie'),
    );
    driver.post(
      '/drivers/me/verification-selfie',
      { body: z.strictObject({ imageUrl: z.string().startsWith('/uploads/driver-selfie/') }) },
      ({ account, body }) => {
        // The schema checks only how the path begins; this makes sure that a picture is really
        // stored there.
        if (!isStoredPicture(body.imageUrl)) refuse(400, 'Vui lòng chụp lại ảnh xác minh.');
        const selfie = { verificationSelfieUrl: body.imageUrl, verificationSelfieAt: timeText() };
        const driver = driverOf(account);
        Object.assign(driver, selfie);
        // Lifts only the refusal that asked for a selfie. One with another code still keeps the
        // driver offline.
        if (driver.onlineRefusal?.code === 'VERIFICATION_SELFIE_REQUIRED') driver.onlineRefusal = null;
        return { ok: true, ...selfie };
      },
    );

    driver.get('/drivers/me/profile-change-requests', {}, ({ account }) => ({ items: requestsOf(account) }));
    driver.post('/drivers/me/profile-change-requests', { body: bankChange }, ({ account, body }) => {
      // Allows one open request at a time, so the operator's step below has at most one to find.
      if (requestsOf(account).some(isOpen)) refuse(409, 'Yêu cầu trước đang chờ duyệt.');
      // The bank account in use does not change yet: the new details wait in the request until it
      // is approved.
      const request: ChangeRequest = {
        kind: body.kind,
        status: 'PENDING',
        requestedFields: Object.keys(body.changes),
        payload: { privatePatch: body.changes },
      };
      // Puts the new request in front and keeps the decided ones as history.
      state.requests.set(account.id, [request, ...requestsOf(account)]);
      return request;
    });
    driver.post('/drivers/me/vehicle-reverification/uploads', {}, ({ request }) =>
      receivePicture(request, 'driver-changes'),
    );

    // A driver without a bank account has no QR picture, and null is passed on in its place.
    driver.get(
      '/drivers/me/receiving-qr',
      { query: z.strictObject({ v: z.string().optional() }) },
      ({ account, reply }) => sendPicture(reply, driverOf(account).bank?.bankQr ?? null),
    );

    local.post(
      '/__local/driver-change-requests/:phone/play',
      { body: z.strictObject({ as: z.literal('operator'), step: z.enum(['approve', 'reject']) }) },
      ({ params, body }) => {
        const account = findAccount('driver', params.phone) ?? refuse(404, `There is no driver ${params.phone}.`);
        // Decided requests are passed over, so playing a step twice without a new request is
        // refused with 404.
        const open = requestsOf(account).find(isOpen) ?? refuse(404, 'No request of this driver is open.');
        open.status = body.step === 'approve' ? 'APPROVED' : 'REJECTED';
        // Replaces all four bank details at once. A rejection only changes the status and leaves
        // the account in use as it was.
        if (body.step === 'approve') driverOf(account).bank = open.payload.privatePatch;
        // Sent for both outcomes, after the status and the bank details are in place.
        sendEvent(account, 'driver:availabilityChanged');
        return { ok: true };
      },
    );
  },
};

function setDestination(driver: Driver, { lat, lng, address }: { lat: number; lng: number; address: string }) {
  const wanted = { lat, lng, address, expiresAt: timeText(now() + DESTINATION_LASTS_MS) };
  driver.destination = wanted;
  // Timers are not cancelled, so each one checks that its own destination is still set. If one is
  // set at 8:00 and another at 10:00, the first timer fires at 12:00, finds a different object and
  // does nothing; the second clears its own at 14:00. Comparing objects rather than coordinates
  // keeps this right when the same place is chosen again.
  after(DESTINATION_LASTS_MS, () => {
    if (driver.destination === wanted) driver.destination = null;
  });
}

const isOpen = ({ status }: ChangeRequest) => status === 'PENDING';
/**
 * An account without requests gets a fresh empty list, which is not stored.
 */
const requestsOf = (account: Account) => state.requests.get(account.id) ?? [];
