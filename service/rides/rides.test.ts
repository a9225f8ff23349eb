/*
 * Plays whole rides against the service with connected phones as riders and drivers, and checks
 * the answers to their requests against the events that reach the other side. A test connects its
 * phones, puts a driver online where offers matter, books, and then takes the driver's steps
 * itself or has a `/__local/rides/…/play` request take them. Other `/__local` requests change
 * settings, cut off an answer or move the service's clock, so no test waits for real time to pass.
 * `nextEvent` takes events off in order, so an event that a test leaves unread can turn up in a
 * later call.
 */
import { randomUUID } from 'node:crypto';
import type { Ride } from '@/rides/record/ride';
import { AIRPORT, BEN_THANH, book, type ConnectedPhone, closePhones, connectPhone } from '../connectedPhones.ts';
import { serviceForTests } from '../testClient.ts';

const RIDER = '0901234567';
const BIKE_DRIVER = '0907654321';
const CAR_DRIVER = '0907654322';

/**
 * Lies about 1.0 km from `BEN_THANH`, where the rides here start. The first test expects that
 * distance in the text of a refusal, so another place would break it.
 */
const MUSEUM = { lat: 10.7797, lng: 106.6922, address: 'Bảo tàng Chứng tích Chiến tranh' };

const service = serviceForTests();

afterEach(closePhones);

const phoneOf = (role: 'rider' | 'driver', phone: string) => connectPhone(service, role, phone);

/**
 * `sampledAt` is the real time, not the service's. The tests that use this helper do not move the
 * clock ahead.
 */
const position = ({ lat, lng }: { lat: number; lng: number }) => ({ lat, lng, accuracy: 8, sampledAt: Date.now() });

const goOnline = (driver: ConnectedPhone, at = BEN_THANH) =>
  driver.ok('PATCH', '/drivers/me/online', { isOnline: true, lat: at.lat, lng: at.lng, resumeAfterDisconnect: false });

/** Takes the driver's steps, from the arrival at the pickup to the published total. */
async function driveToPayment(
  driver: ConnectedPhone,
  { id, dropoffLat, dropoffLng, dropoffChangeCount }: Ride,
  lines: object[] = [],
) {
  // The drop-off and its change count come from the ride as the caller has it and are not read
  // again. A caller with an old record therefore gets a refusal at the drop-off, which one test
  // relies on.
  const dropoff = { lat: dropoffLat, lng: dropoffLng };
  // The pickup's last change is read afresh, because the arrival and the start both have to name
  // the pickup that the driver knows. The default covers an answer without the field.
  const { pickupChangedAt = null } = await driver.ok('GET', `/rides/${id}`);
  const arrival = { ...position(BEN_THANH), confirmFarAway: true };
  await driver.ok('POST', `/rides/${id}/arrived`, { ...arrival, pickupChangedAt });
  await driver.ok('POST', `/rides/${id}/start`, { position: position(BEN_THANH), pickupChangedAt });
  const expectedDestination = { ...dropoff, changeCount: dropoffChangeCount };
  await driver.ok('POST', `/rides/${id}/arrived-dropoff`, {
    ...position(dropoff),
    confirmFarAway: false,
    expectedDestination,
  });
  // Needed even without fees, since this request publishes the total that the rider is to pay. The
  // ride stays at ARRIVED_DROPOFF, but its parties get one more update.
  return driver.ok('PUT', `/rides/${id}/pass-through-fees`, {
    lines,
    publishBankTransferTotal: false,
    publishPaymentSummary: true,
    allowPublishedFeeEdit: true,
  }) as Promise<Ride>;
}

const totalOf = (ride: Ride) => ride.priceSummary?.customerPaysTotalVnd ?? 0;
/**
 * Moves add up: after a move to 29 minutes before a pickup, another 40 minutes end 11 minutes past
 * it.
 */
const clock = (aheadMs: number) => service.send('POST', '/__local/clock', { aheadMs });

