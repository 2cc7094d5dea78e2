/*
 * Expands a short OrderSeed into a complete Order message and files it in the store, along with
 * its route progress and activity events. The seed's steps are replayed into progress first,
 * because status, arrival check and proof times are read from that result. The message is then
 * created with price and assignment, and afterwards patched with the values that depend on the
 * finished fields: carrier price, cash due, parties, settlement and cancellation. The history
 * comes last, since it reads the final status. Booking, assignment and acknowledgement times
 * appear both in the order and in its events, so their offsets must agree.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { MoneySchema, OrderStatus, PaymentStatus, TimeWindowSchema } from "#sdk/gen/common/v1/types_pb";
import { DispatchEventType, OrderActivityEventSchema } from "#sdk/gen/dispatch/v1/dispatch_pb";
import {
  AssignmentKind,
  CancellationParty,
  MarketplaceClaimStatus,
  type Order,
  OrderCancellationKind,
  OrderOrigin,
  OrderPartyRole,
  OrderPartySource,
  type OrderRouteProgress,
  OrderSchema,
  OrderTrackingStage,
  OrderVisibility,
  TimeWindowType,
  WaypointEventKind,
  WaypointKind,
} from "#sdk/gen/orders/v1/order_pb";
import type { AuthTables } from "../auth/auth-tables";
import { routeLength } from "../geo/route-length";
import { moneyOf } from "../orders/order-money";
import { routeWaypoints } from "../orders/order-route";
import { evaluateArrival } from "../orders/punctuality";
import { advanceProgress, stageOfProgress, startProgress } from "../orders/route-progress";
import { settlementOf } from "../orders/settlement";
import { fareFor } from "../pricing/fare";
import { WAITING_TERMS } from "../pricing/order-quote";
import { PLATFORM_TARIFF_OWNER } from "../pricing/tariff-owner";
import type { Store } from "../store/store";
import { inPlainLetters } from "./accounts";
import { addMinutes, earlier } from "./days";
import { shipmentOf } from "./goods";
import type { Random } from "./random";
import { addressOf, crmAccountId, DEPOT, type Site } from "./sites";

/** Fields of an order that is not made yet. */
export type OrderFields = Exclude<MessageInitShape<typeof OrderSchema>, Order>;

/**
 * Passed to every seeding step; the store is filled in place, and times that are relative to the
 * present are worked out from now.
 */
export type SeedWorld = { store: Store; accounts: AuthTables; now: Date; random: Random };

/** What the driver has done at a stop, and when. */
export type SeedStep = { stop: number; kind: WaypointEventKind; at: Date };

/**
 * Which optional fields are set decides the state: steps win over driverId, driverId alone means
 * accepted, and neither means pending. A cancelledAt overrides the result at the end.
 */
export type OrderSeed = {
  organizationId: string;
  /**
   * On a marketplace order this user becomes the customer party, on others the dispatcher of the
   * assignment. The user is also the actor of the created and cancelled events.
   */
  userId: string;
  /** From pickup to drop-off. */
  route: [Site, Site, ...Site[]];
  /**
   * Also opens the 60-minute pickup window that the arrival is judged against.
   */
  pickupAt: Date;
  bookedAt: Date;
  vehicleTypeId: string;
  /** Carried out by the fleet itself, not by way of the platform. */
  isInternal?: boolean;
  /**
   * Needs a row in both the user and the member table, as assignmentOf takes name and organization
   * from there.
   */
  driverId?: string;
  /**
   * Has three states: true and false both leave the tracking stage at driver assigned, with or
   * without an acknowledgement, while undefined counts as acknowledged and already on the way to
   * the pickup.
   */
  isAcknowledged?: boolean;
  /**
   * Must be in order of time: the steps are replayed as listed, and the last one dates the order's
   * update and completion.
   */
  steps?: SeedStep[];
  cancelledAt?: Date;
  reference?: string;
  /** Anything else that is special about the order. */
  more?: OrderFields;
};

/**
 * Amounts are whole cents as bigint, so every division on them drops the remainder.
 */
