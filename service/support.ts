// Questions about rides and parcels to the support team, and the operator who answers them.
import { z } from 'zod';
import type { SupportMessage, SupportStatus, SupportTicket } from '@/records/support/supportRecords';
import { type Account, allAccounts } from './base/accounts.ts';
import { after, now, timeText } from './base/clock.ts';
import { uuid } from './base/fields.ts';
import { notify } from './base/notices.ts';
import { onePage } from './base/pages.ts';
import { refuse } from './base/refusal.ts';
import { type Resource, refuseFaulty } from './base/routes.ts';
import { keep } from './base/state.ts';
import { isStoredPicture, receivePicture } from './base/uploads.ts';
import { orderOf } from './deliveries/order.ts';
import { findRide, isInvolved, type Ride, ridesOf } from './rides/ride.ts';
import { autopilot } from './rides/simulatedDrivers.ts';

type Ticket = SupportTicket & { messages: SupportMessage[]; attachmentUrl?: string };

const PAGE_SIZE = 10;
const ANSWER_AFTER_MS = 4_000;
const DAY_MS = 86_400_000;

const state = keep('support', () => ({ tickets: new Map<string, Ticket[]>() })); // by account, latest last

/** All questions of the account, latest last. */
export const ticketsOf = (account: Account): Ticket[] => state.tickets.get(account.id) ?? [];

/**
 * The upper limit counts all characters, the lower one only what is left after trimming: with a
 * minimum of 4, two letters between five spaces are refused.
 */
const text = (min: number, max: number) =>
  z
    .string()
    .max(max)
    .refine((value) => value.trim().length >= min);

/**
 * `requestId` becomes the id of the ticket, which is how a repeated request is recognised.
 */
const question = { subject: text(4, 120), description: text(10, 2_000), requestId: uuid };
/**
 * Both shapes are strict, so a body that names a ride and a delivery fits neither. Only a question
 * about a ride can be a CANCELLATION or carry a picture.
 */
const newTicket = z.union([
  z.strictObject({
    ...question,
    category: z.enum(['TRIP', 'PAYMENT', 'CANCELLATION', 'SAFETY']),
    rideId: uuid,
    attachmentUrl: z.string().min(1).optional(),
  }),
  z.strictObject({ ...question, category: z.enum(['PAYMENT', 'TRIP', 'SAFETY']), deliveryId: uuid }),
]);

const play = z.strictObject({
  as: z.literal('operator'),
  /** Decides the ticket's status: see `STATUS_AFTER`. */
  step: z.enum(['answer', 'askBack', 'resolve']),
  body: z.string().min(1),
});

const STATUS_AFTER = { answer: 'IN_PROGRESS', askBack: 'NEEDS_INFO', resolve: 'RESOLVED' } as const;

