// The inbox of an account, and the phones that receive its push messages.
import { z } from 'zod';
import { findAccount } from './base/accounts.ts';
import { phone, role } from './base/fields.ts';
import { isActivity, isChat, type Notice, noticesOf, notify, readNotices } from './base/notices.ts';
import { onePage, pageQuery } from './base/pages.ts';
import { refuse } from './base/refusal.ts';
import type { Resource } from './base/routes.ts';

const pushToken = z.string().min(1);

/**
 * `role` and `phone` together name the receiver. What remains besides `times` becomes the
 * notification itself.
 */
const told = z.strictObject({
  role,
  phone,
  type: z.string(),
  title: z.string(),
  body: z.string(),
  data: z.record(z.string(), z.unknown()).optional(),
  rideId: z.string().optional(),
  times: z.number().int().positive().default(1),
});

export const notifications: Resource = {
  routes({ signedIn, local }) {
    signedIn.get('/notifications/', { query: pageQuery }, ({ account, query }) =>
      onePage(noticesOf(account).reverse(), query),
    );

    // Turns a test for a kind of notification into one that also demands that it is unread, so
    // that both counts use the same meaning of unread.
    const unread = (counts: (notice: Notice) => boolean) => (notice: Notice) => !notice.readAt && counts(notice);
    // Counts what is neither activity nor chat. Activity has its own count below, while unread
    // chat messages appear in neither of the two.
    signedIn.get('/notifications/unread-count', {}, ({ account }) => ({
      count: noticesOf(account).filter(unread((notice) => !isActivity(notice) && !isChat(notice))).length,
    }));
    signedIn.get('/notifications/activity-unread-count', {}, ({ account }) => ({
      count: noticesOf(account).filter(unread(isActivity)).length,
    }));

    signedIn.post('/notifications/:id/read', {}, ({ account, params }) => {
      const notice = noticesOf(account).find(({ id }) => id === params.id) ?? refuse(404, 'Không tìm thấy thông báo.');
      // `readNotices` takes a condition, not an id. Comparing the objects themselves limits it to
      // the one that was found, and the same object is then returned with its mark.
      readNotices(account, (other) => other === notice);
      return notice;
    });
    signedIn.post('/notifications/read-all', {}, ({ account }) => {
      readNotices(account, () => true);
      return { ok: true };
    });
    signedIn.post('/notifications/activity-read', {}, ({ account }) => {
      readNotices(account, isActivity);
      return { ok: true };
    });
    const conversation = z.strictObject({ conversationId: z.string().min(1) });
    signedIn.post('/notifications/chat-read', { body: conversation }, ({ account, body }) => {
      // `data` is optional, so a chat notification without it matches no conversation and stays
      // unread.
      readNotices(account, (notice) => isChat(notice) && notice.data?.conversationId === body.conversationId);
      return { ok: true };
    });

    // The literals make this strict: another platform or version is refused, not ignored.
    const phoneToReach = z.strictObject({
      token: pushToken,
      platform: z.literal('android'),
      rideQualityVersion: z.literal(1),
    });
    signedIn.put('/notifications/push-token', { body: phoneToReach }, () => ({ ok: true }));
    signedIn.delete('/notifications/push-token', { body: z.strictObject({ token: pushToken }) }, () => ({ ok: true }));

    local.post('/__local/notifications', { body: told }, ({ body: { role, phone, times, ...notice } }) => {
      // The same number can belong to a rider and to a driver, so the role is needed to find the
      // account.
      const account = findAccount(role, phone) ?? refuse(404, `There is no ${role} ${phone}.`);
      return Array.from({ length: times }, () => notify(account, notice));
    });
  },
};