const money = (amountCents: bigint) => ({ amountCents, currency: "EUR" });

export const locationOf = (site: Site) => {
  const { latitude, longitude } = site;
  return { address: addressOf(site), latitude, longitude };
};

/** Both stops of an order done, the way it usually goes. */
export function deliveredSteps(pickupAt: Date, stopCount: number, random: Random): SeedStep[] {
  // The first arrival is up to 10 minutes early or 12 late, and each later time builds on the one
  // before, so steps never run backwards. With a 09:00 pickup and draws of 5, 10 and 40, the
  // driver arrives at 09:05, completes at 09:15 and reaches the next stop at 09:55.
  let at = addMinutes(pickupAt, random.int(-10, 12));
  return Array.from({ length: stopCount }, (_, stop) => {
    const arrived = at;
    const completed = addMinutes(arrived, random.int(8, 25));
    at = addMinutes(completed, random.int(25, 70));
    return [
      { stop, kind: WaypointEventKind.ARRIVED, at: arrived },
      { stop, kind: WaypointEventKind.COMPLETED, at: completed },
    ];
  }).flat();
}

/** Files an order with everything that belongs to it: progress, history, money and parties. */
export function seedOrder(world: SeedWorld, seed: OrderSeed): Order {
  // The steps below depend on each other: progress before the message, patches after it, then
  // storing, then history.
  const { store, now, random } = world;
  const id = random.uuid();
  // Pickup and drop-off are not counted as stops in between, so a route of three sites passes 1.
  const waypoints = routeWaypoints(id, seed.route.length - 2);
  // Keeps the booking at least 20 minutes back, so that the assignment 9 minutes and the
  // acknowledgement 16 minutes after it still lie before now.
  const bookedAt = earlier(seed.bookedAt, addMinutes(now, -20));

  let progress = startProgress(waypoints, timestampFromDate(bookedAt));
  for (const { stop, kind, at } of seed.steps ?? []) {
    const waypoint = waypoints[stop];
    // Each step works on the progress the previous one returned. A step whose stop is not on the
    // route is skipped.
    if (waypoint) progress = advanceProgress(progress, waypoint, kind, timestampFromDate(at));
  }
  store.routeProgress.put(id, progress, id);

  // The spreads are ordered on purpose: seed.more comes after stage, assignment and price and can
  // replace any of them, while etag follows it and cannot be replaced. The etag counts up from 2
  // by one per step, so two stops with four steps give "6".
  const order = create(OrderSchema, {
    id,
    organizationId: seed.organizationId,
    userId: seed.userId,
    ...stageOf(seed, progress),
    origin: seed.isInternal ? OrderOrigin.FLEET_INTERNAL : OrderOrigin.MARKETPLACE,
    visibility: seed.isInternal ? OrderVisibility.FLEET_ONLY : OrderVisibility.MARKETPLACE,
    vehicleTypeId: seed.vehicleTypeId,
    scheduledTime: seed.pickupAt.toISOString(),
    pickup: locationOf(seed.route[0]),
    stops: seed.route.slice(1, -1).map(locationOf),
    dropoff: locationOf(seed.route.at(-1) as Site),
    routeWaypoints: waypoints,
    waypointDetails: seed.route.map((site, waypointIndex) => {
      // Sites and waypoints are matched by position, which holds because both run from pickup over
      // the stops to drop-off.
      const waypointId = waypoints[waypointIndex]?.waypointId;
      return { waypointIndex, waypointId, placeName: site.name, contact: contactAt(site, random) };
    }),
    waypointTimeWindows: [
      {
        waypoint: waypoints[0],
        timeWindow: {
          start: timestampFromDate(seed.pickupAt),
          end: timestampFromDate(addMinutes(seed.pickupAt, 60)),
        },
        windowType: TimeWindowType.SOFT,
        arrival: arrivalOf(seed, progress),
      },
    ],
    proofOfDelivery: {
      pickupSubmittedAt: progress.waypoints[0]?.completedAt,
      dropoffSubmittedAt: progress.waypoints.at(-1)?.completedAt,
    },
    internalReference: seed.reference,
    shipmentDetails: shipmentOf(id, { ...seed, goods: seed.route[0].goods }, random),
    assignment: seed.driverId ? assignmentOf(world, seed, bookedAt) : undefined,
    createdAt: timestampFromDate(bookedAt),
    updatedAt: timestampFromDate(seed.cancelledAt ?? seed.steps?.at(-1)?.at ?? bookedAt),
    crmContext: seed.isInternal ? customerOf(seed) : undefined,
    customerTrackingEnabled: true,
    ...priceOf(world, seed),
    ...seed.more,
    etag: String(2 + (seed.steps?.length ?? 0)),
  });
  // Read from the created message and not from the seed, so that a fare, engagement or assignment
  // given in seed.more is the one that counts.
  const { fareTotal, carrierEngagement, assignment } = order;
  for (const carrier of [carrierEngagement, assignment?.externalAssignee]) {
    // In whole euros, with a fifth left for the fleet.
    const euros = (fareTotal?.amountCents ?? 0n) / 125n;
    // A fare of 14,900 cents gives 14900 / 125 = 119 euros with the remainder dropped, and so
    // 11,900 cents. Without a fare the price is zero.
    if (carrier) carrier.agreedPrice = create(MoneySchema, money(euros * 100n));
  }
  // Has to wait until the order exists, because the amount due is worked out from the finished
  // order.
  if (order.cashCollection) order.cashCollection.expectedAmount = create(MoneySchema, money(moneyOf(order).due));
  // Uses the final assignment and origin, either of which seed.more may have replaced.
  order.parties = partiesOf(world, order);
  // Depends on the completed status, so it must run before cancel overwrites that status.
  if (order.status === OrderStatus.COMPLETED && !seed.isInternal) order.settlement = settlementOf(order);
  if (seed.cancelledAt) cancel(order, seed.cancelledAt);
  // Stored after the last change to the order, so the store receives it finished.
  store.orders.put(id, order, order.organizationId);
  // Comes after cancel, so a cancelled order gets no completed event.
  seedHistory(world, order, seed, bookedAt);
  return order;
}

