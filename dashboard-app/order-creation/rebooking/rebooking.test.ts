/*
 * Tests the way from an earlier order back into the form: its reference in an address, the rule
 * for which orders may be repeated, and the drafts made from an order and from a request. The
 * cases share one order fixture and vary single fields of it. Its stray spaces, repeated extras
 * and cash index beyond the route make the clean-up steps visible in the results.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { isRebookableOrder, parseRebookingReference, rebookingPath } from "#app/orders";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { CreateOrderRequestSchema, OrderOrigin, OrderSchema } from "#sdk/gen/orders/v1/order_pb";
import { recreateDraftFromOrder, recreateDraftFromRequest } from "./recreate-order";

/**
 * The id has 36 characters, which a later test relies on when it cuts stop ids with slice(36).
 */
const orderId = "3F2504E0-4F89-41D3-9A0C-0305E82C3301";
const reference = { orderId, organizationId: "org-bergmann" };
const place = (address: string) => ({ address, latitude: 50.9, longitude: 6.9 });
const extra = (extraId: string, optionId: string, quantity: number, name = "") => ({
  extraId,
  optionId,
  quantity,
  name,
});

/**
 * Three places make the valid route indexes 0 to 2, so cash index 7 has to be corrected. The
 * pickup takes the order's contact, index 2 has details of its own, and the middle stop has
 * neither.
 */
const completed = {
  id: orderId,
  organizationId: reference.organizationId,
  status: OrderStatus.COMPLETED,
  origin: OrderOrigin.MARKETPLACE,
  pickup: place("Ring 1"),
  stops: [place("Ring 2")],
  dropoff: place("Ring 3"),
  vehicleTypeId: "long-van",
  contact: { name: " Jana ", phone: "0221 1", email: "jana@a.example" },
  waypointDetails: [{ waypointIndex: 2, contact: { name: "Lager", phone: "0221 2" }, details: "Tor 3" }],
  notes: "Billing: charged on monthly statement after completion.\n Bitte klingeln ",
  paymentMethod: " Card",
  billingMode: "monthly_invoice",
  cashCollection: { required: true, waypoint: { index: 7 } },
  expenseCode: " K-1 ",
  extras: [
    extra("helper", "b", 2, "Helfer"),
    extra("helper", "a", 3),
    extra("priority-fee", "", 1),
    extra("waiting-fee-1", "", 1),
  ],
  shipmentDetails: { packageCount: 2, lines: [{ lineId: "l", quantityMilli: 2000n, description: "Karton" }] },
};
/**
 * The changes replace whole top-level fields; nothing is merged inside them.
 */
const order = (changes: object = {}) => create(OrderSchema, { ...completed, ...changes });

// Extra keys such as more are dropped from the result instead of making the reference invalid.
it("names an earlier order in an address", () => {
  expect(parseRebookingReference({ ...reference, more: 1 })).toEqual(reference);
  expect(rebookingPath(reference)).toBe(`/business/reorder?orderId=${orderId}&organizationId=org-bergmann`);
  const bad = [[reference], { ...reference, orderId: "1" }, { ...reference, organizationId: "a.b" }, null];
  expect(bad.map(parseRebookingReference)).toEqual(bad.map(() => undefined));
});

// Each row breaks a single condition, so a failure points to the rule concerned.
it.each([
  ["a delivered order", {}, true],
  ["a cancelled one", { status: OrderStatus.CANCELLED }, false],
  ["a fleet's own", { origin: OrderOrigin.FLEET_INTERNAL }, false],
  ["somebody else's", { organizationId: "org-other" }, false],
  ["one without a drop-off", { dropoff: place(" ") }, false],
])("repeats %s: %s", (_, changes, isRepeated) => {
  expect(isRebookableOrder(order(changes), reference)).toBe(isRepeated);
});

it("begins a new order like an earlier one, with a time and a price of its own", () => {
  // Twenty minutes before midnight, so the default pickup must move to the next date as well as to
  // a new time.
  const now = new Date("2026-01-05T23:40:00+01:00");
  // The fallback object lets a missing result fail in the expectations instead of in the
  // destructuring.
  const { form, draft } = recreateDraftFromOrder(order(), now) ?? {};
  expect(draft).toMatchObject({
    vehicle: null,
    vehicleTypeId: "long-van",
    quote: null,
    contact: { name: "Jana", phone: "0221 1" },
    paymentMethod: "stripe",
    billingMode: "monthly_invoice",
    cashStopIndex: 0,
    promoCode: "",
    expenseCode: "K-1",
    driverNotes: "Bitte klingeln",
  });
  // The pickup name keeps its spaces here although the draft's contact is trimmed: stop contacts
  // of an order are copied as they are.
  expect(draft?.stops.map(({ id, type, deliveryInfo }) => [id.slice(36), type, deliveryInfo?.name])).toEqual([
    ["-rebook-0", "pickup", " Jana "],
    ["-rebook-1", "stop", ""],
    ["-rebook-2", "dropoff", "Lager"],
  ]);
  // Two helper lines become one entry with 2 + 3 = 5 and sorted options. The priority and waiting
  // fees are gone.
  expect(Object.values(form?.extras.selected ?? {})).toMatchObject([
    { extraId: "helper", name: "Helfer", optionIds: ["a", "b"], quantity: 5 },
  ]);
  // The fixture gives the amount as 2000 thousandths, which the form shows as 2.
  expect(form?.goodsProfile.items).toMatchObject([{ quantity: "2", description: "Karton" }]);
  // The next half hour is tomorrow's first.
  expect([form?.scheduledDate, form?.selectedTime]).toEqual([new Date(2026, 0, 6).toISOString(), "00:00"]);
});

it("puts a request back into the form as it was made", () => {
  const { pickup, stops, dropoff, contact, extras } = completed;
  // No payment method is set, so the draft falls back to cash. The extras go without names, as the
  // entries are checked by id alone.
  const request = create(CreateOrderRequestSchema, {
    ...{ pickup, stops, dropoff, contact },
    extras: extras.map(({ name: _, ...sent }) => sent),
    promoCode: " RHEIN10 ",
    cashCollectionWaypoint: { index: 1 },
  });
  const { draft } = recreateDraftFromRequest(request) ?? {};
  expect(draft).toMatchObject({ promoCode: "RHEIN10", cashStopIndex: 1, paymentMethod: "cash" });
  expect(draft?.stops.map(({ id, deliveryInfo }) => [id, deliveryInfo?.name])).toEqual([
    ["pickup", "Jana"],
    ["stop-1", ""],
    ["dropoff", ""],
  ]);
  // Unlike the draft from an order, this one keeps the priority and waiting fees.
  expect(Object.keys(draft?.extras.selected ?? {})).toEqual(["helper", "priority-fee", "waiting-fee-1"]);
  // Without a drop-off there is no route to restore, and the result is undefined.
  expect(recreateDraftFromRequest(create(CreateOrderRequestSchema, { pickup }))).toBeUndefined();
});
