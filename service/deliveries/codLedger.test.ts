// What is still to be paid at each place, after different payments.
import { book, instructionsFor, newLedger, openFor, stateOf } from './codLedger.ts';

const AMOUNT = 500_000;
type Moved = [kind: Parameters<typeof book>[1], amountVnd: number];

/**
 * Books the payments in the given order on a new ledger. `book` changes that ledger in place.
 */
function ledgerWith(...moved: Moved[]) {
  const ledger = newLedger(AMOUNT);
  for (const [kind, amountVnd] of moved) book(ledger, kind, amountVnd);
  return ledger;
}

// `open` names only the amounts that are not zero. The same payments mean different things by
// status: 200,000 advanced leaves 300,000 to pay before pickup, nothing more to pay after it, and
// 200,000 to recover once the order is cancelled. An overpayment of 550,000 for 500,000 leaves
// 50,000 to refund.
test.each<{ status: string; moved: Moved[]; open: object; state: string }>([
  { status: 'ARRIVED_PICKUP', moved: [], open: { paySender: 500_000, collect: 500_000 }, state: 'AWAITING_ADVANCE' },
  {
    status: 'ARRIVED_PICKUP',
    moved: [['ADVANCE', 200_000]],
    open: { paySender: 300_000, collect: 500_000 },
    state: 'PARTIAL_ADVANCE',
  },
  { status: 'PICKED_UP', moved: [['ADVANCE', 200_000]], open: { collect: 500_000 }, state: 'AWAITING_RECOVERY' },
  { status: 'CANCELLED', moved: [['ADVANCE', 200_000]], open: { recover: 200_000 }, state: 'AWAITING_RECOVERY' },
  {
    status: 'ARRIVED_DROPOFF',
    moved: [
      ['ADVANCE', 500_000],
      ['COLLECT', 550_000],
    ],
    open: { refund: 50_000 },
    state: 'RECOVERED',
  },
  {
    status: 'DELIVERED',
    moved: [
      ['ADVANCE', 500_000],
      ['COLLECT', 400_000],
    ],
    open: { collect: 100_000 },
    state: 'AWAITING_RECOVERY',
  },
  {
    // The recipient gets their money back, and the sender still has the driver's money.
    status: 'RETURNING',
    moved: [
      ['ADVANCE', 500_000],
      ['COLLECT', 400_000],
      ['RECOVER', 100_000],
    ],
    open: { refund: 400_000 },
    state: 'AWAITING_RECOVERY',
  },
  {
    status: 'RETURNED',
    moved: [
      ['ADVANCE', 500_000],
      ['COLLECT', 400_000],
      ['REFUND', 400_000],
    ],
    open: { recover: 500_000 },
    state: 'AWAITING_RECOVERY',
  },
  {
    // The driver has refunded too much. The sender does not have to pay for that.
    status: 'RETURNED',
    moved: [
      ['ADVANCE', 500_000],
      ['COLLECT', 500_000],
      ['REFUND', 600_000],
    ],
    open: { recover: 500_000 },
    state: 'AWAITING_RECOVERY',
  },
])('$status after $moved', ({ status, moved, open, state }) => {
  const ledger = ledgerWith(...moved);
  const { pickup, dropoff, return: back } = instructionsFor(ledger, { status, recipientFeeVnd: 0 });
  const amounts = {
    paySender: pickup.paySenderVnd,
    collect: dropoff.collectCodVnd,
    recover: back.recoverFromSenderVnd,
    refund: back.refundRecipientVnd,
  };
  // The zeros come first and `open` overrides them, so an amount that a row leaves out must really
  // be 0.
  expect(amounts).toEqual({ paySender: 0, collect: 0, recover: 0, refund: 0, ...open });
  expect(stateOf(ledger, { status })).toBe(state);
});

test('a reversed entry counts as if the money had never changed hands', () => {
  const ledger = ledgerWith(['ADVANCE', 200_000], ['ADVANCE', 300_000]);
  // The fourth argument names the entry that is reversed, here the 300,000. Only 200,000 still
  // counts, so 500,000 − 200,000 = 300,000 is open again.
  book(ledger, 'ADVANCE', 300_000, ledger.entries[1]);
  expect(openFor('ADVANCE', ledger, { status: 'ARRIVED_PICKUP', recipientFeeVnd: 0 })).toBe(300_000);
});

test('the recipient owes the fee and the value, until the parcel is returned', () => {
  // The ledger has no payments, so the result depends on the status and the fee alone.
  const fee = (status: string) => instructionsFor(newLedger(AMOUNT), { status, recipientFeeVnd: 30_000 }).dropoff;
  // The value and the fee are listed apart and add up: 500,000 + 30,000 = 530,000. On the way back
  // the recipient owes neither.
  expect(fee('ARRIVED_DROPOFF')).toEqual({ collectCodVnd: 500_000, collectFeeVnd: 30_000, totalVnd: 530_000 });
  expect(fee('RETURNING')).toEqual({ collectCodVnd: 0, collectFeeVnd: 0, totalVnd: 0 });
});
