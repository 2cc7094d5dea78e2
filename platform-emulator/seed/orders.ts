import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { OrderStatus, PaymentStatus } from "#sdk/gen/common/v1/types_pb";
import {
  AssignmentKind,
  BookingProduct,
  CarrierEngagementState,
  CarrierKind,
  CashCollectionOutcome,
  CashPayer,
  OrderChangeState,
  OrderExecutionOutcome,
  OrderOrigin,
  OrderTrackingStage,
  OrderVisibility,
  PackageProofExceptionCode,
  PackageScanKind,
  TrovelaHandlingMode,
  WaypointEventKind,
} from "#sdk/gen/orders/v1/order_pb";
import { addMinutes, dayAt } from "./days";
import {
  deliveredSteps,
  finishedClaim,
  type OrderFields,
  type OrderSeed,
  type SeedWorld,
  seedOrder,
} from "./order-builder";
import { BERGMANN_SITES, CUSTOMER_SITES, DISTANT_SITES, HOME_SITES, LAHN_SITES, type Site } from "./sites";

type More = OrderFields;
type Book = (count: number, make: (index: number) => Omit<OrderSeed, "bookedAt"> & { bookedAt?: Date }) => void;

const TYPES_BY_NEED = ["small-van", "long-van", "long-van", "box-van", "box-van", "truck-7-5"];

/** Every order that is on no tour of today, up to the wanted total. */
export function seedOrders(world: SeedWorld, fleetDriverIds: readonly string[], total: number): void {
  const { store, now, random } = world;

  const book: Book = (count, make) => {
    for (let index = 0; index < count; index += 1) {
      const seed = make(index);
      seedOrder(world, { bookedAt: addMinutes(seed.pickupAt, -60 * random.int(3, 70)), ...seed });
    }
  };
  const between = (sites: readonly Site[], others = sites): [Site, Site] => {
    const from = random.pick(sites);
    return [from, random.pick(others.filter(({ name }) => name !== from.name))];
  };
  const workday = (days: number) => dayAt(now, days, random.int(7, 16), random.pick([0, 15, 30, 45]));
  const past = () => workday(-random.int(1, 60));
  const delivered = (pickupAt: Date, stops = 2) => deliveredSteps(pickupAt, stops, random);
  const type = () => random.pick(TYPES_BY_NEED);

  const rheinland = { organizationId: "org-rheinland", userId: "user-tobias", isInternal: true };
  const customers = [...CUSTOMER_SITES, ...CUSTOMER_SITES, ...DISTANT_SITES];

  // Today and in the coming days: what dispatchers still have to do.
  book(9, () => ({ ...rheinland, route: between(CUSTOMER_SITES), pickupAt: workday(0), vehicleTypeId: type() }));
  book(14, (index) => ({
    ...rheinland,
    route: between(customers),
    pickupAt: workday(1 + (index % 6)),
    vehicleTypeId: type(),
    ...(index % 2 === 0 ? { driverId: random.pick(fleetDriverIds), isAcknowledged: index % 4 === 0 } : {}),
  }));
  book(3, () => ({
    ...rheinland,
    route: between(CUSTOMER_SITES),
    pickupAt: workday(2),
    vehicleTypeId: type(),
    more: { scheduledTime: "" },
  }));

  // Passed on: to the partner fleet, and to drivers without an account.
  const offers = [CarrierEngagementState.OFFERED, CarrierEngagementState.ACCEPTED, CarrierEngagementState.DECLINED];
  book(offers.length, (index) => ({
    ...rheinland,
    route: between(DISTANT_SITES, LAHN_SITES),
    pickupAt: workday(1 + index),
    vehicleTypeId: "long-van",
    more: { carrierEngagement: partnerOffer(offers[index], now) },
  }));
  book(4, (index) => ({
    ...rheinland,
    route: between(CUSTOMER_SITES, DISTANT_SITES),
    pickupAt: workday(index - 1),
    vehicleTypeId: "truck-12",
    more: externalDriver(index),
  }));
  book(6, () => {
    const pickupAt = past();
    return {
      ...rheinland,
      route: between(customers),
      pickupAt,
      vehicleTypeId: type(),
      cancelledAt: addMinutes(pickupAt, -90),
    };
  });

  // Booked by customers of the fleet themselves, on its page, by e-mail or from their own system.
  const channels = ["public", "email", "api", "directed"];
  book(8, (index) => ({
    ...rheinland,
    route: between(CUSTOMER_SITES),
    pickupAt: workday(index % 4),
    vehicleTypeId: type(),
    ...(index % 2 === 0 ? { driverId: random.pick(fleetDriverIds) } : {}),
    more: { origin: OrderOrigin.UNSPECIFIED, bookingChannel: channels[index % channels.length] },
  }));

  // Endings that are no plain delivery, cash, and a package that did not scan.
  const endings: More[] = [
    { executionOutcome: OrderExecutionOutcome.PARTIALLY_DELIVERED },
    { executionOutcome: OrderExecutionOutcome.RETURNED },
    cash(CashCollectionOutcome.COLLECTED_FULL),
    cash(CashCollectionOutcome.COLLECTED_PARTIAL),
    missingPackage(now),
  ];
  book(endings.length, (index) => {
    const pickupAt = workday(-1 - index);
    const driverId = random.pick(fleetDriverIds);
    return {
      ...rheinland,
      route: between(CUSTOMER_SITES),
      pickupAt,
      vehicleTypeId: type(),
      driverId,
      steps: delivered(pickupAt),
      more: endings[index],
    };
  });

  seedPartnerOrders(book, between, past, delivered, workday);
  seedCustomerOrders(world, book, between, past, delivered, workday, fleetDriverIds);

  // The fleet's past deliveries fill up the rest.
  book(total - store.orders.size, (index) => {
    const pickupAt = past();
    const route = between(customers);
    if (random.chance(0.25)) route.splice(1, 0, random.pick(CUSTOMER_SITES));
    return {
      ...rheinland,
      route,
      pickupAt,
      vehicleTypeId: type(),
      driverId: random.pick(fleetDriverIds),
      steps: delivered(pickupAt, route.length),
      reference: `RT-${20_000 + index}`,
    };
  });
}

