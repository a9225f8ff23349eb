// Controls that play the other side of a delivery.
import { z } from 'zod';
import type { DeliveryStatus } from '@/delivery/model/deliveryRecords';
import { createAccount, findAccount } from '../base/accounts.ts';
import { timeText } from '../base/clock.ts';
import { phone, position, vnd } from '../base/fields.ts';
import { refuse } from '../base/refusal.ts';
import type { Resource } from '../base/routes.ts';
import { keep } from '../base/state.ts';
import { simulatedDriverFor } from '../rides/simulatedDrivers.ts';
import { bookParcel, priceOf } from './booking.ts';
import { serviceLevel } from './capabilities.ts';
import { changeOrder } from './changing.ts';
import { isMoneyStep, type MoneyStep, moneySteps, playMoney } from './codPlaying.ts';
import { canJoin } from './joining.ts';
import { findOrder, type Order, owesFee } from './order.ts';
import { orderFor } from './orderView.ts';
import { reportCarrierPosition } from './positions.ts';
import { openRunOf } from './run.ts';
import { ACTIONS, carryOut } from './steps.ts';
import { giveOrder } from './taking.ts';

/**
 * Lets a local caller act as the sender, driver, rider or operator of a delivery, so that one app
 * can be tried without the other. One route books a parcel for a newly created sender; the other
 * finds an order and performs one step on it, chosen by `as` and `step`. Driver and rider steps go
 * through `carryOut`, `giveOrder` or `reportCarrierPosition`, whereas operator steps check the
 * order here and then call `changeOrder` directly. Both routes answer with the order as it stands
 * afterwards.
 */
const as = <As extends string>(as: As) => ({ as: z.literal(as) });
const reason = z.string().min(3);

/**
 * Several variants share the same `as`, so `as` alone does not pick one; `step` has to fit too.
 * The objects are strict, so a field that belongs to another step, such as `kind` with `cancel`,
 * is refused.
 */
const play = z.union([
  /** `phone` names the driver who accepts. Without it, a simulated driver does. */
  z.strictObject({ ...as('driver'), step: z.literal('accept'), phone: phone.optional() }),
  z.strictObject({ ...as('driver'), step: z.literal('move'), ...position }),
  /** Without `cashCollected`, the driver collects the fee if it is due at this step. */
  z.strictObject({
    ...as('driver'),
    step: z.enum(ACTIONS),
    cashCollected: z.boolean().optional(),
    reason: reason.optional(),
    codUnpaidHandover: z.literal(true).optional(),
  }),
  z.strictObject({ ...as('rider'), step: z.literal('cancel') }),
  z.strictObject({ ...as('operator'), step: z.enum(['return', 'cancel', 'waiveFee', 'refundFee']) }),
  z.strictObject({ ...as('operator'), step: z.literal('close'), kind: z.string().min(1), reason }),
  ...moneySteps,
]);
/**
 * What remains once `isMoneyStep` has taken its share, so the two play functions need no cases for
 * money.
 */
type Play = Exclude<z.infer<typeof play>, MoneyStep>;

const sender = z.strictObject({
  serviceLevel: serviceLevel.default('FOUR_HOUR'),
  feePayer: z.enum(['SENDER', 'RECIPIENT']).default('SENDER'),
  codAmountVnd: vnd.positive().optional(),
});

const BEFORE_PICKUP: DeliveryStatus[] = ['SEARCHING', 'ACCEPTED', 'ARRIVED_PICKUP'];
const ON_THE_WAY: DeliveryStatus[] = ['PICKED_UP', 'ARRIVED_DROPOFF'];

/**
 * The number of senders so far. It picks the name, the phone number and the parcel of the next
 * one.
 */
const state = keep('simulatedSenders', () => ({ count: 0 }));

export const deliveryPlaying: Resource = {
  routes({ local }) {
    /** A simulated sender books. */
    local.post('/__local/deliveries', { body: sender.optional() }, ({ body }) =>
      orderFor(bookAsSimulatedSender(body ?? sender.parse({}))),
    );

    // Money steps must be sorted out first, since the branches after them look only at `as` and
    // take the rest for plain delivery steps.
    local.post('/__local/deliveries/:id/play', { body: play }, ({ params, body }) => {
      const order = findOrder(params.id) ?? refuse(404, 'There is no such delivery.');
      if (isMoneyStep(body)) playMoney(order, body);
      else if (body.as === 'driver') playDriver(order, body);
      else if (body.as === 'rider') carryOut(order, { action: 'CANCEL', cashCollected: false, reason: 'Khách hủy' });
      else playOperator(order, body);
      return orderFor(order);
    });
  },
};