/**
 * Yields nothing until the driver has reached the pickup. The window repeats the 60 minutes set in
 * waypointTimeWindows, and both must change together.
 */
function arrivalOf({ pickupAt }: OrderSeed, { waypoints: [pickup] }: OrderRouteProgress) {
  if (!pickup?.arrivedAt) return undefined;
  const window = { start: timestampFromDate(pickupAt), end: timestampFromDate(addMinutes(pickupAt, 60)) };
  return evaluateArrival(pickup.arrivedAt, create(TimeWindowSchema, window), 15);
}

/** Who ordered: the sender, or the recipient when the goods come from the fleet's own store. */
function customerOf({ route, organizationId }: OrderSeed): OrderFields["crmContext"] {
  // Compares by identity, so a route from the fleet's store has to start with the DEPOT object
  // itself; a copy would make the depot the customer.
  const customer = route[0] === DEPOT ? route.at(-1) : route[0];
  const account = customer && crmAccountId(organizationId, customer);
  return { crmAccountId: account, crmAccountDisplayName: customer?.name };
}

/**
 * Takes the first case that fits: recorded steps, then a driver, then nobody. An empty steps list
 * counts as none. Without a driver, internal orders have no tracking stage, while marketplace
 * orders are looking for one.
 */
function stageOf({ steps = [], driverId, isAcknowledged, isInternal }: OrderSeed, progress: OrderRouteProgress) {
  if (steps.length > 0) return stageOfProgress(progress);
  if (driverId) {
    const { DRIVER_ASSIGNED, DRIVER_EN_ROUTE_TO_PICKUP } = OrderTrackingStage;
    // Tests for undefined rather than for falsy, because false means assigned but not yet
    // confirmed.
    const trackingStage = isAcknowledged === undefined ? DRIVER_EN_ROUTE_TO_PICKUP : DRIVER_ASSIGNED;
    return { status: OrderStatus.ACCEPTED, trackingStage };
  }
  const trackingStage = isInternal ? OrderTrackingStage.UNSPECIFIED : OrderTrackingStage.FINDING_DRIVER;
  return { status: OrderStatus.PENDING, trackingStage };
}