test('a ride from estimate to rating, seen by both sides', async () => {
  const rider = await phoneOf('rider', RIDER);
  const driver = await phoneOf('driver', BIKE_DRIVER);
  await goOnline(driver);
  const ride = await book(rider);

  const offer = await driver.nextEvent('ride:new');
  expect(offer).toMatchObject({ id: ride.id, status: 'SEARCHING', driverId: null, source: 'NEARBY' });
  expect(offer.rider?.phone).toBeFalsy(); // only the driver who accepts the ride gets the number
  const accepted = await driver.ok('POST', `/offers/${offer.offerId}/accept`);
  expect(accepted.rider.phone).toBe(RIDER);
  // Also takes the ACCEPTED update off the rider's events, so the list collected at the end starts
  // with ARRIVED.
  expect(await rider.nextEvent('ride:updated')).toMatchObject({
    status: 'ACCEPTED',
    driver: { id: accepted.driverId },
  });

  // The driver reports the museum while the pickup is 1 km away. Without the confirmation the
  // arrival is refused and the ride stays as it was, so `driveToPayment` can still take that step.
  const tooFar = { ...position(MUSEUM), confirmFarAway: false, pickupChangedAt: null };
  expect(await driver.send('POST', `/rides/${ride.id}/arrived`, tooFar)).toMatchObject({
    status: 409,
    body: { code: 'CONFIRM_FAR_FROM_PICKUP', error: 'Bạn đang cách điểm đón 1,0 km. Bạn vẫn muốn xác nhận đã tới?' },
  });
  await driveToPayment(driver, ride);
  // The driver's app names the total it has shown. A total that is 1,000 lower is refused without
  // completing the ride, so the second attempt can succeed.
  const complete = (expectedTotalVnd: number) =>
    driver.send('POST', `/rides/${ride.id}/complete`, {
      cashCollected: true,
      bankTransferReceived: false,
      expectedTotalVnd,
    });
  expect((await complete(totalOf(ride) - 1_000)).body.code).toBe('RIDE_PAYMENT_TOTAL_CHANGED');
  expect((await complete(totalOf(ride))).body.status).toBe('COMPLETED');

  const seen: string[] = [];
  // ARRIVED_DROPOFF comes twice: once for the arrival and once for the published total. The
  // refused requests add no update.
  while (seen.at(-1) !== 'COMPLETED') seen.push((await rider.nextEvent('ride:updated')).status);
  expect(seen).toEqual(['ARRIVED', 'ON_RIDE', 'ARRIVED_DROPOFF', 'ARRIVED_DROPOFF', 'COMPLETED']);
  expect(await rider.ok('GET', '/rides/open')).toBeNull();

  await rider.ok('POST', `/rides/${ride.id}/rate`, { liked: true, comment: '', tags: ['Xe sạch sẽ'] });
  const { rides } = await driver.ok('GET', '/rides/history?take=15');
  expect(rides[0]).toMatchObject({ id: ride.id, rating: { riderToDriverLiked: true } });
});

test('a booking whose answer was lost is found by its key, and makes no second ride when it is sent again', async () => {
  const rider = await phoneOf('rider', RIDER);
  const headers = { 'Idempotency-Key': randomUUID() };
  // Lets the service carry out the next booking and then cuts off its answer. The phone sees a
  // failure although the ride exists.
  await service.send('POST', '/__local/answers', { method: 'POST', path: '/rides/', cut: 'after' });
  await expect(book(rider, {}, headers['Idempotency-Key'])).rejects.toThrow();

  // Finds the ride by the key alone, as the phone never got an id. Sending the same booking again
  // then returns this ride, and the history still holds one.
  const { ride } = await rider.ok('GET', '/rides/create-result', undefined, headers);
  expect(await book(rider, {}, headers['Idempotency-Key'])).toMatchObject({ id: ride.id });
  expect((await rider.ok('GET', '/rides/history?take=30&filter=IN_PROGRESS')).rides).toHaveLength(1);
  // A key belongs to the booking it was first sent with; the same key with another note is
  // refused.
  await expect(book(rider, { riderNote: 'Cổng sau' }, headers['Idempotency-Key'])).rejects.toThrow('400');
  await expect(book(rider)).rejects.toThrow('409'); // one ride at a time
  expect((await rider.send('GET', '/rides/create-result', undefined, { 'Idempotency-Key': randomUUID() })).status).toBe(
    404,
  );
});