export const support: Resource = {
  /** Every account that has had a ride starts with a question about it, and the answer. */
  seed() {
    for (const account of allAccounts()) {
      const ride = ridesOf(account.id)[0];
      if (!ride) continue;
      const { subject, question, answer } = FIRST_QUESTIONS[account.role];
      // The question is dated two days back and the answer one day, so the history reads in order
      // and lies before anything written after the reset.
      const createdAt = timeText(now() - 2 * DAY_MS);
      const first = { id: crypto.randomUUID(), subject, description: question, createdAt };
      const ticket = open(account, { ...first, ...subjectOfRide(ride) });
      // Uses `write` directly, not `speakAsOperator`, so that seeding sends no notice to the
      // account.
      write(ticket, { sender: 'ADMIN', body: answer, createdAt: timeText(now() - DAY_MS) }, 'RESOLVED');
    }
  },

  routes({ signedIn, local }) {
    const cursor = z.string().optional();
    // Exactly one of the two ids must be given; there is no list of all tickets.
    const listQuery = z.union([z.strictObject({ rideId: uuid, cursor }), z.strictObject({ deliveryId: uuid, cursor })]);
    signedIn.get('/support', { query: listQuery }, ({ account, query }) => {
      const tickets = ticketsOf(account).filter((ticket) =>
        'rideId' in query ? ticket.rideId === query.rideId : ticket.deliveryId === query.deliveryId,
      );
      // Tickets are stored latest last but shown latest first. `toReversed` makes a copy, so the
      // stored order stays as it is.
      const { items, nextCursor } = onePage(tickets.toReversed(), { take: PAGE_SIZE, cursor: query.cursor });
      return { tickets: items, nextCursor };
    });

    signedIn.post('/support/uploads', {}, ({ request }) => receivePicture(request, 'support'));

    signedIn.post('/support', { body: newTicket }, ({ account, body }) => {
      const { requestId: id, category, subject, description } = body;
      // A client that sends the same question again gets the existing ticket in its present state,
      // and no second answer is scheduled.
      const known = ticketsOf(account).find((ticket) => ticket.id === id);
      if (known) return known;
      const about = 'rideId' in body ? aboutRide(account, body) : { deliveryId: orderOf(account, body.deliveryId).id };
      // Of the category only the urgency is kept: SAFETY makes the ticket urgent, the others do
      // not.
      const ticket = open(account, { id, subject, description, urgent: category === 'SAFETY', ...about });
      answerByItself(account, ticket);
      return ticket;
    });

    signedIn.get('/support/:id', {}, ({ account, params }) => ticketOf(account, params.id));

    const reply = z.strictObject({ body: text(2, 2_000), requestId: uuid.optional() });
    signedIn.post('/support/:id/messages', { body: reply }, ({ account, params, body, request }) => {
      const ticket = ticketOf(account, params.id);
      const { body: words, requestId: id = crypto.randomUUID() } = body;
      if (ticket.rideId && !body.requestId) refuseFaulty(request, 'A message about a ride needs its requestId.');
      // Comes before the check for a closed ticket, so repeating a message that did arrive returns
      // it even if the ticket has been closed in the meantime.
      const known = ticket.messages.find((message) => message.id === id);
      if (known) return known;
      if (ticket.status === 'CLOSED') refuse(409, 'Yêu cầu này đã kết thúc.');
      // A message from the user puts the ticket back in progress, also when it was already
      // resolved.
      const message = write(ticket, { id, sender: 'USER', body: words }, 'IN_PROGRESS');
      answerByItself(account, ticket);
      return message;
    });

    const action = z.strictObject({ action: z.enum(['CLOSE', 'CONFIRM_RESOLVED', 'REOPEN']) });
    signedIn.post('/support/:id/action', { body: action }, ({ account, params, body }) => {
      const ticket = ticketOf(account, params.id);
      // CLOSE works from every status, the other two only from RESOLVED. So REOPEN turns RESOLVED
      // into IN_PROGRESS, but a CLOSED ticket cannot be reopened.
      if (body.action !== 'CLOSE' && ticket.status !== 'RESOLVED') refuse(409, 'Yêu cầu này chưa có kết quả.');
      ticket.status = body.action === 'REOPEN' ? 'IN_PROGRESS' : 'CLOSED';
      return ticket;
    });

    const feedback = z.strictObject({ helpful: z.boolean(), comment: z.string().max(500) });
    signedIn.post('/support/:id/feedback', { body: feedback }, ({ account, params, body }) => {
      const ticket = ticketOf(account, params.id);
      if (ticket.status !== 'RESOLVED' && ticket.status !== 'CLOSED') refuse(409, 'Yêu cầu này chưa có kết quả.');
      // Changes the stored ticket itself; feedback sent again replaces the earlier one.
      return Object.assign(ticket, { feedbackHelpful: body.helpful, feedbackComment: body.comment });
    });

    local.post('/__local/support/:id/play', { body: play }, ({ params, body }) => {
      // The path names only the ticket, and tickets are stored by account, so the owner has to be
      // searched for. The notice needs the owner too.
      const account = allAccounts().find((owner) => ticketsOf(owner).some(({ id }) => id === params.id));
      if (!account) refuse(404, 'There is no such ticket.');
      const ticket = ticketOf(account, params.id);
      if (ticket.status === 'CLOSED') refuse(409, 'The ticket is closed.');
      speakAsOperator(account, ticket, body.step, body.body);
      return ticket;
    });
  },
};

/**
 * Searches only the tickets of this account, so the id of someone else's ticket gets the same 404
 * as an unknown one.
 */
const ticketOf = (account: Account, id: string): Ticket =>
  ticketsOf(account).find((ticket) => ticket.id === id) ?? refuse(404, 'Không tìm thấy yêu cầu hỗ trợ.');