const FIRST_NAMES = [
  "Anke",
  "Bernd",
  "Carla",
  "Dirk",
  "Elif",
  "Frank",
  "Gesa",
  "Hakan",
  "Ines",
  "Jörg",
  "Kira",
  "Lars",
];
const LAST_NAMES = [
  "Ahlers",
  "Böttcher",
  "Conrads",
  "Dahmen",
  "Ebeling",
  "Frings",
  "Gerlach",
  "Heuser",
  "Itter",
  "Jansen",
];

/** People at home answer themselves. */
function contactAt({ name, goods }: Site, random: Random) {
  // Drawn even when a household's own name replaces it, so the number of random draws does not
  // depend on the kind of site.
  const person = `${random.pick(FIRST_NAMES)} ${random.pick(LAST_NAMES)}`;
  const contact = goods === "household" ? name : person;
  // Each run of characters outside a to z becomes one dot, so "anke ahlers" turns into
  // "anke.ahlers". Capitals would become dots too, so inPlainLetters has to return lower case.
  const mailbox = inPlainLetters(contact).replace(/[^a-z]+/g, ".");
  return { name: contact, phone: `+49221555${random.int(30000, 89999)}`, email: `${mailbox}@kunden.example` };
}

/**
 * Gathers the driver's name, membership and vehicle into a snapshot on the order. An omitted
 * isAcknowledged counts as true here, as it does in seedHistory.
 */
function assignmentOf(
  { accounts, store }: SeedWorld,
  { driverId = "", isAcknowledged = true }: OrderSeed,
  bookedAt: Date,
) {
  const user = accounts.user.find(({ id }) => id === driverId);
  const member = accounts.member.find(({ userId }) => userId === driverId);
  // String turns a missing member into the text "undefined", which is why the driver must be a
  // member of some organization.
  const organizationId = String(member?.organizationId);
  // A driver without a vehicle is fine: both the vehicle id and the snapshot then stay undefined.
  const vehicle = store.fleetVehicles
    .list(organizationId)
    .find(({ assignedDriverId }) => assignedDriverId === driverId);
  // The 9 minutes here and the 16 for the acknowledgement are repeated in seedHistory and have to
  // match it.
  const assignedAt = timestampFromDate(addMinutes(bookedAt, 9));
  return {
    kind: organizationId === "org-yildiz" ? AssignmentKind.MARKETPLACE_DRIVER : AssignmentKind.FLEET_MEMBER,
    organizationId,
    memberId: String(member?.id),
    driverUserId: driverId,
    snapshotName: String(user?.name),
    fleetVehicleId: vehicle?.id,
    vehicleSnapshot: vehicle && {
      brand: vehicle.brandName,
      model: vehicle.modelName,
      maskedPlate: vehicle.licensePlate,
      color: vehicle.color,
      photoUrl: vehicle.photoUrl,
    },
    assignedAt,
    acknowledgedBy: isAcknowledged ? driverId : "",
    acknowledgedAt: isAcknowledged ? timestampFromDate(addMinutes(bookedAt, 16)) : undefined,
  };
}