test('cancelling a search frees driver and voucher; once a driver has accepted, it needs another request', async () => {
  const rider = await phoneOf('rider', RIDER);
  const driver = await phoneOf('driver', BIKE_DRIVER);
  await goOnline(driver);
  const { fareQuoteToken, priceSummary } = await rider.ok('POST', '/rides/estimate', {
    vehicleType: 'BIKE',
    pickup: BEN_THANH,
    dropoff: AIRPORT,
  });
  const codes = ['CHAOZUVO'];
  const check = { codes, fareAmount: priceSummary.voucherBaseVnd, fareQuoteToken, paymentMethod: 'CASH' };
  const checked = await rider.ok('POST', '/vouchers/preview', check);
  // The preview gives the discount directly and through the new total, and the two must agree: old
  // total minus new total.
  expect(checked.discountAmount).toBe(priceSummary.customerPaysTotalVnd - checked.priceSummary.customerPaysTotalVnd);
  // Without this check, a voucher that takes nothing off would pass the comparison above, as 0
  // equals 0.
  expect(checked.discountAmount).toBeGreaterThan(0);

  // Used for both bookings with the same total. As the voucher has a single use, the second
  // booking works only if the cancellation gave that use back.
  const bookWithVoucher = () =>
    book(rider, { voucherCodes: codes, expectedTotalVnd: checked.priceSummary.customerPaysTotalVnd });
  const first = await bookWithVoucher();
  const { offerId } = await driver.nextEvent('ride:new');
  const used = (await rider.ok('GET', '/vouchers/mine')).find(({ code }: { code: string }) => codes.includes(code));
  expect(used).toMatchObject({ maxUses: 1, usedCount: 1 });
  // `confirmedSearching` says that the rider still saw the search when they cancelled. It fits the
  // first ride, but is refused for the second, which a driver has accepted by then.
  const stop = { reason: 'Khách huỷ', confirmedSearching: true };
  expect(await rider.ok('POST', `/rides/${first.id}/cancel`, stop)).toMatchObject({
    status: 'CANCELLED',
    cancelledBy: 'RIDER',
  });
  expect(await driver.nextEvent('ride:offerExpired')).toEqual({ rideId: first.id, offerId });
  expect((await driver.send('POST', `/offers/${offerId}/accept`)).body.code).toBe('OFFER_GONE');

  const second = await bookWithVoucher();
  // Accepts by the ride's id this time, not by the id of an offer.
  await driver.ok('POST', `/rides/${second.id}/accept`);
  expect((await rider.send('POST', `/rides/${second.id}/cancel`, stop)).body.code).toBe('RIDE_CANCEL_STATE_CHANGED');
  // The same cancellation without `confirmedSearching` goes through, so it is the outdated claim
  // that was refused and not the cancelling itself.
  expect((await rider.ok('POST', `/rides/${second.id}/cancel`, { reason: 'Khách huỷ' })).status).toBe('CANCELLED');
});

test('a changed drop-off costs what its preview said, also at the payment', async () => {
  const rider = await phoneOf('rider', RIDER);
  const driver = await phoneOf('driver', CAR_DRIVER);
  await goOnline(driver);
  const booked = await book(rider, {
    vehicleType: 'CAR_GAS_4',
    dropoff: MUSEUM,
    passengerCount: 2,
    passengerList: [{ fullName: 'Mai' }],
  });
  await driver.ok('POST', `/rides/${booked.id}/accept`);

  const dropoff = { dropoffLat: AIRPORT.lat, dropoffLng: AIRPORT.lng, dropoffAddress: AIRPORT.address };
  // Without a token the change is refused with 409: the rider must have seen a price first. The
  // token ties the change to the preview, whose summary the changed ride then has to show in full.
  const change = (quoteToken?: string) =>
    rider.send('POST', `/rides/${booked.id}/change-dropoff`, { ...dropoff, quoteToken });
  const quote = await rider.ok('POST', `/rides/${booked.id}/change-dropoff/preview`, dropoff);
  expect(quote.priceSummary.customerPaysTotalVnd).toBe(quote.previousTotalVnd + quote.differenceVnd);
  expect((await change()).status).toBe(409);
  const { body: changed } = await change(quote.quoteToken);
  expect(changed).toMatchObject({ ...dropoff, dropoffChangeCount: 1, priceSummary: quote.priceSummary });
  expect((await change(quote.quoteToken)).status).toBe(409); // a quote can be used once

  // `booked` still holds the museum and a change count of 0. The helper's arrival and start go
  // through before the 409, so the ride is under way and the right drop-off can be reported next.
  await expect(driveToPayment(driver, booked)).rejects.toThrow('409'); // to the old drop-off
  const arrival = { ...position(AIRPORT), confirmFarAway: false };
  const expectedDestination = { lat: AIRPORT.lat, lng: AIRPORT.lng, changeCount: 1 };
  await driver.ok('POST', `/rides/${booked.id}/arrived-dropoff`, { ...arrival, expectedDestination });
  const lines = [{ id: 'airport', amountVnd: 10_000 }];
  // Set before the fees are previewed, to show that an override reaches the previewed summary as
  // well as the ride's record.
  const overrides = { driverCancellationCompensationVnd: 12_000 };
  await service.send('PATCH', `/__local/rides/${booked.id}`, { priceSummary: overrides });
  const preview = await driver.ok('POST', `/rides/${booked.id}/pass-through-fees/preview`, { lines });
  expect(preview.priceSummary).toMatchObject(overrides);
  const published = await driver.ok('PUT', `/rides/${booked.id}/pass-through-fees`, {
    lines,
    publishBankTransferTotal: false,
    publishPaymentSummary: true,
    allowPublishedFeeEdit: true,
  });
  expect(published).toMatchObject({ priceSummary: preview.priceSummary, passThroughFees: lines });
  // The airport fee is passed on in full: 10,000 more in fees makes the total 10,000 higher, with
  // nothing added or taken off on the way.
  expect(totalOf(published)).toBe(totalOf(changed) + 10_000);
  const contract = await rider.ok('GET', `/rides/${booked.id}/transport-contract`);
  expect(contract).toMatchObject({ status: 'AMENDED', payment: { contractValue: totalOf(published) } });
});

