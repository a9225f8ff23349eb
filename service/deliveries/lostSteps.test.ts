// Each press makes one booking or one step, even if requests and answers get lost. Runs the code of both apps.
import { randomUUID } from 'node:crypto';
import type { DeliveryOrder } from '@/delivery/model/deliveryRecords';
import type { DeliveryAction } from '@/delivery/model/deliveryRequests';
import { deliveryCommand } from '../../src/delivery/model/deliveryCommand.ts';
import { BIKE_DRIVER_PHONE, RIDER_PHONE } from '../base/accounts.ts';
import { AIRPORT, BEN_THANH, serviceForPhones } from '../rides/testPhones.ts';

/**
 * Books 100 parcels one after another on the rider's phone and has one driver carry each to its
 * end, while four of every five presses lose a call. Booking, accepting and the four steps all go
 * through `press`, which arms the loss, calls the app's service and, if that fails, calls it once
 * more. The checks then look for effects that happened twice or not at all: in events, versions,
 * ids, history and the driver's wallet.
 */
const service = serviceForPhones();

const PARCELS = 100;
const STATUSES = ['SEARCHING', 'ACCEPTED', 'ARRIVED_PICKUP', 'PICKED_UP', 'ARRIVED_DROPOFF', 'DELIVERED'];

async function phoneOf(role: 'rider' | 'driver', phone: string) {
  const { profile } = await service.phoneOf(role, phone);
  const { deliveryService } = await import('@/delivery/store/deliveryService');
  const { useDeliveryStore } = await import('@/delivery/store/deliveryStore');
  // `store` is the getter and not a snapshot, so calling it again after `refresh` gives the offers
  // just loaded.
  return { id: profile()?.id ?? '', deliveryService, store: useDeliveryStore.getState };
}

test('100 parcels arrive after six steps each, although most requests or their answers get lost', async () => {
  const rider = await phoneOf('rider', RIDER_PHONE);
  const driver = await phoneOf('driver', BIKE_DRIVER_PHONE);

  const cuts = [undefined, 'before', 'after', 'before', 'after'] as const; // five, so that each step meets all of them
  let turn = 0;
  /** A user who reads that a step failed presses once more. */
  async function press<Result>(path: string, action: () => Promise<Result>): Promise<Result> {
    // A parcel takes six presses and the list has five entries, so a given step moves on by one
    // entry per parcel: booking meets entry 0 at turn 0, entry 1 at turn 6, and all five after
    // five parcels.
    const cut = cuts[turn++ % cuts.length];
    if (cut) await service.loseCalls('POST', path, 1, cut);
    return action().catch(action);
  }
  const step = (order: DeliveryOrder, action: DeliveryAction) => {
    // Built outside the callback, because the second press must carry the same key as the first. A
    // key made inside it would turn the repeat into a new command.
    const command = {
      ...deliveryCommand(order, { action, cashCollected: action === 'DELIVER' }, true),
      key: randomUUID(),
    };
    return press('/deliveries/*/commands', () => driver.deliveryService.command(order.id, command));
  };

  const route = { serviceLevel: 'INSTANT', pickup: BEN_THANH, dropoff: AIRPORT } as const;
  const parcel = { ...route, weightKg: 1, feePayer: 'RECIPIENT', allowBatch: false } as const;
  const { feeVnd } = await rider.deliveryService.estimate(parcel);
  const contact = { name: 'Minh Anh', phone: RIDER_PHONE };
  const ids = new Set<string>();
  for (let count = 0; count < PARCELS; count++) {
    const description = `Kiện ${count}`;
    const booking = { ...parcel, sender: contact, recipient: contact, description, note: '', expectedFeeVnd: feeVnd };
    const key = randomUUID();
    const { id } = await press('/deliveries', () => rider.deliveryService.create(booking, key));
    ids.add(id);

    await driver.store().refresh('driver');
    const [offer] = driver.store().driverState?.offers ?? [];
    const accept = () => driver.deliveryService.accept(offer.id, id, driver.id, () => true);
    let order = await press('/deliveries/offers/*/accept', accept);
    for (const action of ['ARRIVE_PICKUP', 'PICKUP', 'ARRIVE_DROPOFF', 'DELIVER'] as const) {
      order = await step(order, action);
    }
    // An order starts at version 1 with SEARCHING, and five changes follow. A step carried out
    // twice would leave an extra event or a version above 6.
    expect(order.events.map(({ toStatus }) => toStatus)).toEqual(STATUSES);
    expect(order).toMatchObject({ version: STATUSES.length, settlement: { grossVnd: feeVnd } });
  }
  expect(ids.size).toBe(PARCELS);
  const { items } = await rider.deliveryService.history();
  expect(items.map(({ id }) => id)).toEqual([...ids].reverse().slice(0, items.length));
  const { body: state } = await service.send('GET', '/__local/state');
  const { driverNetVnd = 0 } = items[0].settlement ?? {};
  // The driver keeps the whole fee in cash, so the wallet pays what exceeds the net share. With a
  // fee of 20,000 and a net share of 17,000, 100 parcels take 300,000 and leave 200,000.
  expect(state.wallets.drivers[driver.id].balance).toBe(500_000 - PARCELS * (feeVnd - driverNetVnd));
}, 60_000);
