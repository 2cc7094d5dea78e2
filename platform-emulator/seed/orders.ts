/*
 * Fills the store with orders in batches, each described by a function that book calls with an
 * index. Fixed batches for particular situations come first, then partner and customer orders, and
 * then the driver search for whatever is on the marketplace. Two batches at the end top up the
 * open orders and the overall total. Their sizes are measured from the store, so they must stay
 * last and in this order.
 */
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  AssignmentKind,
  CarrierEngagementState,
  CarrierKind,
  CashCollectionOutcome,
  CashPayer,
  OrderExecutionOutcome,
  OrderOrigin,
  OrderTrackingStage,
  PackageProofExceptionCode,
  PackageScanKind,
} from "#sdk/gen/orders/v1/order_pb";
import { STANDING_JOBS_KEY, searchUntilPickup } from "../orders/driver-search";
import { isOnMarketplace } from "../orders/order-access";
import { createBooking } from "./booking";
import { seedCustomerOrders, seedPartnerOrders } from "./customer-orders";
import { addMinutes } from "./days";
import type { OrderFields, SeedWorld } from "./order-builder";
import { CUSTOMER_SITES, DISTANT_SITES, idOfName, LAHN_SITES, type Site } from "./sites";

/**
 * Statuses that still mean work; completed and cancelled orders do not count towards the wanted
 * number.
 */
const OPEN = new Set([OrderStatus.PENDING, OrderStatus.ACCEPTED, OrderStatus.IN_TRANSIT]);

type OrderCounts = {
  /**
   * Measured against every order in the store, including other organizations' and those filed
   * before this function runs.
   */
  total: number;
  /** How many the fleet has to carry out within a week, at least. */
  open: number;
  /**
   * Kept out of the fixed batches; used just for topping up.
   */
  furtherSites: readonly Site[];
};

