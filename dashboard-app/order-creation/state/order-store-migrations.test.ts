/*
 * Checks the plain functions behind the order stores, without a page or a host: how older stored
 * data is read, how big integers survive JSON, and how forms and drafts are built from earlier
 * ones. The migrations get hand-made data and a version number, which decides whether the steps
 * for older data run.
 */
import { expect, it } from "vitest";
import { buildOrderDraft, type OrderDraft, workspaceHomePath } from "../rules/order-draft";
import { emptyPlaceOrderExtras } from "../rules/place-order-extras";
import { newPlaceOrderForm, withStopOrder, withStops } from "../rules/place-order-form";
import { migrateOrderDraftStore, orderDraftJsonOptions } from "./order-draft-store";
import { migratePlaceOrderFormStore } from "./place-order-form-store";

/**
 * One field is enough: the vehicle shows below that this form was read, as a form filled from
 * defaults has null there.
 */
const form = { selectedVehicle: "van" };

// In the third case two old keys lead to the same scope. "van" proves that the filled form is kept
// and not the empty one, and a key that names no scope is dropped.
it.each([
  ["one form", { form }, ["__anonymous_place_order__"]],
  ["one form that was emptied", { legacyForm: null, form }, []],
  ["older keys", { forms: { "u:a|o:b|t:unknown": {}, "u:a|o:b|t:fleet": form, nobody: form } }, ["u:a|o:b"]],
  ["nothing of ours", "x", []],
])("reads stored forms of version 7: %s", (_name, stored, keys) => {
  const { forms } = migratePlaceOrderFormStore(stored, 7);
  expect(Object.entries(forms).map(([key, { selectedVehicle }]) => [key, selectedVehicle])).toEqual(
    keys.map((key) => [key, "van"]),
  );
});

/**
 * A UUID of version 4: its third group starts with 4 and its fourth with 8, 9, a or b. The cases
 * below break just these places.
 */
const intent = "0b2c6d1e-3f40-4a51-8b62-7c83d9e4f5a6";

// Each pair holds a stored draft and the fields expected from it. The notes case mixes line
// endings and languages, and only the user's own words may remain.
it.each([
  [{ paymentMethod: "Card" }, { paymentMethod: "stripe", billingMode: "pay_per_order" }],
  [{ paymentMethod: "wallet" }, { paymentMethod: "ledger", billingMode: "wallet" }],
  [{ contact: { name: "Jo", phone: "1" } }, { bookerContact: { name: "Jo", phone: "1", details: "" } }],
  [{ createIntentId: ` ${intent.toUpperCase()} ` }, { createIntentId: intent }],
  [
    {
      driverNotes:
        "Ring twice\r\n\nPayment method: Cash. Recipient pays on delivery.\nZahlungsart:Bar.Empfanger zahlt bei der Übergabe.",
    },
    { driverNotes: "Ring twice" },
  ],
])("reads a stored draft of version 9: %j", (draft, read) => {
  // Version 9 is below the current one, so the older fields are converted. The match is partial
  // because reading also fills in fields the case does not name.
  expect(migrateOrderDraftStore({ drafts: { "u:a|o:b": draft } }, 9).drafts["u:a|o:b"]).toMatchObject(read);
});

it("replaces what is no intent", () => {
  // The first id has a wrong version digit, the second a wrong variant digit, and 7 is no text at
  // all.
  for (const createIntentId of [intent.replace("-4a51", "-0a51"), intent.replace("-8b62", "-cb62"), 7]) {
    // Version 10 is the current one: ids are checked even where nothing else is converted.
    const { drafts } = migrateOrderDraftStore({ drafts: { "u:a|o:b": { createIntentId } } }, 10);
    expect(drafts["u:a|o:b"]?.createIntentId).toMatch(/^[0-9a-f-]{36}$/);
    expect(drafts["u:a|o:b"]?.createIntentId).not.toBe(createIntentId);
  }
});

it("keeps big integers apart from records that look like them", () => {
  const { replacer, reviver } = orderDraftJsonOptions;
  // `odd` has a second key, so the reviver must leave it a record and not make 1n of it.
  const draft = { weight: 2n ** 60n, odd: { $bigint: "1", more: true } };
  expect(JSON.parse(JSON.stringify(draft, replacer), reviver)).toEqual(draft);
});

