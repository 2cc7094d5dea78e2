/*
 * Checks what happens to a stop's address, contact and customer records when stops are removed,
 * added or given another place. The contact belongs to the stop and outlasts its place, while a
 * saved place's id and label go with the old address. The customer cases pass records from one
 * helper to the next: pick a customer, build the stop's context, then collect the contexts of the
 * order.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { CrmOrderPrefillSchema } from "#sdk/gen/crm/v1/crm_pb";
import { buildOrderCrmContext, buildStopCrmContext, withStopCustomer, withStopPerson } from "./order-crm-context";
import type { OrderStop } from "./order-stop";
import { insertStop, removeStop, withPlace, withSuggestion } from "./stop-place";

const contact = { name: "Ines Roth", phone: "", details: "" };
const stop = (id: string, type: OrderStop["type"]): OrderStop => ({
  id,
  type,
  address: `${id} 1, Köln`,
  latitude: 50.9,
  longitude: 6.9,
  deliveryInfo: contact,
});
const route = [stop("a", "pickup"), stop("b", "stop"), stop("c", "dropoff")];
const show = (stops: readonly OrderStop[]) => stops.map(({ id, type, address }) => `${id} ${type} ${address}`);

// Removing a middle stop shortens the list. Removing an end keeps three stops and clears that
// end's address, so the roles stay as they are.
it.each([
  { removed: 1, left: ["a pickup a 1, Köln", "c dropoff c 1, Köln"] },
  { removed: 0, left: ["a pickup ", "b stop b 1, Köln", "c dropoff c 1, Köln"] },
  { removed: 2, left: ["a pickup a 1, Köln", "b stop b 1, Köln", "c dropoff "] },
])("removes stop $removed", ({ removed, left }) => {
  const stops = removeStop(route, removed);
  expect(show(stops)).toEqual(left);
  // toBe compares identity: the stops must still hold the very same contact object.
  expect(stops.every(({ deliveryInfo }) => deliveryInfo === contact)).toBe(true);
  // When the middle stop is removed no address is empty, so find() yields undefined and the check
  // holds without a stop.
  expect(stops.find(({ address }) => !address)?.latitude).toBeUndefined();
});

it("adds a stop before the drop-off", () => {
  expect(show(insertStop(route, "new"))).toEqual([...show(route.slice(0, 2)), "new stop ", ...show(route.slice(2))]);
});

it("takes the contact of a known place only where nobody has entered one", () => {
  const place = {
    id: "p",
    source: "recent" as const,
    title: "Lager",
    address: "Hafenstr. 2, Köln",
    coordinates: { latitude: 51, longitude: 7 },
    contact: { name: "Lager", phone: "+49 221 1", details: "Tor 3" },
  };
  const empty: OrderStop = { id: "x", type: "stop", address: "" };
  // The stop already has a name in its contact, and one filled field is enough to keep it.
  expect(withSuggestion(stop("a", "pickup"), place).deliveryInfo).toEqual(contact);
  // The result also carries a mark that its contact was suggested, so just the named fields are
  // compared.
  expect(withSuggestion(empty, place)).toMatchObject({ deliveryInfo: place.contact, latitude: 51 });
  // Nobody has typed that one.
  const suggested = { ...stop("a", "pickup"), hasSuggestedContact: true };
  // The mark lets a later suggestion replace the contact, though its name is filled.
  expect(withSuggestion(suggested, place).deliveryInfo).toEqual(place.contact);
});

it("tells of the customers and saved places of single stops, as long as they are there", () => {
  const party = { contactId: "c", contactName: "Ines", accountId: "a", accountDisplayName: "Brauhaus" };
  const picked = withStopCustomer({ crmPlaceId: "p", crmPlaceLabel: "Rampe" }, create(CrmOrderPrefillSchema, party));
  // The name is trimmed for the snapshot, the empty phone stays and the email is left out.
  const crm = buildStopCrmContext(picked, { name: " Ines Roth ", phone: "", email: "" });
  const customer = { crmAccountId: "a", crmAccountDisplayName: "Brauhaus", crmContactId: "c" };
  const person = { contactSnapshot: { name: "Ines Roth", phone: "" } };
  const place = { crmPlaceId: "p", crmPlaceLabel: "Rampe" };
  const known = { ...stop("b", "dropoff"), ...(crm && { crm }) };
  // The first stop has no customer records and gets no entry, so the index 1 is what ties the
  // entry to its stop.
  expect(buildOrderCrmContext(undefined, [stop("a", "pickup"), known])).toEqual({
    stopContexts: [{ waypointIndex: 1, ...customer, ...person, ...place }],
  });

  // Elsewhere it is still the same customer.
  expect(withPlace(known, { address: "Ring 1" }).crm).toEqual({ ...customer, ...person });
  // Without a customer nothing is left once the place's id and label go, so crm itself disappears.
  expect(withPlace({ ...known, crm: place }, { address: "Ring 1" }).crm).toBeUndefined();
  // A contact alone makes no context once the customer has been taken away.
  expect(buildStopCrmContext(withStopCustomer(customer, undefined), contact)).toBeUndefined();
  expect(buildOrderCrmContext({ contactSnapshot: person.contactSnapshot }, route)).toBeUndefined();
});

// A contact of the same account replaces the contact id, here c by c2. One of account b clears the
// id, and the stop stays with account a.
it.each([
  { person: "one of his own", party: { accountId: "a", contactId: "c2" }, crmContactId: "c2" },
  { person: "one of somebody else", party: { accountId: "b", contactId: "c3" }, crmContactId: undefined },
])("keeps the customer of a stop with another contact, $person", ({ party, crmContactId }) => {
  const known = { crmAccountId: "a", crmAccountDisplayName: "Brauhaus", crmContactId: "c" };
  const records = withStopPerson(known, create(CrmOrderPrefillSchema, party));
  expect(records).toEqual({ ...known, crmContactId });
});