/** Every order that is on no tour of today, up to the wanted total. */
export function seedOrders(
  world: SeedWorld,
  fleetDriverIds: readonly string[],
  { total, open, furtherSites }: OrderCounts,
): void {
  const { store, now, random } = world;

  // One booking is shared with the partner and customer orders seeded further down.
  const booking = createBooking(world);
  const { book, between, workday, past, delivered, anyType } = booking;

  const rheinland = { organizationId: "org-rheinland", userId: "user-tobias", isInternal: true };
  // Customer sites are listed twice to weigh more than distant ones. The spread makes a new array,
  // so adding furtherSites later leaves the shared lists untouched.
  const customers = [...CUSTOMER_SITES, ...CUSTOMER_SITES, ...DISTANT_SITES];

  // Today and in the coming days: what dispatchers still have to do.
  book(9, () => ({ ...rheinland, route: between(CUSTOMER_SITES), pickupAt: workday(0), vehicleTypeId: anyType() }));
  // Covers the mixed states of planning: of 14 orders the seven with an even index have a driver,
  // and of those 0, 4, 8 and 12 are acknowledged while 2, 6 and 10 still wait.
  book(14, (index) => ({
    ...rheinland,
    route: between(customers),
    pickupAt: workday(1 + (index % 6)),
    vehicleTypeId: anyType(),
    ...(index % 2 === 0 ? { driverId: random.pick(fleetDriverIds), isAcknowledged: index % 4 === 0 } : {}),
  }));
  // Orders without a fixed time: the empty scheduledTime replaces the one derived from pickupAt,
  // which is still needed for the pickup window.
  book(3, () => ({
    ...rheinland,
    route: between(CUSTOMER_SITES),
    pickupAt: workday(2),
    vehicleTypeId: anyType(),
    more: { scheduledTime: "" },
  }));

  // Passed on: to the partner fleet, and to drivers without an account.
  const offers = [CarrierEngagementState.OFFERED, CarrierEngagementState.ACCEPTED, CarrierEngagementState.DECLINED];
  // One order per state of the offer, on three successive workdays.
  book(offers.length, (index) => ({
    ...rheinland,
    route: between(DISTANT_SITES, LAHN_SITES),
    pickupAt: workday(1 + index),
    vehicleTypeId: "long-van",
    more: { carrierEngagement: partnerOffer(offers[index], now) },
  }));
  // Has no driverId, as these drivers have no account; status and assignment come in through more
  // instead. Pickups run from the workday before today to two workdays ahead.
  book(4, (index) => ({
    ...rheinland,
    route: between(CUSTOMER_SITES, DISTANT_SITES),
    pickupAt: workday(index - 1),
    vehicleTypeId: "truck-12",
    more: externalDriver(index),
  }));
  book(6, () => {
    // Drawn once and kept, because the cancellation is set 90 minutes before this very pickup.
    const pickupAt = past();
    return {
      ...rheinland,
      route: between(customers),
      pickupAt,
      vehicleTypeId: anyType(),
      cancelledAt: addMinutes(pickupAt, -90),
    };
  });

  // Booked by customers of the fleet themselves, on its page, by e-mail or from their own system.
  const channels = ["public", "email", "api", "directed"];
  // Each channel occurs twice. Channel, day and driver all follow from the index, so "public" and
  // "api" orders have a driver and the other two do not. The origin replaces the internal one that
  // isInternal would give.
  book(8, (index) => ({
    ...rheinland,
    route: between(CUSTOMER_SITES),
    pickupAt: workday(index % 4),
    vehicleTypeId: anyType(),
    ...(index % 2 === 0 ? { driverId: random.pick(fleetDriverIds), isAcknowledged: true } : {}),
    more: { origin: OrderOrigin.UNSPECIFIED, bookingChannel: channels[index % channels.length] },
  }));

  // Endings that are no plain delivery, cash, and a package that did not scan.
  const endings: OrderFields[] = [
    { executionOutcome: OrderExecutionOutcome.PARTIALLY_DELIVERED },
    { executionOutcome: OrderExecutionOutcome.RETURNED },
    cash(CashCollectionOutcome.COLLECTED_FULL),
    cash(CashCollectionOutcome.COLLECTED_PARTIAL),
    missingPackage(now),
  ];
  // One completed order per ending, each a workday further back. The steps make it completed, and
  // the ending is laid over that through more.
  book(endings.length, (index) => {
    const pickupAt = workday(-1 - index);
    const driverId = random.pick(fleetDriverIds);
    return {
      ...rheinland,
      route: between(CUSTOMER_SITES),
      pickupAt,
      vehicleTypeId: anyType(),
      driverId,
      steps: delivered(pickupAt),
      more: endings[index],
    };
  });

  seedPartnerOrders(booking);
  seedCustomerOrders(world, booking, fleetDriverIds);
  // Taken after the customer orders are in, so that their jobs are included; the batches that
  // follow are internal.
  const jobs = store.orders.list().filter(isOnMarketplace);
  for (const job of jobs) searchUntilPickup(job, now);
  store.values.set(
    STANDING_JOBS_KEY,
    jobs.map(({ id }) => id),
  );

  // Counts what the batches above have already produced, whatever their mix of statuses.
  const openNow = store.orders.list(rheinland.organizationId).filter(({ status }) => OPEN.has(status)).length;
  // Each of these is pending or accepted and so adds exactly one: with 60 wanted and 45 there, 15
  // are booked. Of every twelve, indexes 0, 4, 6 and 8 get a driver, and 0 and 6 are the two for
  // the next workday.
  book(open - openNow, (index) => ({
    ...rheinland,
    route: between(furtherSites),
    pickupAt: workday(1 + (index % 6)),
    vehicleTypeId: anyType(),
    // Tomorrow is planned, later days only in part.
    ...(index % 6 === 0 || index % 4 === 0 ? { driverId: random.pick(fleetDriverIds) } : {}),
  }));

  // The fleet's past deliveries fill up the rest.
  customers.push(...furtherSites);
  // The size is read before the batch starts, and completed orders leave the open count as it is.
  // For index 0, only the assignment is taken from externalDriver, so the status from the steps
  // remains, and the empty proof replaces the one with times.
  book(total - store.orders.size, (index) => {
    const pickupAt = past();
    const route = between(customers);
    // A quarter of the routes get a stop between pickup and drop-off. This has to happen before
    // the steps are made, since route.length tells how many stops to complete.
    if (random.chance(0.25)) route.splice(1, 0, random.pick(CUSTOMER_SITES));
    return {
      ...rheinland,
      route,
      pickupAt,
      vehicleTypeId: anyType(),
      driverId: random.pick(fleetDriverIds),
      steps: delivered(pickupAt, route.length),
      reference: `RT-${20_000 + index}`,
      // One went by a subcontractor who has not handed in his proof yet.
      ...(index === 0 && { more: { assignment: externalDriver(0).assignment, proofOfDelivery: {} } }),
    };
  });
}