/** Internal orders have an agreed price, platform orders the standard one with the customer's fee. */
function priceOf({ store, random }: SeedWorld, { route, vehicleTypeId, isInternal }: OrderSeed): OrderFields {
  const tariff = store.fleetTariffs.get(`${PLATFORM_TARIFF_OWNER}/${vehicleTypeId}`);
  // Stops the seeding at once if a vehicle type has no platform tariff, since no fare could be
  // worked out.
  if (!tariff) throw new Error(`No price for ${vehicleTypeId}`);
  const { distanceMeters, durationSeconds } = routeLength(route);
  const fareCents = fareFor(tariff, distanceMeters).cents;
  // Adds 15 minutes per site to the driving time: 2,700 seconds and two sites make 45 + 30 = 75
  // minutes.
  const estimatedDurationMin = Math.round(durationSeconds / 60) + 15 * route.length;
  if (isInternal) {
    // Takes a percentage of the fare and rounds down to ten cents. For 12,345 cents at 97 percent,
    // 1,197,465 / 1000 gives 1197, and times 10 makes 11,970 cents.
    const agreedCents = ((fareCents * BigInt(random.int(92, 112))) / 1000n) * 10n;
    const payment = { status: PaymentStatus.PENDING };
    const pricingSnapshot = { vehicleTypeId, internalPriceSource: "manual" };
    return { fareTotal: money(agreedCents), pricingSnapshot, payment, estimatedDurationMin };
  }
  // Four percent, rounded down to the cent: 12,345 cents give a fee of 493 and a total of 12,838.
  const customerFeeCents = (fareCents * 4n) / 100n;
  return {
    fareTotal: money(fareCents + customerFeeCents),
    pricingSnapshot: {
      quoteId: random.uuid(),
      vehicleTypeId,
      customerFee: money(customerFeeCents),
      waitingTerms: WAITING_TERMS,
    },
    billingMode: "pay_per_order",
    paymentMethod: "stripe",
    payment: {
      paymentId: `pi_${random.uuid().slice(0, 8)}`,
      status: PaymentStatus.SUCCEEDED,
      paymentMethodType: "card",
      paymentMethodBrand: "visa",
      cardBrand: "visa",
      cardLast4: "4242",
    },
    priorityFeeSettings: { presetBps: [400, 800, 1200], maxFeeCents: 50_000n },
    estimatedDurationMin,
  };
}

/**
 * Lists who takes part, with names copied from the account tables. A marketplace order names its
 * customer; any other origin names the dispatcher instead, and only once there is an assignment,
 * so an open internal order has no parties.
 */
function partiesOf({ accounts }: SeedWorld, { organizationId, userId, assignment, origin }: Order): Order["parties"] {
  const nameOf = (table: AuthTables["user"], id: string) => String(table.find((row) => row.id === id)?.name ?? "");
  // Without a user the party stands for the organization and shows its name. Ids that are not
  // found give empty texts.
  const party = (role: OrderPartyRole, source: OrderPartySource, organization: string, user = "") => ({
    role,
    source,
    userId: user,
    organizationId: organization,
    organizationName: nameOf(accounts.organization, organization),
    organizationType: String(accounts.organization.find(({ id }) => id === organization)?.type ?? ""),
    displayName: user ? nameOf(accounts.user, user) : nameOf(accounts.organization, organization),
  });
  const { CUSTOMER_ORG, CUSTOMER_USER, FULFILLMENT_ORG, DISPATCHER_USER, DRIVER_USER } = OrderPartyRole;
  const { ORDER_CREATE, ASSIGNMENT } = OrderPartySource;
  const isCustomer = origin === OrderOrigin.MARKETPLACE && organizationId !== "";
  const parties = [
    ...(isCustomer
      ? [party(CUSTOMER_ORG, ORDER_CREATE, organizationId), party(CUSTOMER_USER, ORDER_CREATE, organizationId, userId)]
      : []),
    ...(assignment
      ? [
          party(FULFILLMENT_ORG, ASSIGNMENT, assignment.organizationId),
          ...(isCustomer ? [] : [party(DISPATCHER_USER, ASSIGNMENT, assignment.organizationId, userId)]),
          party(DRIVER_USER, ASSIGNMENT, assignment.organizationId, assignment.driverUserId),
        ]
      : []),
  ];
  // Passing the plain objects through a throwaway order turns them into proper party messages,
  // which can then be set on an existing order.
  return create(OrderSchema, { parties }).parties;
}

/**
 * Changes the order in place. Who cancelled follows from the order's origin: the dispatcher for
 * fleet-internal orders, the customer for any other.
 */