function aboutRide(account: Account, { rideId, attachmentUrl }: { rideId: string; attachmentUrl?: string }) {
  const ride = findRide(rideId);
  // A ride that does not exist and one the account has no part in get the same answer.
  if (!ride || !isInvolved(account.id, ride)) refuse(404, 'Không tìm thấy chuyến đi.');
  if (attachmentUrl && !isStoredPicture(attachmentUrl)) refuse(400, 'Không tìm thấy ảnh đính kèm.');
  return { ...subjectOfRide(ride), attachmentUrl };
}

/**
 * The addresses go into the ticket, so it can be shown without looking up the ride again.
 */
const subjectOfRide = ({ id: rideId, pickup, intermediateDestination, dropoff }: Ride) => ({
  rideId,
  ride: {
    pickupAddress: pickup.address,
    intermediateDestinationAddress: intermediateDestination?.address,
    dropoffAddress: dropoff.address,
  },
});

type NewTicket = Omit<Ticket, 'status' | 'messages'> & { description: string };

/** Makes a ticket, with its description as the first message. */
function open(account: Account, { description, createdAt = timeText(), ...fields }: NewTicket): Ticket {
  // The order of the spread matters: `fields` may override `urgent`, but not the status or the
  // empty message list that follow it.
  const ticket: Ticket = { urgent: false, ...fields, status: 'RECEIVED', createdAt, messages: [] };
  write(ticket, { sender: 'USER', body: description, createdAt }, 'RECEIVED');
  // Stores a new array instead of pushing, because for an account without tickets `ticketsOf`
  // returns an empty array that is not in the map.
  state.tickets.set(account.id, [...ticketsOf(account), ticket]);
  return ticket;
}

/**
 * Each change to the conversation goes through here, so message and status change together. The
 * defaults come before `words`, so a given id or time wins; a key passed as undefined would also
 * win and wipe out its default. `adminReply` holds the latest answer of the operator, and
 * `answerByItself` reads it.
 */
function write(ticket: Ticket, words: Omit<SupportMessage, 'id'> & { id?: string }, status: SupportStatus) {
  const message = { id: crypto.randomUUID(), createdAt: timeText(), ...words };
  ticket.messages.push(message);
  ticket.status = status;
  if (words.sender === 'ADMIN') ticket.adminReply = words.body;
  return message;
}

function speakAsOperator(account: Account, ticket: Ticket, step: keyof typeof STATUS_AFTER, body: string) {
  write(ticket, { sender: 'ADMIN', body }, STATUS_AFTER[step]);
  const title = step === 'askBack' ? 'Cần bổ sung thông tin hỗ trợ' : 'Yêu cầu hỗ trợ đã có phản hồi';
  notify(account, { type: 'ADMIN_MESSAGE', title, body, data: { supportTicketId: ticket.id } });
}

/** If the autopilot is on, the operator asks back once, and resolves the ticket after the next message. */
function answerByItself(account: Account, ticket: Ticket) {
  if (!autopilot.on) return;
  after(ANSWER_AFTER_MS, () => {
    // The ticket may have been closed during the four seconds of waiting.
    if (ticket.status === 'CLOSED') return;
    // A filled `adminReply` means the operator has spoken before. A question filed at 0 s is asked
    // back at 4 s and becomes NEEDS_INFO; a reply at 10 s is resolved at 14 s. An answer played by
    // hand counts too, so the next automatic one resolves.
    if (ticket.adminReply)
      speakAsOperator(account, ticket, 'resolve', 'Cảm ơn bạn. Chúng tôi đã kiểm tra và xử lý xong.');
    else speakAsOperator(account, ticket, 'askBack', 'Bạn cho biết thêm thời điểm xảy ra sự việc nhé.');
  });
}

/**
 * Looked up by the role of the account. Standing below its use is fine, since `seed` runs only
 * after the module has loaded.
 */
const FIRST_QUESTIONS = {
  rider: {
    subject: 'Tôi để quên đồ trên xe',
    question: 'Tôi để quên một chiếc ô màu xanh ở ghế sau khi xuống sân bay.',
    answer: 'Tài xế đã tìm thấy chiếc ô và gửi tại văn phòng. Bạn có thể đến nhận trong giờ làm việc.',
  },
  driver: {
    subject: 'Phụ phí chưa được ghi nhận',
    question: 'Chuyến này có phí cầu đường 10.000 đồng nhưng chưa được tính.',
    answer: 'Chúng tôi đã cộng 10.000 đồng phí cầu đường vào ví của bạn.',
  },
};
