// The transport contract of a car ride, made from the ride's present record.
import type { RideTransportContract } from '@/rides/record/rideAnswers';
import { type Account, accountById } from '../base/accounts.ts';
import { timeText } from '../base/clock.ts';
import { refuse } from '../base/refusal.ts';
import type { Resource } from '../base/routes.ts';
import { keep } from '../base/state.ts';
import { driverOf } from '../drivers.ts';
import { vehicleOf } from '../vehicles.ts';
import { priceSummaryOf } from './prices.ts';
import { type Ride, rideOf } from './ride.ts';
import { includedVat, OPERATOR_NAME, VAT_PERCENT } from './rideView.ts';

/**
 * Serves the contract of a single ride on request, and none of it is stored. The route finds the
 * ride for the signed-in account and refuses it unless it is a car ride that a driver has once
 * accepted. It then assembles the answer from the ride, the accounts, the driver's vehicle and the
 * price summary. Rides marked through the shared set of ids take a detour that lays a few other
 * fields over the same contract. The contract therefore changes whenever the ride does, and its
 * revision number tells how often the route has been altered.
 */
const TERMS = [
  'Hãng xe đưa hành khách từ điểm đón đến điểm đến đã thoả thuận, đúng loại xe và đúng giá đã báo.',
  'Giá cước đã gồm thuế giá trị gia tăng. Phí cầu đường, gửi xe và sân bay được cộng theo thực tế.',
  'Khi hành khách đổi điểm đến, giá mới được báo trước và chỉ áp dụng sau khi hành khách đồng ý.',
];

/**
 * Holds ride ids only. A marked ride still gets its contract computed anew on each request, and
 * the mark merely chooses the other form.
 */
const state = keep('contracts', () => ({ rebuilt: new Set<string>() }));

/** Marks a ride as older than the stored contracts. Its contract is rebuilt, and has more data of the passenger. */
export const rebuildContract = (rideId: string) => state.rebuilt.add(rideId);

export const rideContract: Resource = {
  routes({ signedIn }) {
    signedIn.get('/rides/:id/transport-contract', {}, ({ account, params }) => {
      const ride = rideOf(account, params.id);
      const isCar = vehicleOf(ride.vehicleType).category === 'car';
      // Both causes give the same 404, so the app can't tell a motorbike ride from a car ride that
      // nobody has accepted yet.
      if (!isCar || !wasAccepted(ride)) refuse(404, 'Chuyến đi này không có hợp đồng vận tải.');
      return state.rebuilt.has(ride.id) ? rebuiltContractFor(account, ride) : contractFor(ride);
    });
  },
};

/**
 * Looks through the whole history instead of the present status. A ride that was accepted and
 * later completed or cancelled keeps its contract, while one cancelled during the first search
 * never gets one.
 */
const wasAccepted = ({ statusHistory }: Ride) => statusHistory.some(({ status }) => status === 'ACCEPTED');

/**
 * Starts from the ordinary contract, so a change in contractFor reaches both forms.
 */
function rebuiltContractFor({ role }: Account, ride: Ride): RideTransportContract {
  const contract = contractFor(ride);
  const identity = { identityNumber: '079090001234', address: '12 Nguyễn Trãi, Phường Bến Thành, Quận 1' };
  // The spread has to come first, because the fields after it replace the schema and the flag of
  // the ordinary contract. The identity fields are added for the rider alone. A driver who opens
  // the same contract gets the passenger without them.
  return {
    ...contract,
    schema: 'kivra.ride-contract.v5',
    legacyReconstructed: true,
    passenger: { ...contract.passenger, ...(role === 'rider' ? identity : {}) },
  };
}