it("remembers how the user arranged the stops, whatever optimising does", () => {
  const [pickup, dropoff] = newPlaceOrderForm(new Date()).stops;
  if (!pickup || !dropoff) throw new Error("A new form has two stops");
  const stop = (id: string) => ({ id, type: "stop" as const, address: "" });
  const added = withStops(newPlaceOrderForm(new Date()), [pickup, stop("a"), stop("b"), dropoff]);
  const optimised = withStopOrder(added, ["pickup", "b", "a", "dropoff"]);
  // Optimising moves the stops themselves, while the defined order still holds what the user
  // chose.
  expect(optimised.stops.map(({ id }) => id)).toEqual(["pickup", "b", "a", "dropoff"]);
  expect(optimised.definedStopOrder).toEqual(["pickup", "a", "b", "dropoff"]);
  // An order that leaves out stops is ignored, and the very same form comes back.
  expect(withStopOrder(added, ["pickup", "a"])).toBe(added);
  expect(withStops(optimised, [pickup, stop("a"), stop("b"), dropoff]).definedStopOrder).toEqual(
    added.definedStopOrder,
  );
});

it("begins on the next day after half past eleven", () => {
  // 23:40 is rounded up past midnight, so the day has to move along with the time. Months count
  // from zero, so 4 is May.
  const { scheduledDate, selectedTime } = newPlaceOrderForm(new Date("2026-05-01T23:40:00+02:00"));
  expect([new Date(scheduledDate), selectedTime]).toEqual([new Date(2026, 4, 2), "00:00"]);
});

const stops = ["A", "B", "C"].map((id) => ({ id, type: "stop" as const, address: "" }));
const input = {
  stops,
  vehicleTypeId: "van",
  scheduledAt: "",
  contact: { name: "Jo", phone: "1" },
  extras: emptyPlaceOrderExtras(),
};
/**
 * The billing mode is missing on purpose: the next draft must work it out from "ledger". Cash is
 * due at index 2, which is stop C.
 */
const saved: OrderDraft = {
  ...buildOrderDraft({ ...input, existingDraft: null }),
  billingMode: undefined,
  paymentMethod: "ledger",
  cashStopIndex: 2,
  promoCode: "SPRING",
  series: { template: "weekdays", weekdays: [], endsOn: "", holidayRegion: "", horizonDays: 14 },
};

it("takes from the saved draft what the review has decided", () => {
  const first = buildOrderDraft({ ...input, existingDraft: null, cargoInsuranceValueCents: 0 });
  expect(first).toMatchObject({ paymentMethod: "cash", billingMode: "pay_per_order", promoCode: "", cashStopIndex: 0 });
  // An insurance value of 0 means no insurance and leaves no field behind.
  expect(first).not.toHaveProperty("cargoInsuranceValueCents");

  // Reversed, the stops are C, B, A. Stop C moves from index 2 to 0, hence the cash index expected
  // below.
  const next = buildOrderDraft({ ...input, existingDraft: saved, stops: stops.toReversed() });
  expect(next).toMatchObject({
    createIntentId: saved.createIntentId,
    billingMode: "wallet",
    promoCode: "SPRING",
    series: saved.series,
    cashStopIndex: 0,
  });
  // Passing `series: undefined` removes the saved series, while leaving the key out, as above,
  // keeps it.
  expect(buildOrderDraft({ ...input, existingDraft: saved, series: undefined })).not.toHaveProperty("series");
  // While internal pricing is hidden, even a price that is passed in must not reach the draft.
  const hidden = buildOrderDraft({ ...input, existingDraft: saved, internalPricingVisible: false, internalPrice: 5 });
  expect([hidden.internalPricingMode, hidden.internalPrice]).toEqual(["none", undefined]);
});

it("finds the workspace of a page", () => {
  // The locale is cut off where there is one: "/de/fleet/orders" leads to "/fleet/dispatch", and
  // "/business/orders" works without it.
  const paths = ["/de/fleet/orders", "/de", "/business/orders", ""];
  expect(paths.map((path) => workspaceHomePath(path, "de"))).toEqual(["/fleet/dispatch", "/", "/business", "/"]);
});
