/*
 * Reads support tickets and sends new ones, replies, status actions and ratings. A list is
 * accepted only if every ticket in it can be read and belongs to the ride or parcel asked for.
 * Apart from uploads and replies without an id, writes go through `confirmWrite`, which gets one
 * function that sends and one that recognises the result in a ticket. New tickets and replies with
 * an id run inside `withTripSupportAttempt`, which supplies the `requestId` and remembers the
 * uploaded photo for the next try.
 */
import { requireRecord, rowsIn } from '@/core/api/answerFields';
import { apiClient } from '@/core/api/apiClient';
import { isRecord } from '@/core/api/readFields';
import { isDeliveryTestApp } from '@/core/config/appVariant';
import { markActionConnectionFailure } from '@/core/network/actionFailures';
import { fileInfo } from '@/platform/files';
import { appendFile } from '@/platform/pictures';
import { resolveWithin } from '@/platform/resolveWithin';
import { confirmWrite, ticketPath } from './confirmWrite';
import { withTripSupportAttempt } from './supportAttempt';
import { readMessage, readTicket, type SupportMessage, type SupportTicket, type TicketPage } from './supportRecords';

interface TicketForm {
  category: string;
  subject: string;
  description: string;
}
type RideTicketForm = TicketForm & { rideId: string };
type DeliveryTicketForm = TicketForm & { deliveryId: string };

type TicketBody = (RideTicketForm | DeliveryTicketForm) & { requestId: string; attachmentUrl?: string };

export type TicketAction = 'CLOSE' | 'CONFIRM_RESOLVED' | 'REOPEN';

interface Feedback {
  helpful: boolean;
  comment: string;
}

const FILE_LIMIT_MS = 3_500;
const UPLOAD_LIMIT_MS = 60_000;

/** Tickets to the support team. The server accepts each `requestId` only once, however often it is sent. */
export const supportService = {
  async listRide(rideId: string, cursor?: string): Promise<TicketPage> {
    const { data } = await apiClient.get<unknown>('/support', { params: { rideId, cursor } });
    const tickets = readTickets(data, (ticket) => ticket.rideId === rideId);
    if (!tickets) throw new Error('Chưa tải được đúng yêu cầu hỗ trợ của chuyến.');
    // A missing cursor is treated as the last page here, whereas `listDelivery` refuses such an
    // answer.
    return { tickets, nextCursor: readCursor(data) ?? null };
  },

  async listDelivery(deliveryId: string, cursor?: string, signal?: AbortSignal): Promise<TicketPage> {
    if (!isDeliveryTestApp()) throw new Error('Hỗ trợ giao hàng chỉ có trong bản Test.');
    const { data } = await apiClient.get<unknown>('/support', { params: { deliveryId, cursor }, signal });
    const tickets = readTickets(data, (ticket) => ticket.deliveryId === deliveryId);
    const nextCursor = readCursor(data);
    // Null means that there is no further page; undefined means that the answer did not say so.
    if (!tickets || nextCursor === undefined) throw new Error('Chưa tải được đúng hỗ trợ theo đơn.');
    return { tickets, nextCursor };
  },

  /** Uploads a photo and returns its address. */
  async uploadImage(uri: string, signal?: AbortSignal): Promise<string> {
    const form = new FormData();
    await appendFile(form, 'file', { uri, name: `support-${Date.now()}.jpg`, type: 'image/jpeg' });
    const headers = { 'Content-Type': 'multipart/form-data' };
    const options = { headers, timeout: UPLOAD_LIMIT_MS, signal };
    const { data } = await apiClient.post<unknown>('/support/uploads', form, options);
    const url = isRecord(data) ? data.url : null;
    // Otherwise the ticket would be sent without its photo.
    if (typeof url !== 'string' || !url.trim()) throw new Error('Chưa tải được ảnh lên.');
    return url;
  },

  // The `requestId` is also the id of the new ticket, so the ticket can be looked up even when the
  // answer with its id was lost.
  create(body: TicketBody, signal?: AbortSignal): Promise<SupportTicket> {
    const own = (ticket: SupportTicket | null) => {
      // `in` looks at the key, not the value: a parcel ticket must not carry `rideId` at all, not
      // even as undefined.
      const isAsked = 'rideId' in body ? ticket?.rideId === body.rideId : ticket?.deliveryId === body.deliveryId;
      return ticket?.id === body.requestId && isAsked ? ticket : null;
    };
    const send = async () => own(readTicket((await apiClient.post<unknown>('/support', body, { signal })).data));
    return confirmWrite(body.requestId, send, own, 'Chưa xác nhận được yêu cầu hỗ trợ.');
  },

  /** Uploads the photo first, and only once. */
  async createForRide(form: RideTicketForm, photo: string | null, signal: AbortSignal): Promise<SupportTicket> {
    const { category, subject, description, rideId } = form;
    // The digest becomes part of the payload and so of the attempt's key: the same text with
    // another photo is a new ticket.
    const attachment = photo && (await digestOf(photo));
    // Reading the photo may take seconds. Stopping here leaves no attempt behind, because none has
    // begun.
    if (signal.aborted) throw new Error('Lần gửi đã dừng.');
    // The attempt is found again by a hash of this object's JSON, so the order of the fields
    // matters. Changing it would give pending attempts a new `requestId`.
    const payload = { category, subject, description, rideId, attachment };

    return withTripSupportAttempt('create', payload, async (attempt, { save, sameSession }) => {
      const { requestId } = attempt;
      const requireSender = () => {
        if (!sameSession() || signal.aborted) throw new Error('Lần gửi đã dừng.');
      };
      requireSender();
      let { attachmentUrl } = attempt;
      // An earlier try may have uploaded the photo already; its address then comes with the
      // attempt.
      if (photo && !attachmentUrl) {
        attachmentUrl = await supportService.uploadImage(photo, signal).catch((error) => {
          markActionConnectionFailure(error); // no ticket was sent yet, so the outcome is certain
          throw error;
        });
        // Saved before the ticket is sent: if the app closes in between, the next try reuses this
        // address and does not upload again.
        await save({ requestId, attachmentUrl });
      }
      // Asked again, because the user may have signed out or stopped the sending during the
      // upload.
      requireSender();
      return supportService.create({ category, subject, description, rideId, attachmentUrl, requestId }, signal);
    });
  },

  createForDelivery(form: DeliveryTicketForm): Promise<SupportTicket> {
    return withTripSupportAttempt('create', form, async ({ requestId }, { sameSession }) => {
      requireSameSession(sameSession);
      return supportService.create({ ...form, requestId });
    });
  },

  async detail(ticketId: string, signal?: AbortSignal): Promise<SupportTicket> {
    const { data } = await apiClient.get<unknown>(ticketPath(ticketId), { signal });
    return requireRecord(data, readTicket);
  },

  /** With `withAttempt`, the reply has a `requestId`. Replies about parcels have none. */
  async reply(ticketId: string, body: string, withAttempt = false): Promise<SupportMessage> {
    const path = ticketPath(ticketId, '/messages');
    const send = async (requestId?: string) =>
      readMessage((await apiClient.post<unknown>(path, { body, requestId })).data);
    if (!withAttempt) {
      const message = await send().catch((error) => {
        markActionConnectionFailure(error, true); // without an id, the ticket cannot show whether the reply has arrived
        throw error;
      });
      if (!message) throw new Error(REPLY_UNCONFIRMED);
      return message;
    }
    return withTripSupportAttempt('reply', { id: ticketId, body }, ({ requestId }, { sameSession }) => {
      requireSameSession(sameSession);
      // The server stores the message with the `requestId` as its id, so the same test suits the
      // direct answer and the messages of the ticket.
      const isOwn = (message: SupportMessage | null) => message?.id === requestId;
      const sendOwn = async () => {
        const message = await send(requestId);
        return isOwn(message) ? message : null;
      };
      // Looks up the ticket, not the message, because a reply can be found only among the messages
      // of its ticket.
      return confirmWrite(ticketId, sendOwn, ({ messages }) => messages?.find(isOwn), REPLY_UNCONFIRMED);
    });
  },

  action(ticketId: string, action: TicketAction): Promise<SupportTicket> {
    // Reopening counts as done with any status but the two finished ones, for example IN_PROGRESS
    // or NEEDS_INFO. The other two actions need CLOSED.
    return change(ticketId, '/action', { action }, ({ status }) =>
      action === 'REOPEN' ? status !== 'RESOLVED' && status !== 'CLOSED' : status === 'CLOSED',
    );
  },

  feedback(ticketId: string, { helpful, comment }: Feedback): Promise<SupportTicket> {
    // Both parts must match. A missing comment equals an empty one, so a rating sent with the
    // comment '' is recognised in a ticket that has none.
    return change(
      ticketId,
      '/feedback',
      { helpful, comment },
      ({ feedbackHelpful, feedbackComment }) => feedbackHelpful === helpful && (feedbackComment ?? '') === comment,
    );
  },
};