function playDriver(order: Order, body: Extract<Play, { as: 'driver' }>) {
  switch (body.step) {
    case 'accept': {
      expectStatus(order, 'SEARCHING');
      // A simulated driver is chosen only if they have no open run, so the check of `canJoin`
      // below matters for a driver named by phone.
      const driver = body.phone === undefined ? idleDriver() : findAccount('driver', body.phone);
      if (!driver) refuse(404, `There is no driver ${body.phone}.`);
      const run = openRunOf(driver.id);
      if (run && !canJoin(run, order)) refuse(409, 'The driver has another order under way.');
      return giveOrder(order, driver);
    }
    case 'move':
      if (order.driverId === null) refuse(409, 'No driver has the order.');
      // The position reaches all open parcels on the driver's run, not just this one. It is
      // stamped with the present time because a position no newer than the stored one is skipped.
      return reportCarrierPosition(order.driverId, { lat: body.lat, lng: body.lng, observedAt: timeText() });
    default: {
      const { step: action, reason = '', codUnpaidHandover } = body;
      // The fee is due at PICKUP if the sender pays and at DELIVER if the recipient does. For an
      // unpaid RECIPIENT order, PICKUP gives false and DELIVER true; after a waiver DELIVER gives
      // false too. An explicit `cashCollected: false` wins, as `??` replaces only a missing value.
      const takesFee = action === 'CONFIRM_FEE' || action === (order.feePayer === 'SENDER' ? 'PICKUP' : 'DELIVER');
      const cashCollected = body.cashCollected ?? (takesFee && owesFee(order));
      return carryOut(order, { action, cashCollected, reason, codUnpaidHandover });
    }
  }
}

function playOperator(order: Order, body: Extract<Play, { as: 'operator' }>) {
  switch (body.step) {
    case 'return':
      expectStatus(order, ...ON_THE_WAY);
      return changeOrder(order, { status: 'RETURNING' });
    case 'close':
      // Unlike a return, closing is also possible while the parcel is on its way back.
      expectStatus(order, ...ON_THE_WAY, 'RETURNING');
      return changeOrder(order, {
        status: 'EXCEPTION_CLOSED',
        custodyResolution: { kind: body.kind, reason: body.reason },
      });
    case 'cancel':
      expectStatus(order, ...BEFORE_PICKUP);
      return changeOrder(order, { status: 'CANCELLED' }, 'Tổng đài hủy đơn');
    case 'waiveFee':
      if (!owesFee(order)) refuse(409, 'Nobody owes the fee.');
      return changeOrder(order, { feeWaivedAt: timeText() }, 'Đã miễn cước');
    case 'refundFee':
      // A refund needs a fee that was collected and not yet given back, so a second refund is
      // refused.
      if (order.cashCollectedAt === null || order.cashRefundedAt !== null) refuse(409, 'There is no fee to refund.');
      return changeOrder(order, { cashRefundedAt: timeText() }, 'Đã hoàn cước');
  }
}

/**
 * Call this before changing anything: it refuses with 409 unless the order has one of the expected
 * statuses.
 */
function expectStatus({ status }: Order, ...expected: DeliveryStatus[]) {
  if (!expected.includes(status)) refuse(409, `The order is ${status}, not ${expected.join(' or ')}.`);
}

const idleDriver = () => simulatedDriverFor({ vehicleType: 'BIKE' }, (driver) => openRunOf(driver.id) === null);

const NAMES = ['Nguyễn Thị Lan', 'Trần Quốc Bảo', 'Phạm Thu Trang', 'Lê Hoàng Phúc'];
const PARCELS = [
  {
    description: 'Hộp bánh trung thu',
    weightKg: 1.5,
    pickup: { lat: 10.77255, lng: 106.69799, address: 'Chợ Bến Thành, Lê Lợi, Quận 1' },
    dropoff: { lat: 10.7797, lng: 106.6922, address: 'Bảo tàng Chứng tích Chiến tranh, 28 Võ Văn Tần, Quận 3' },
  },
  {
    description: 'Hồ sơ, không gấp',
    weightKg: 0.4,
    pickup: { lat: 10.77995, lng: 106.69995, address: 'Bưu điện Trung tâm Sài Gòn, 2 Công xã Paris, Quận 1' },
    dropoff: { lat: 10.81338, lng: 106.66524, address: 'Ga quốc nội, Sân bay Tân Sơn Nhất' },
  },
];

/**
 * Sender number 5 gets name 1, a phone number ending in 000005 and parcel 1; the recipient gets
 * name 2. Taking the next name keeps the two apart, and the counter gives each sender a phone
 * number of their own.
 */
function bookAsSimulatedSender({ serviceLevel, feePayer, codAmountVnd }: z.output<typeof sender>) {
  const number = state.count++;
  const name = NAMES[number % NAMES.length];
  const rider = createAccount('rider', `0997${String(number).padStart(6, '0')}`, { name });
  // The level and the payer are added before `priceOf` is called, so the price is worked out from
  // the complete parcel.
  const parcel = { ...PARCELS[number % PARCELS.length], serviceLevel, feePayer };
  return bookParcel(
    {
      ...parcel,
      ...priceOf(parcel),
      riderId: rider.id,
      note: '',
      sender: { name, phone: rider.phone },
      recipient: { name: NAMES[(number + 1) % NAMES.length], phone: '0912345678' },
      allowBatch: serviceLevel === 'FOUR_HOUR',
    },
    codAmountVnd ?? null,
  );
}
