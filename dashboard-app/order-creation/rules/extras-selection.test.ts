/*
 * Checks how a selection of extras is begun, refitted and priced against a small catalogue of four
 * offers that the cases share. Selections come from `fitExtrasToCatalog`, `setExtra` or
 * `extrasSelectionFromList`, and `lines` flattens them into short strings, so that extra, option
 * and quantity are compared together with the `adjusted` flag.
 */
import { expect, it } from "vitest";
import { ExtraType } from "#sdk/gen/vehicles/v1/vehicles_pb";
import {
  fitExtrasToCatalog,
  type OfferedExtra,
  selectedExtraLines,
  selectedExtrasTotalCents,
  setExtra,
} from "./extras-selection";
import { emptyPlaceOrderExtras, extrasSelectionFromList } from "./place-order-extras";

const offer = (id: string, type: ExtraType, more: Partial<OfferedExtra> = {}): OfferedExtra => ({
  id,
  slug: id,
  name: id,
  description: "",
  type,
  basePriceCents: 1000,
  priceOverrideCents: 0,
  required: false,
  defaultSelected: false,
  maxQuantity: 0,
  sortOrder: 0,
  options: [],
  ...more,
});
/**
 * Listed against their sort order, so a result of "low" shows that `sortOrder` and not the
 * position decides the first choice.
 */
const options = [
  { id: "high", name: "3rd floor", priceDeltaCents: 500, sortOrder: 2 },
  { id: "low", name: "1st floor", priceDeltaCents: 0, sortOrder: 1 },
];
const lift = offer("lift", ExtraType.BOOLEAN, { defaultSelected: true });
const carry = offer("carry", ExtraType.SELECT_ONE, { required: true, options });
const helpers = offer("helpers", ExtraType.QUANTITY, { maxQuantity: 2, priceOverrideCents: 300 });
const slot = offer("slot", ExtraType.SELECT_ONE, { options });
const offered = [lift, carry, helpers, slot];
/**
 * An extra without options has an empty option id, which leaves two spaces in its string, as in
 * "lift  1".
 */
const lines = (extras: ReturnType<typeof emptyPlaceOrderExtras>) =>
  selectedExtraLines(extras).map(({ extraId, optionId, quantity }) => [extraId, optionId, quantity].join(" "));

it("begins with what belongs to the vehicle", () => {
  const begun = fitExtrasToCatalog(emptyPlaceOrderExtras(), offered, { withDefaults: true });
  expect([lines(begun.extras), begun.adjusted]).toEqual([["lift  1", "carry low 1"], false]);
  // Both are taken out, but `carry` is required and falls back to its first choice.
  expect(lines(setExtra(setExtra(begun.extras, lift, false), carry, false))).toEqual(["carry low 1"]);
});

it.each([
  ["still there", [{ extraId: "carry", optionIds: ["high"] }], ["carry high 1"], false],
  ["more than allowed", [{ extraId: "helpers", optionIds: [], quantity: 5 }], ["carry low 1", "helpers  2"], true],
  ["an option that is gone", [{ extraId: "carry", optionIds: ["cellar"] }], ["carry low 1"], true],
  [
    "an option of a voluntary extra that is gone",
    [{ extraId: "slot", optionIds: ["x"] }],
    ["carry low 1", "slot low 1"],
    true,
  ],
  ["an extra that is gone", [{ extraId: "crane", optionIds: [] }], ["carry low 1"], true],
])("fits earlier choices to the vehicle: %s", (_name, earlier, now, adjusted) => {
  // Without `withDefaults` the lift stays out although it is selected by default, while the
  // required `carry` is added without counting as an adjustment.
  const fitted = fitExtrasToCatalog(extrasSelectionFromList(earlier), offered);
  expect([lines(fitted.extras), fitted.adjusted]).toEqual([now, adjusted]);
});

it("adds up what the platform will charge", () => {
  const chosen = setExtra(setExtra(emptyPlaceOrderExtras(), helpers, { quantity: 2 }), carry, { optionIds: ["high"] });
  // The override of 300 replaces the base price of 1000 for each helper; `carry` costs 1000 plus
  // 500 for its option, so the sum is 2100.
  expect(selectedExtrasTotalCents(chosen, offered)).toBe(2 * 300 + 1500);
});
