/*
 * Books example orders in batches for a partner fleet, a business customer, two further customers
 * and guests. Each batch hands `book` a count and a callback that turns the index into order
 * fields, so the index decides which variant an order becomes. Past orders take one moment from
 * `past` and use it for the pickup and for the steps or the cancellation; open ones are placed
 * relative to `now` or by `workday`. General field sets are spread first and special ones after
 * them, because the later spread wins.
 */
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { PaymentStatus } from "#sdk/gen/common/v1/types_pb";
import {
  BookingProduct,
  CashCollectionOutcome,
  CashPayer,
  OrderChangeState,
  OrderVisibility,
  TrovelaHandlingMode,
  WaypointEventKind,
} from "#sdk/gen/orders/v1/order_pb";
import { searchSince } from "../orders/driver-search";
import type { Booking } from "./booking";
import { addMinutes } from "./days";
import { finishedClaim, type OrderFields, type SeedWorld } from "./order-builder";
import { BERGMANN_SITES, CUSTOMER_SITES, HOME_SITES, LAHN_SITES } from "./sites";

/** Not every vehicle has one: a driver chooses with which of his he takes the order. */
const TAIL_LIFT = { extraId: "tail_lift", name: "Ladebordwand", quantity: 1, requiredEquipmentIds: ["tail_lift"] };

/** What the partner fleet drives for its own customers. */
export function seedPartnerOrders({ book, between, workday, past, delivered }: Booking): void {
  const lahn = { organizationId: "org-lahn", userId: "user-holger", isInternal: true, vehicleTypeId: "long-van" };
  // `past` is called once per order and its result kept, because the steps must be built from the
  // same moment as the pickup. A second call could give another time.
  book(24, () => {
    const pickupAt = past();
    return { ...lahn, route: between(LAHN_SITES), pickupAt, driverId: "user-holger", steps: delivered(pickupAt) };
  });
  // Still open: neither a driver nor steps are set, and the index goes to `workday` as 0 to 3 to
  // spread the pickups.
  book(4, (index) => ({ ...lahn, route: between(LAHN_SITES), pickupAt: workday(index) }));
}