test('the pickup can be moved once, and moving it to the same place needs no quote', async () => {
  const rider = await phoneOf('rider', RIDER);
  const ride = await book(rider);
  await service.send('POST', `/__local/rides/${ride.id}/play`, { as: 'driver', step: 'accept' });
  const to = ({ lat, lng, address }: typeof BEN_THANH) => ({ pickupLat: lat, pickupLng: lng, pickupAddress: address });
  const move = (place: typeof BEN_THANH, more: object) =>
    rider.send('POST', `/rides/${ride.id}/change-pickup`, { ...to(place), ...more });

  expect((await move(BEN_THANH, { preview: true })).body).toMatchObject({ unchanged: true, differenceVnd: 0 });
  // Enough to count as another place, so a quote is needed, but too little to change the price.
  const nextDoor = { ...BEN_THANH, lat: BEN_THANH.lat + 0.00002 }; // two metres
  const { body: quote } = await move(nextDoor, { preview: true });
  expect(quote).toMatchObject({ unchanged: false, differenceVnd: 0, quoteToken: expect.any(String) });
  expect((await move(nextDoor, { quoteToken: quote.quoteToken })).body).toMatchObject(to(nextDoor));
  // The one move is used up by now, so even a preview of another is refused.
  expect((await move(MUSEUM, { preview: true })).status).toBe(409);
});

test('an offer that nobody answers goes to the next driver, and the first may be asked again', async () => {
  // Gives the car driver a bike, so that both drivers can take the same ride and only their
  // distance decides who is asked first.
  await service.send('PATCH', `/__local/accounts/driver/${CAR_DRIVER}`, { vehicleType: 'BIKE' });
  const near = await phoneOf('driver', BIKE_DRIVER);
  const farther = await phoneOf('driver', CAR_DRIVER);
  await goOnline(near);
  await goOnline(farther, MUSEUM);
  const ride = await book(await phoneOf('rider', RIDER));

  const first = await near.nextEvent('ride:new');
  // The ride is offered to one driver at a time; while the nearer one has not answered, the other
  // has nothing.
  expect((await farther.ok('GET', '/drivers/me/offers')).offers).toEqual([]);
  // Long enough for the first offer to lapse unanswered. Its id is dead from then on, even though
  // the ride is still free.
  await clock(15_000);
  expect(await near.nextEvent('ride:offerExpired')).toEqual({ rideId: ride.id, offerId: first.offerId });
  await farther.nextEvent('ride:new');
  expect((await near.send('POST', `/offers/${first.offerId}/accept`)).body.code).toBe('OFFER_EXPIRED');

  expect(await farther.ok('POST', `/rides/${ride.id}/skip`, {})).toEqual({ skipped: true });
  // With the second driver out, the nearer one is asked again after this time. It is a new offer
  // with its own id, and only that one can be accepted.
  await clock(10_000);
  const again = await near.nextEvent('ride:new');
  expect(again.offerId).not.toBe(first.offerId);
  await near.ok('POST', `/offers/${again.offerId}/accept`);
  expect((await farther.send('POST', `/rides/${ride.id}/accept`)).body.code).toBe('RIDE_TAKEN');
});