/**
 * The offer was made 45 minutes ago and runs for 195 more, four hours in total. The agreed price
 * is missing here because seedOrder derives it from the fare.
 */
const partnerOffer = (state: CarrierEngagementState | undefined, now: Date): OrderFields["carrierEngagement"] => ({
  state,
  carrierOrganizationId: "org-lahn",
  carrierKind: CarrierKind.FLEET,
  carrierName: "Lahn Kurier GmbH",
  contractorName: "Rheinland Transporte GmbH",
  offeredAt: timestampFromDate(addMinutes(now, -45)),
  expiresAt: timestampFromDate(addMinutes(now, 195)),
  declineReason: state === CarrierEngagementState.DECLINED ? "Kein Fahrzeug frei" : "",
});

/**
 * Sets the status itself, since a seed without driverId would otherwise come out as pending. Odd
 * and even indexes stand for two subcontractors, and every detail that depends on the parity, the
 * account id included, has to switch together.
 */
const externalDriver = (index: number): OrderFields => ({
  status: OrderStatus.ACCEPTED,
  trackingStage: OrderTrackingStage.DRIVER_ASSIGNED,
  assignment: {
    kind: AssignmentKind.EXTERNAL_DRIVER,
    organizationId: "org-rheinland",
    snapshotName: index % 2 ? "Wolfgang Strehlau" : "Milena Horvat",
    externalAssignee: {
      name: index % 2 ? "Wolfgang Strehlau" : "Milena Horvat",
      company: index % 2 ? "Strehlau Güternah" : "Horvat Transporte",
      phone: `+4922155540${10 + index}`,
      email: index % 2 ? "dispo@strehlau.example" : "kontakt@horvat.example",
      crmAccountId: idOfName("subcontractor", String(index % 2)),
      vehiclePlate: index % 2 ? "GM-WS 310" : "SU-MH 52",
    },
  },
});

/**
 * Replaces the calculated fare with a fixed 149 euros. A partial collection reports 100 euros; a
 * full one reports no amount. The expected amount is added by seedOrder, and waypoint 1 is the
 * drop-off on a route of two sites.
 */
const cash = (outcome: CashCollectionOutcome): OrderFields => ({
  paymentMethod: "cash",
  fareTotal: { amountCents: 14_900n, currency: "EUR" },
  cashCollection: {
    required: true,
    waypoint: { index: 1 },
    payer: CashPayer.RECIPIENT,
    reportedAmount:
      outcome === CashCollectionOutcome.COLLECTED_PARTIAL ? { amountCents: 10_000n, currency: "EUR" } : undefined,
    outcome,
  },
});

/**
 * Two different barcodes: the first was loaded, the second could not be found five minutes later.
 * Both times count back from now, a little under 32 hours, and not from the order's pickup.
 */
const missingPackage = (now: Date): OrderFields => ({
  packageScans: [
    {
      eventId: "scan-1",
      kind: PackageScanKind.LOADED,
      barcodeValue: "4000000001234",
      occurredAt: timestampFromDate(addMinutes(now, -1900)),
    },
    {
      eventId: "scan-2",
      kind: PackageScanKind.EXCEPTION,
      exceptionCode: PackageProofExceptionCode.PACKAGE_NOT_FOUND,
      barcodeValue: "4000000001241",
      note: "Ein Karton fehlt auf der Palette",
      occurredAt: timestampFromDate(addMinutes(now, -1895)),
    },
  ],
});