type Between = (sites: readonly Site[], others?: readonly Site[]) => [Site, Site];
type Delivered = (pickupAt: Date, stops?: number) => OrderSeed["steps"];

function seedPartnerOrders(
  book: Book,
  between: Between,
  past: () => Date,
  delivered: Delivered,
  workday: (days: number) => Date,
) {
  const lahn = { organizationId: "org-lahn", userId: "user-holger", isInternal: true, vehicleTypeId: "long-van" };
  book(24, () => {
    const pickupAt = past();
    return { ...lahn, route: between(LAHN_SITES), pickupAt, driverId: "user-holger", steps: delivered(pickupAt) };
  });
  book(4, (index) => ({ ...lahn, route: between(LAHN_SITES), pickupAt: workday(index) }));
}

/** Orders that customers placed on the platform. */
function seedCustomerOrders(
  { now, random }: SeedWorld,
  book: Book,
  between: Between,
  past: () => Date,
  delivered: Delivered,
  workday: (days: number) => Date,
  fleetDriverIds: readonly string[],
): void {
  const bergmann = { organizationId: "org-bergmann", userId: "user-miriam" };
  const monthly: More = {
    billingMode: "monthly_invoice",
    paymentMethod: "stripe",
    expenseCode: "4730",
    projectCode: "Küchenmontage",
    payment: { status: PaymentStatus.PENDING, paymentMethodType: "invoice" },
  };
  const carriers = [
    () => ({
      driverId: random.pick(fleetDriverIds),
      more: { ...monthly, ...finishedClaim("org-rheinland", "Rheinland Transporte GmbH") },
    }),
    () => ({ driverId: "user-emre", more: monthly }),
    () => ({ driverId: "user-holger", more: { ...monthly, ...finishedClaim("org-lahn", "Lahn Kurier GmbH") } }),
  ];
  book(52, (index) => {
    const pickupAt = past();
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
  const searching = (minutes: number): More => ({
    driverSearch: {
      matchingStartedAt: timestampFromDate(addMinutes(now, -minutes)),
      dispatchExpiresAt: timestampFromDate(addMinutes(now, 24 * 60)),
      priorityFeePromptAfterMinutes: 10,
      priorityFeeFinalEscalationBeforeExpiryMinutes: 20,
    },
  });
  book(6, (index) => ({
    ...bergmann,
    route: between(BERGMANN_SITES, HOME_SITES),
    pickupAt: workday(1 + (index % 3)),
    bookedAt: addMinutes(now, -25 * (index + 1)),
    vehicleTypeId: index % 2 ? "long-van" : "box-van",
    more: { ...monthly, ...searching(25 * (index + 1)) },
  }));

  const special = specialOrders(now);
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
    };
  });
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
const specialOrders = (now: Date): More[] => [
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

const partnerOffer = (state: CarrierEngagementState | undefined, now: Date): More["carrierEngagement"] => ({
  state,
  carrierOrganizationId: "org-lahn",
  carrierKind: CarrierKind.FLEET,
  carrierName: "Lahn Kurier GmbH",
  contractorName: "Rheinland Transporte GmbH",
  agreedPrice: { amountCents: 24_500n, currency: "EUR" },
  offeredAt: timestampFromDate(addMinutes(now, -45)),
  expiresAt: timestampFromDate(addMinutes(now, 195)),
  declineReason: state === CarrierEngagementState.DECLINED ? "Kein Fahrzeug frei" : "",
});

const externalDriver = (index: number): More => ({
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
      crmAccountId: `crm-sub-${index % 2}`,
      vehiclePlate: index % 2 ? "GM-WS 310" : "SU-MH 52",
      agreedPrice: { amountCents: 31_000n, currency: "EUR" },
    },
  },
});

const cash = (outcome: CashCollectionOutcome): More => {
  const expectedAmount = { amountCents: 14_900n, currency: "EUR" };
  const reportedAmount =
    outcome === CashCollectionOutcome.COLLECTED_FULL ? expectedAmount : { ...expectedAmount, amountCents: 10_000n };
  return {
    paymentMethod: "cash",
    fareTotal: expectedAmount,
    cashCollection: {
      required: true,
      waypoint: { index: 1 },
      payer: CashPayer.RECIPIENT,
      expectedAmount,
      reportedAmount,
      outcome,
    },
  };
};

const missingPackage = (now: Date): More => ({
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