test('a driver can hold one more ride during a ride, and their other offers then end at once', async () => {
  const driver = await phoneOf('driver', BIKE_DRIVER);
  await goOnline(driver);
  // Has the service make up customers for this driver and returns the ids of their rides in order;
  // the checks on the offers below depend on that order.
  const customers = async (times: number) => {
    const { body } = await service.send('POST', '/__local/customers', { driver: BIKE_DRIVER, times });
    return (body as unknown as { rideId: string }[]).map(({ rideId }) => rideId);
  };
  const accept = ({ offerId }: { offerId: string }) => driver.send('POST', `/offers/${offerId}/accept`);
  const [first] = await customers(1);
  await accept(await driver.nextEvent('ride:new'));
  // The first ride has to be under way before the next customers come, as their offers are
  // expected with the source RELAY.
  for (const step of ['arrive', 'start']) {
    await service.send('POST', `/__local/rides/${first}/play`, { as: 'driver', step });
  }

  // Two rides can be on offer to the same driver at once. Accepting one fills the only free place,
  // so the other offer ends without waiting for its time to run out.
  const [next, other] = await customers(2);
  const offers = [await driver.nextEvent('ride:new'), await driver.nextEvent('ride:new')];
  expect(offers.map(({ id, source }) => [id, source])).toEqual([
    [next, 'RELAY'],
    [other, 'RELAY'],
  ]);
  expect((await accept(offers[0])).status).toBe(200);
  expect(await driver.nextEvent('ride:offerExpired')).toEqual({ rideId: other, offerId: offers[1].offerId });
  expect((await accept(offers[1])).status).toBe(409);
  // With one ride running and one held there is no room left, so a further customer brings no
  // offer at all.
  await customers(1);
  expect((await driver.ok('GET', '/drivers/me/offers')).offers).toEqual([]);
});

test('with "auto-accept", the service accepts an offer for the driver once their app has opened it', async () => {
  const driver = await phoneOf('driver', BIKE_DRIVER);
  await goOnline(driver);
  await driver.ok('PATCH', '/drivers/me/auto-accept', { autoAcceptEnabled: true });
  const rider = await phoneOf('rider', RIDER);
  const { id } = await book(rider);
  await driver.nextEvent('ride:new');
  // Five seconds pass and nothing happens, because the driver's app has not opened the ride yet.
  // Time alone does not accept it.
  await clock(5_000);
  expect((await rider.ok('GET', `/rides/${id}`)).status).toBe('SEARCHING');
  // This request is what counts as opening the ride. One more second is then enough for the
  // service to accept it.
  await driver.ok('GET', `/rides/${id}`);
  await clock(1_000);
  expect((await rider.ok('GET', `/rides/${id}`)).status).toBe('ACCEPTED');
});