/**
 * May stand below its uses, because the methods read it only when they are called, after the
 * module has loaded.
 */
const REPLY_UNCONFIRMED = 'Chưa xác nhận được phản hồi hỗ trợ.';

/**
 * Needs no `requestId`: the state of the ticket itself shows whether the change has arrived.
 * `isDone` must therefore be false for a ticket that is still unchanged.
 */
function change(ticketId: string, below: string, body: object, isDone: (ticket: SupportTicket) => boolean) {
  const send = async () => readTicket((await apiClient.post<unknown>(ticketPath(ticketId, below), body)).data);
  const findIn = (ticket: SupportTicket) => (isDone(ticket) ? ticket : null);
  return confirmWrite(ticketId, send, findIn, 'Chưa xác nhận được kết quả.');
}

/** The tickets of a page. Null if one of them is about another ride or parcel. */
function readTickets(page: unknown, isAsked: (ticket: SupportTicket) => boolean): SupportTicket[] | null {
  const rows = isRecord(page) ? page.tickets : null;
  if (!Array.isArray(rows)) return null;
  const tickets = rowsIn(rows, readTicket);
  // A row that gives no ticket makes the list shorter: 3 rows with 2 readable tickets refuse the
  // page. An empty page passes and gives an empty list.
  return tickets.length === rows.length && tickets.every(isAsked) ? tickets : null;
}

/** Undefined if the answer does not say whether there is a next page. */
function readCursor(page: unknown): string | null | undefined {
  const cursor = isRecord(page) ? page.nextCursor : undefined;
  return typeof cursor === 'string' || cursor === null ? cursor : undefined;
}

/** Identifies the photo by its content, because the same photo has another address after a restart. */
async function digestOf(photo: string): Promise<string> {
  // If the digest is not there after 3.5 seconds, the address of the photo stands in for it. The
  // attempt is then found again only while that address stays the same.
  const info = await resolveWithin(fileInfo(photo, { md5: true }), FILE_LIMIT_MS, null);
  return (info?.exists && info.md5) || photo;
}

/**
 * The attempt has checked the session already, but saving it took time in which the user may have
 * signed out.
 */
function requireSameSession(isSame: () => boolean) {
  if (!isSame()) throw new Error('Phiên đăng nhập đã thay đổi.');
}