/** Orders that customers placed on the platform. */
export function seedCustomerOrders(
  { now, random }: SeedWorld,
  { book, between, workday, past, delivered }: Booking,
  fleetDriverIds: readonly string[],
): void {
  const bergmann = { organizationId: "org-bergmann", userId: "user-miriam" };
  // Base for the business's orders on account. The payment stays pending even on delivered ones,
  // since they are settled by monthly invoice.
  const monthly: OrderFields = {
    billingMode: "monthly_invoice",
    paymentMethod: "invoice",
    expenseCode: "4730",
    projectCode: "Küchenmontage",
    payment: { status: PaymentStatus.PENDING, paymentMethodType: "invoice" },
  };
  // Stands in for `monthly` and is not merged with it, so a cash order carries no billing mode,
  // expense code or project code.
  const inCash: OrderFields = {
    paymentMethod: "cash",
    payment: { status: PaymentStatus.PENDING, paymentMethodType: "cash" },
    cashCollection: {
      required: true,
      waypoint: { index: 1 },
      payer: CashPayer.RECIPIENT,
      outcome: CashCollectionOutcome.COLLECTED_FULL,
    },
  };
  // Functions rather than finished objects, so that the fleet driver is drawn anew for each order.
  // The batch below picks them by position, so their order here matters.
  const carriers = [
    () => ({
      driverId: random.pick(fleetDriverIds),
      more: { ...monthly, ...finishedClaim("org-rheinland", "Rheinland Transporte GmbH") },
    }),
    () => ({ driverId: "user-emre", more: monthly }),
    () => ({ driverId: "user-holger", more: { ...inCash, ...finishedClaim("org-lahn", "Lahn Kurier GmbH") } }),
  ];
  book(52, (index) => {
    const pickupAt = past();
    // Indexes 0, 1, 2, 3 give carriers 0, 1, 0, 2, and then it starts over. Of the 52 orders, 26
    // go to a fleet driver and 13 to each of the other two.
    const carrier = carriers[index % 4 === 3 ? 2 : index % 2]?.();
    return {
      ...bergmann,
      route: between(BERGMANN_SITES, HOME_SITES),
      pickupAt,
      vehicleTypeId: "box-van",
      steps: delivered(pickupAt),
      ...carrier,
    };
  });
  // Called off 200 minutes before the pickup, thus without a driver or steps.
  book(3, () => {
    const pickupAt = past();
    return {
      ...bergmann,
      route: between(BERGMANN_SITES, HOME_SITES),
      pickupAt,
      vehicleTypeId: "box-van",
      cancelledAt: addMinutes(pickupAt, -200),
      more: monthly,
    };
  });
  // On the road now, and on the marketplace.
  book(3, (index) => ({
    ...bergmann,
    route: between(BERGMANN_SITES, HOME_SITES),
    pickupAt: addMinutes(now, -60),
    bookedAt: addMinutes(now, -300),
    vehicleTypeId: "box-van",
    driverId: "user-emre",
    steps:
      index === 0
        ? [0, 1].map((step) => ({
            stop: 0,
            kind: step ? WaypointEventKind.COMPLETED : WaypointEventKind.ARRIVED,
            at: addMinutes(now, step * 15 - 50),
          }))
        : [],
    isAcknowledged: index === 1 ? undefined : true,
    more: monthly,
  }));
  // Callers pass the same number of minutes here as they subtract for `bookedAt`, so that the
  // search starts at the moment of booking.
  const searching = (minutes: number): OrderFields => ({ driverSearch: searchSince(addMinutes(now, -minutes)) });
  // Bookings are staggered: index 0 was booked 25 minutes ago, index 5 150 minutes ago. For
  // indexes other than 1 the `&&` yields false, and spreading false adds nothing, so a single
  // order asks for the tail lift.
  book(6, (index) => ({
    ...bergmann,
    route: between(BERGMANN_SITES, HOME_SITES),
    pickupAt: workday(1 + (index % 3)),
    bookedAt: addMinutes(now, -25 * (index + 1)),
    vehicleTypeId: index % 2 ? "long-van" : "box-van",
    more: { ...monthly, ...searching(25 * (index + 1)), ...(index === 1 && { extras: [TAIL_LIFT] }) },
  }));

  // `specialOrders` is a const declared further down. That works because this function runs only
  // after the whole module has been loaded.
  const special = specialOrders(now);
  // The count comes from the list itself, so a new entry there is booked without a change here.
  // Position 0 must remain the special transport, because it is the one that gets the truck.
  book(special.length, (index) => ({
    ...bergmann,
    route: between(BERGMANN_SITES, HOME_SITES),
    pickupAt: workday(3),
    bookedAt: addMinutes(now, -55),
    vehicleTypeId: index === 0 ? "truck-12" : "box-van",
    more: { ...monthly, ...searching(55), ...special[index] },
  }));

  const people = [
    { organizationId: "org-hoffmann", userId: "user-jana" },
    { organizationId: "org-kessler", userId: "user-sabine" },
  ];
  // Every fourth order belongs to the second person, the other twelve to the first. Indexes 3, 7,
  // 11 and 15 are odd, so the second person's orders all go to user-emre.
  book(16, (index) => {
    const pickupAt = past();
    const person = people[index % 4 === 3 ? 1 : 0] as (typeof people)[number];
    return {
      ...person,
      route: between(HOME_SITES),
      pickupAt,
      vehicleTypeId: "long-van",
      driverId: index % 2 ? "user-emre" : random.pick(fleetDriverIds),
      steps: delivered(pickupAt),
      // Jana booked her first transport as a guest.
      more: index === 0 ? { linkedGuestBooking: true, bookingRequestId: "guest-booking-1" } : undefined,
    };
  });
  // Both belong to the first person. The second order gets no `driverSearch`, as no search begins
  // before the payment.
  book(2, (index) => ({
    ...(people[0] as (typeof people)[number]),
    route: between(HOME_SITES),
    pickupAt: workday(2),
    bookedAt: addMinutes(now, -40),
    vehicleTypeId: "long-van",
    // One is searched for, the other still waits for its payment.
    more:
      index === 0
        ? searching(40)
        : { visibility: OrderVisibility.UNSPECIFIED, payment: { status: PaymentStatus.PENDING } },
  }));
  // Each order gets a fresh uuid, so no two guests share a user id. The small van goes to indexes
  // 0, 3, 6 and 9, and booking times run from 10 to 120 minutes ago.
  book(12, (index) => ({
    organizationId: "",
    userId: `guest:${random.uuid()}`,
    route: between(HOME_SITES, CUSTOMER_SITES),
    pickupAt: workday(1 + (index % 4)),
    bookedAt: addMinutes(now, -10 * (index + 1)),
    vehicleTypeId: index % 3 ? "long-van" : "small-van",
    more: { bookingChannel: "public", ...searching(10 * (index + 1)) },
  }));
}

/** What only the platform's own staff sets up: transports at a fixed pay, and those that it looks after itself. */
const specialOrders = (now: Date): OrderFields[] => [
  {
    bookingProduct: BookingProduct.SPECIAL_TRANSPORT,
    offeredCarrierPrice: { amountCents: 68_000n, currency: "EUR" },
    notes: "Maschine mit Überbreite, Gabelstapler vor Ort",
  },
  {
    trovelaHandling: { name: "Trovela GmbH", organizationId: "trovela", mode: TrovelaHandlingMode.MANAGED },
    visibility: OrderVisibility.FLEET_ONLY,
  },
  {
    trovelaHandling: { name: "Trovela GmbH", organizationId: "trovela", mode: TrovelaHandlingMode.SUBCONTRACT },
    visibility: OrderVisibility.FLEET_ONLY,
  },
  {
    pendingChange: {
      id: "change-1",
      state: OrderChangeState.AWAITING_CUSTOMER,
      expiresAt: timestampFromDate(addMinutes(now, 600)),
      preview: {
        fareDelta: { amountCents: 1_500n, currency: "EUR" },
        extrasChanged: true,
        proposedExtras: [
          {
            extraId: "loading_help",
            name: "Fahrer hilft beim Laden",
            quantity: 1,
            unitPriceCents: 1_500n,
            totalPriceCents: 1_500n,
          },
        ],
      },
    },
  },
];