describe('a ride for later', () => {
  // Rounds up to a full half hour, so the pickup is between two and two and a half hours away: at
  // 10:10 it gives 12:30.
  const inTwoHours = () => new Date(Math.ceil((Date.now() + 2 * 3_600_000) / 1_800_000) * 1_800_000).toISOString();
  // Reckons from the real time, so it is right only as the first move of the clock in a test.
  const untilPickup = (scheduledAt: string, minutesBefore: number) =>
    clock(Date.parse(scheduledAt) - minutesBefore * 60_000 - Date.now());

  test('becomes the ride of the driver who has accepted it', async () => {
    const rider = await phoneOf('rider', RIDER);
    const driver = await phoneOf('driver', BIKE_DRIVER);
    await goOnline(driver);
    const scheduledAt = inTwoHours();
    const { id } = await book(rider, { scheduledAt });
    const invitation = await driver.nextEvent('ride:new');
    // Drivers are invited at once, long before the pickup, and the ride stays RESERVED; the source
    // OWNER sets this offer apart from one for a ride now.
    expect(invitation).toMatchObject({ status: 'RESERVED', source: 'OWNER', activityStatus: 'SCHEDULED' });
    await driver.ok('POST', `/offers/${invitation.offerId}/accept`);
    expect(await rider.nextEvent('ride:updated')).toMatchObject({ status: 'RESERVED', scheduledPhase: 'OWNER_HELD' });

    const now = await book(rider); // a rider with a reservation can still book a ride for now
    expect(await rider.ok('GET', '/rides/open')).toMatchObject({ id: now.id });
    await rider.ok('POST', `/rides/${now.id}/cancel`, { reason: 'Khách huỷ' });

    // At 29 minutes both limits in the schedule have passed: the lock at 45 minutes and the start
    // at 30, which makes the reservation the driver's accepted ride.
    await untilPickup(scheduledAt, 29);
    expect(await driver.ok('GET', `/rides/${id}`)).toMatchObject({
      status: 'ACCEPTED',
      scheduledPhase: 'OWNER_LOCKED',
    });
  });

  test('comes before a later one, whatever order they were booked in', async () => {
    const rider = await phoneOf('rider', RIDER);
    const tomorrow = new Date(Date.parse(inTwoHours()) + 24 * 3_600_000).toISOString();
    // A later ride is booked before and after the nearer one, so neither the first nor the last
    // booking would be the right answer by chance.
    await book(rider, { scheduledAt: tomorrow });
    const { id } = await book(rider, { scheduledAt: inTwoHours() });
    await book(rider, { scheduledAt: tomorrow });
    expect(await rider.ok('GET', '/rides/open')).toMatchObject({ id });
  });

  test('comes after the ride that is under way', async () => {
    const rider = await phoneOf('rider', RIDER);
    const play = (rideId: string, step: string) =>
      service.send('POST', `/__local/rides/${rideId}/play`, { as: 'driver', step });
    const scheduledAt = inTwoHours();
    const reserved = await book(rider, { scheduledAt });
    await play(reserved.id, 'accept');
    const { id } = await book(rider);
    for (const step of ['accept', 'arrive', 'start']) await play(id, step);
    // Now both rides are open, the reservation as ACCEPTED and the other as started. The rider
    // must still be shown the one they are sitting in.
    await untilPickup(scheduledAt, 29);
    expect((await rider.ok('GET', `/rides/${reserved.id}`)).status).toBe('ACCEPTED');
    expect(await rider.ok('GET', '/rides/open')).toMatchObject({ id });
  });

  test('is cancelled if no driver accepts it in time', async () => {
    const rider = await phoneOf('rider', RIDER);
    const scheduledAt = inTwoHours();
    const { id } = await book(rider, { scheduledAt });
    // No driver is online, so the reservation turns into an ordinary search at 30 minutes before
    // the pickup.
    await untilPickup(scheduledAt, 29);
    expect((await rider.ok('GET', `/rides/${id}`)).status).toBe('SEARCHING');
    // From 29 minutes before the pickup to 11 minutes after it. Nobody cancelled the ride, so
    // `cancelledBy` is null and only the reason tells what happened.
    await clock(40 * 60_000);
    expect(await rider.ok('GET', `/rides/${id}`)).toMatchObject({
      status: 'CANCELLED',
      cancelledBy: null,
      cancelReason: 'Đã qua giờ đón, chưa ghép được tài xế',
    });
  });
});

test('a ride that is paid from the reward wallet holds the money, and takes it at the end', async () => {
  const rider = await phoneOf('rider', RIDER);
  const wallet = () => rider.ok('GET', '/wallet/referral-wallet');
  const { availableBalance } = await wallet();
  const payment = { paymentMethod: 'REFERRAL_WALLET' };
  const cancelled = await book(rider, payment);
  // Booking only holds the fare: the available balance falls by it at once, and cancelling brings
  // it back in full.
  expect((await wallet()).availableBalance).toBe(availableBalance - totalOf(cancelled));
  await rider.ok('POST', `/rides/${cancelled.id}/cancel`, { reason: 'Khách huỷ' });
  expect((await wallet()).availableBalance).toBe(availableBalance);

  const ride = await book(rider, payment);
  for (const step of ['accept', 'arrive', 'start', 'dropoff', 'complete']) {
    await service.send('POST', `/__local/rides/${ride.id}/play`, { as: 'driver', step });
  }
  // Completing turns the hold into a payment. The total balance is lower by one fare, the
  // cancelled ride has cost nothing, and no money is still held.
  expect(await wallet()).toMatchObject({ totalBalance: availableBalance - totalOf(ride), heldBalance: 0 });
});

