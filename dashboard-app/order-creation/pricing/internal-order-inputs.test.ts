import { expect, it } from "vitest";
import type { OrderDraft } from "../rules/order-draft";
import { restoreInternalOrderInputs } from "./internal-order-inputs";

const [pickup, stop, dropoff] = [{ id: "a" }, { id: "b" }, { id: "c" }] as OrderDraft["stops"];

it.each([
  { name: "a stop comes before it", stops: [pickup, stop, dropoff], cashStopIndex: 2 },
  { name: "it moves to the front", stops: [dropoff, pickup], cashStopIndex: 0 },
  { name: "it is removed", stops: [stop, pickup], cashStopIndex: 0 },
])("keeps the cash at its stop when $name", ({ stops, cashStopIndex }) => {
  const draft = { stops: [pickup, dropoff], cashStopIndex: 1 } as OrderDraft;
  expect(restoreInternalOrderInputs(draft, stops as OrderDraft["stops"]).cashStopIndex).toBe(cashStopIndex);
});

it("leaves a reference empty once it was removed", () => {
  const shipmentDetails = { referenceNumber: "X-1" };
  const from = (draft: object) => restoreInternalOrderInputs({ stops: [], shipmentDetails, ...draft } as never, []);
  expect([from({}), from({ internalReference: "" })].map((inputs) => inputs.internalReference)).toEqual(["X-1", ""]);
});