function contractFor(ride: Ride): RideTransportContract {
  const { trip, charges, vehicleType } = ride;
  const rider = accountById(ride.riderId);
  // Without a driver this is null, and the driver and vehicle sections below become null too
  // instead of holding empty fields.
  const driverAccount = ride.driverId === null ? null : accountById(ride.driverId);
  const driver = driverAccount && driverOf(driverAccount);
  const summary = priceSummaryOf(charges);
  // Each change of the dropoff counts, but the pickup adds at most one, as the ride keeps just the
  // time of its change. Two new dropoffs and a moved pickup make 3 changes, hence revision 4.
  const changes = ride.dropoffChanges.length + (ride.pickupChangedAt ? 1 : 0);
  // The booked time wins, then the time of acceptance, then that of creation. An unscheduled ride
  // accepted at 10:02 with a trip of 25 minutes is expected to last from 10:02 to 10:27.
  const expectedStartAt = ride.scheduledAt ?? ride.acceptedAt ?? ride.createdAt;
  // The type the driver really drives goes before the type that was booked, which serves only when
  // no driver is known.
  const driverVehicle = driver?.vehicleType ?? vehicleType;
  return {
    contractCode: `HD-${ride.id.slice(0, 8).toUpperCase()}`,
    revision: changes + 1,
    status: statusOf(ride, changes),
    schema: 'kivra.ride-contract.v6',
    proposedAt: ride.createdAt,
    acceptedAt: ride.acceptedAt,
    completedAt: ride.completedAt,
    createdAt: ride.createdAt,
    cancellation: ride.status === 'CANCELLED' ? { reason: ride.cancelReason } : null,
    legacyReconstructed: false,
    carrier: {
      name: OPERATOR_NAME,
      address: 'Thành phố Hồ Chí Minh',
      phone: '1900 0000',
      taxCode: '0300000000',
      representative: 'Trần Quốc Bảo',
      representativeId: '079080000000',
      frameworkContractCode: 'HDK-2026-001',
      frameworkContractDate: '2026-01-01T00:00:00.000Z',
    },
    passenger: {
      name: rider?.name ?? null,
      phone: rider?.phone ?? null,
      passengerCount: ride.passengerCount ?? 1,
    },
    passengerList: ride.passengerList,
    itinerary: {
      pickupAddress: ride.pickup.address,
      intermediateDestinationAddress: ride.intermediateDestination?.address ?? null,
      dropoffAddress: ride.dropoff.address,
      dropoffChangeHistory: ride.dropoffChanges,
      distanceKm: trip.distanceKm,
      scheduledAt: ride.scheduledAt,
      durationMin: trip.durationMin,
      expectedStartAt,
      expectedEndAt: timeText(Date.parse(expectedStartAt) + trip.durationMin * 60_000),
      actualStartAt: ride.startedAt,
      actualEndAt: ride.arrivedDropoffAt,
    },
    driver: driverAccount && {
      name: driverAccount.name,
      phone: driverAccount.phone,
      vehicleType: driverVehicle,
      licensePlate: driver?.licensePlate ?? null,
    },
    vehicle: driver && {
      type: driverVehicle,
      licensePlate: driver.licensePlate,
      brand: driver.vehicleBrand,
      model: driver.vehicleModel,
      seatCount: vehicleOf(driverVehicle).seats,
    },
    payment: {
      method: ride.paymentMethod,
      fareAmount: summary.routeFareAmountVnd,
      discountAmount: summary.discountVnd,
      dropoffChangeCount: ride.dropoffChanges.length,
      referralWalletAmount: summary.walletPaidVnd,
      cashAmount: summary.cashDueVnd,
      contractValue: summary.customerPaysTotalVnd,
      vatIncluded: true,
      includedVatPercent: VAT_PERCENT,
      includedVatAmount: includedVat(summary.routeFareAmountVnd),
      priceSummary: summary,
    },
    terms: TERMS,
    responsibilities: {
      passenger: 'Có mặt đúng giờ tại điểm đón, thắt dây an toàn và thanh toán đủ giá đã báo.',
      driver: 'Lái xe an toàn, đúng lộ trình đã thoả thuận và giữ gìn hành lý của hành khách.',
      carrier: 'Bảo đảm xe và tài xế đủ điều kiện kinh doanh vận tải.',
      complaintChannel: 'Mục Hỗ trợ trong ứng dụng.',
      compensation: 'Thiệt hại được bồi thường theo quy định của pháp luật.',
    },
  };
}

/**
 * An ended ride shows how it ended, even if it was changed before. All other states fall together
 * into two values, which is sound only because the route has already checked that the ride was
 * accepted.
 */
function statusOf({ status }: Ride, changes: number) {
  if (status === 'COMPLETED' || status === 'CANCELLED') return status;
  return changes > 0 ? 'AMENDED' : 'ACCEPTED';
}