function cancel(order: Order, cancelledAt: Date): void {
  const isInternal = order.origin === OrderOrigin.FLEET_INTERNAL;
  order.status = OrderStatus.CANCELLED;
  order.trackingStage = OrderTrackingStage.CANCELLED;
  // Built inside a throwaway order, as in partiesOf, to get a typed message.
  order.cancellation = create(OrderSchema, {
    cancellation: {
      kind: isInternal ? OrderCancellationKind.FLEET_CANCELLED : OrderCancellationKind.USER_CANCELLED,
      cancelledBy: isInternal ? CancellationParty.DISPATCHER : CancellationParty.CUSTOMER,
      cancelledAt: timestampFromDate(cancelledAt),
    },
  }).cancellation;
  // Internal orders are skipped, as priceOf leaves their payment pending and there is nothing to
  // refund.
  if (order.payment && !isInternal) order.payment.refundStatus = "succeeded";
}

/**
 * Rebuilds the activity log from the seed. Events are collected in the order they happened,
 * because their position becomes their number in the store.
 */
function seedHistory({ store, accounts }: SeedWorld, order: Order, seed: OrderSeed, bookedAt: Date): void {
  const actor = (id = "") => ({ id, label: String(accounts.user.find((user) => user.id === id)?.name ?? "") });
  const events: MessageInitShape<typeof OrderActivityEventSchema>[] = [];
  const note = (kind: DispatchEventType, at: Date, by: string, more = {}) =>
    events.push({ kind, occurredAt: timestampFromDate(at), actor: actor(by), ...more });
  const { driverId } = seed;
  note(DispatchEventType.CREATED, bookedAt, seed.userId);
  if (driverId) {
    // A dispatcher assigns internal orders, whereas a marketplace driver takes the job himself and
    // is therefore the actor.
    note(DispatchEventType.ASSIGNED, addMinutes(bookedAt, 9), seed.isInternal ? seed.userId : driverId, {
      detail: driverId,
    });
    // Compares with false so that an omitted value counts as acknowledged, as in assignmentOf.
    if (seed.isAcknowledged !== false)
      note(DispatchEventType.ACKNOWLEDGED, addMinutes(bookedAt, 16), driverId, { detail: driverId });
  }
  for (const { stop, kind, at } of seed.steps ?? []) {
    const waypoint = order.routeWaypoints[stop];
    const isArrival = kind === WaypointEventKind.ARRIVED;
    const { ARRIVED_PICKUP, ARRIVED_STOP, ARRIVED_DROPOFF, COMPLETED_PICKUP, COMPLETED_STOP, COMPLETED_DROPOFF } =
      DispatchEventType;
    const kinds = isArrival
      ? [ARRIVED_PICKUP, ARRIVED_STOP, ARRIVED_DROPOFF]
      : [COMPLETED_PICKUP, COMPLETED_STOP, COMPLETED_DROPOFF];
    // Picks the event by waypoint kind, relying on pickup, stop and drop-off being numbered 1, 2
    // and 3. A missing waypoint is treated as the pickup, and a kind outside the list falls back
    // to ARRIVED_STOP.
    note(kinds[(waypoint?.kind ?? WaypointKind.PICKUP) - 1] ?? ARRIVED_STOP, at, driverId ?? "", {
      waypoint,
      detail: driverId,
    });
  }
  if (order.status === OrderStatus.COMPLETED)
    note(DispatchEventType.COMPLETED, seed.steps?.at(-1)?.at ?? bookedAt, driverId ?? "");
  if (seed.cancelledAt) note(DispatchEventType.CANCELLED, seed.cancelledAt, seed.userId);
  for (const [index, event] of events.entries()) {
    // Numbers start at 1 under the order's id, so the first event is always the created one.
    store.orderEvents.put(`${order.id}/${index + 1}`, create(OrderActivityEventSchema, event), order.id);
  }
}

/**
 * A fragment meant for the more field of an OrderSeed.
 */
export const finishedClaim = (organizationId: string, fleetName: string) => ({
  marketplaceClaim: { status: MarketplaceClaimStatus.FINISHED, organizationId, fleetName },
});
