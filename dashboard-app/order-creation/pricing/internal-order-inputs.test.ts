/*
 * Tests how a draft's inputs are restored and how an outside driver is merged with the contact of
 * a company. The restoring cases cast partial drafts to the full type and set little more than the
 * fields in question. The assignee cases feed the result of one function into the next, because
 * the contact that an assignee carries decides what counts as typed by hand.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { CrmOrderPrefillSchema } from "#sdk/gen/crm/v1/crm_pb";
import type { OrderDraft } from "../rules/order-draft";
import { restoreInternalOrderInputs, withCompany, withDriver } from "./internal-order-inputs";

const [pickup, stop, dropoff] = [{ id: "a" }, { id: "b" }, { id: "c" }] as OrderDraft["stops"];

it.each([
  { name: "a stop comes before it", stops: [pickup, stop, dropoff], cashStopIndex: 2 },
  { name: "it moves to the front", stops: [dropoff, pickup], cashStopIndex: 0 },
  { name: "it is removed", stops: [stop, pickup], cashStopIndex: 0 },
])("keeps the cash at its stop when $name", ({ stops, cashStopIndex }) => {
  // The cash lies at index 1, which is stop "c". Among a, b, c it moves to 2, among c, a to 0, and
  // once "c" is gone the index falls back to 0.
  const draft = { stops: [pickup, dropoff], cashStopIndex: 1 } as OrderDraft;
  expect(restoreInternalOrderInputs(draft, stops as OrderDraft["stops"]).cashStopIndex).toBe(cashStopIndex);
});

it("leaves a reference empty once it was removed", () => {
  const shipmentDetails = { referenceNumber: "X-1" };
  // A missing internal reference is filled from the shipment details. An empty one is kept, since
  // ?? passes over null and undefined but not over "".
  const from = (draft: object) => restoreInternalOrderInputs({ stops: [], shipmentDetails, ...draft } as never, []);
  expect([from({}), from({ internalReference: "" })].map((inputs) => inputs.internalReference)).toEqual(["X-1", ""]);
});

const companyOf = (name: string) =>
  create(CrmOrderPrefillSchema, {
    accountId: `of ${name}`,
    contactId: name,
    contactName: name,
    contactPhone: `${name}'s`,
  });
const nobody = {};
const ofAnna = withCompany(nobody, companyOf("Anna"));

it.each([
  { before: "nobody", assignee: nobody, driver: ["Carl", "Carl's", "Carl"] },
  { before: "another company's contact", assignee: ofAnna, driver: ["Carl", "Carl's", "Carl"] },
  { before: "a typed driver", assignee: { name: "Bob", phone: "1" }, driver: ["Bob", "1", undefined] },
  { before: "a typed name", assignee: withDriver(ofAnna, { name: "Bob" }), driver: ["Bob", "", undefined] },
  { before: "the contact's own name", assignee: { name: "Carl", phone: "1" }, driver: ["Carl", "1", "Carl"] },
])("picks a company after $before", ({ assignee, driver }) => {
  // For "a typed name" the assignee comes in as Bob with the phone "Anna's". That phone equals the
  // earlier contact's, so it counts as untyped and is emptied, while Bob stays without a link to
  // Carl.
  const { name, phone, crmContactId } = withCompany(assignee, companyOf("Carl"));
  expect([name, phone, crmContactId]).toEqual(driver);
});

it("takes nobody else for a company's contact", () => {
  const renamed = withDriver(ofAnna, { name: "Ann" });
  // A new phone keeps the link, another name cuts it. The contact stays in the assignee all the
  // while, so typing "Anna" again brings her id back.
  const ids = [withDriver(ofAnna, { phone: "1" }), renamed, withDriver(renamed, { name: "Anna" })];
  expect(ids.map(({ crmContactId }) => crmContactId)).toEqual(["Anna", "", "Anna"]);
});