test('a booking is refused if the price has risen or the vehicle is no longer offered', async () => {
  const rider = await phoneOf('rider', RIDER);
  const trip = { pickup: BEN_THANH, dropoff: AIRPORT, vehicleTypes: ['BIKE', 'CAR_GAS_4'] };
  const { estimates } = await rider.ok('POST', '/rides/estimate-multi', trip);
  // The price goes up after the estimate, so the total that the rider has seen is now too low for
  // the booking.
  await service.send('PATCH', '/__local/settings', { surge: { multiplier: 1.5 } });
  const seen = { expectedTotalVnd: estimates[0].priceSummary.customerPaysTotalVnd };
  await expect(book(rider, seen)).rejects.toThrow('RIDE_FARE_CHANGED');
  await service.send('PATCH', '/__local/settings', { serviceOfferings: { items: [] } });
  expect((await rider.send('POST', '/rides/estimate-multi', trip)).body).toMatchObject({
    code: 'SERVICE_OFFERING_INACTIVE',
    vehicleTypes: trip.vehicleTypes,
  });
});

test('tests can override fields of a ride, and turn estimates into guesses', async () => {
  const rider = await phoneOf('rider', RIDER);
  const { id } = await book(rider);
  // `scheduledContractWaiting` is not in the record as computed, so an override can add a field
  // too. `version` is not overridden; finding it below shows that the rest of the summary was
  // kept.
  await service.send('PATCH', `/__local/rides/${id}`, {
    scheduledContractWaiting: true,
    priceSummary: { otherFeesVnd: 3_000 },
  });
  expect(await rider.ok('GET', `/rides/${id}`)).toMatchObject({
    scheduledContractWaiting: true,
    priceSummary: { otherFeesVnd: 3_000, version: 1 },
  });
  await service.send('PATCH', '/__local/settings', { routing: { confirmed: false } });
  const trip = { pickup: BEN_THANH, dropoff: AIRPORT, vehicleTypes: ['BIKE'] };
  expect((await rider.ok('POST', '/rides/estimate-multi', trip)).estimates[0].durationSource).toBe('ESTIMATED');
});

test('`/__local/drive` moves the driver’s phone to the next stop, and no further', async () => {
  const rider = await phoneOf('rider', RIDER);
  await phoneOf('driver', BIKE_DRIVER);
  const { id } = await book(rider);
  const drive = async (seconds: number) => (await service.send('POST', '/__local/drive', { seconds })).body.position;
  const at = ({ lat, lng }: { lat: number; lng: number }) =>
    expect.objectContaining({ latitude: lat, longitude: lng, heading: expect.any(Number) });
  // The phone is connected but its driver has no ride, so there is nowhere to drive and no
  // position.
  expect(await drive(1)).toBeNull();
  // Names the phone, so that the ride goes to the driver whose phone is being moved.
  await service.send('POST', `/__local/rides/${id}/play`, { as: 'driver', step: 'accept', phone: BIKE_DRIVER });
  expect(await drive(1)).not.toEqual(at(BEN_THANH));
  // An hour is far more than the way needs, so the phone must stop at the pickup. The next second
  // leaves it there, without a heading as it no longer moves.
  expect(await drive(3_600)).toEqual(at(BEN_THANH));
  expect(await drive(1)).toEqual({ latitude: BEN_THANH.lat, longitude: BEN_THANH.lng, accuracy: 5 });
  // Only the arrival and the start make the drop-off the next stop; until then more driving
  // changes nothing.
  await service.send('POST', `/__local/rides/${id}/play`, { as: 'driver', step: 'arrive' });
  await service.send('POST', `/__local/rides/${id}/play`, { as: 'driver', step: 'start' });
  expect(await drive(3_600)).toEqual(at(AIRPORT));
});

test('the autopilot drives a ride to its end by itself', async () => {
  const rider = await phoneOf('rider', RIDER);
  // The stop on the way lets the test check that the autopilot visits it and does not go straight
  // to the drop-off.
  const { id } = await book(rider, { intermediateDestination: MUSEUM });
  await service.send('PATCH', '/__local/autopilot', { on: true, speed: 20 });
  await clock(5 * 60_000);
  expect(await rider.ok('GET', `/rides/${id}`)).toMatchObject({
    status: 'COMPLETED',
    intermediateDestinationArrivedAt: expect.any(String),
  });
  const positions = rider.events.filter(({ event }) => event === 'ride:driverLocation');
  // A jump to the end would also complete the ride. This many positions show that the rider could
  // follow the driver along the way.
  expect(positions.length).toBeGreaterThan(20);
});
