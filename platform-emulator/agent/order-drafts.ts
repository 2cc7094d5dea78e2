/*
 * Turns mails, spreadsheet rows and PDF papers into order drafts for people to look through; no
 * order is created here. The three exported functions each read their own kind of source into a
 * source record and a partial set of fields. draftOf then fills the gaps, geocodes the addresses
 * and looks for an order with the same reference, and resultOf wraps the drafts with the
 * organization's order count and the vehicle types. Both parse their result against the SDK's
 * schemas, so a draft of the wrong shape throws instead of being passed on.
 */
import { createHash } from "node:crypto";
import { type IntakeDraft, type IntakeDraftsResult, intakeDraftSchema, intakeDraftsResultSchema } from "#sdk/agent";
import { ConversationScope, ConversationStatus } from "#sdk/gen/communications/v1/conversations_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { dayIn, timeIn } from "../intake/day-and-time";
import { readPdfTransport } from "../intake/pdf-lines";
import { pointOf, toPlaceRecord } from "../maps/place";
import { geocode } from "../maps/place-search";
import { dateText } from "../seed/days";

type Fields = Partial<IntakeDraft["fields"]>;
type Source = IntakeDraft["source"];

const CONTACT_FIELDS = ["ContactName", "ContactPhone", "ContactEmail", "Details"] as const;
/**
 * Eight keys, from pickupContactName to dropoffDetails, each with an empty string, so that a
 * source which knows no contacts still yields a full set of fields.
 */
const emptyContacts = Object.fromEntries(
  ["pickup", "dropoff"].flatMap((point) => CONTACT_FIELDS.map((name) => [`${point}${name}`, ""])),
);

/** The same source always makes the same draft, and so one order. */
function draftId(...names: string[]): string {
  const hex = createHash("sha256").update(names.join("\n")).digest("hex");
  // Cuts the hash into the 8-4-4-4-12 groups of a UUID. The hex digits at positions 12 and 16 are
  // replaced by 4 and a, the version and variant marks of a version 4 UUID, so the id has a valid
  // form although it is not random.
  return `${hex.slice(0, 8)}-${hex.slice(8, 12)}-4${hex.slice(13, 16)}-a${hex.slice(17, 20)}-${hex.slice(20, 32)}`;
}

/** Where an address is. A town without its street is only a guess. */
function placeOf(address: string) {
  const place = address ? geocode(address) : undefined;
  if (!place) return null;
  const text = toPlaceRecord(place, "de").formatted_address.replace(", Deutschland", "");
  // A geocoded place with a street counts as "exact", one without as "suggested". An empty
  // address, or one that geocode does not find, has given null before this.
  return { address: text, ...pointOf(place), match: place.street ? ("exact" as const) : ("suggested" as const) };
}

function draftOf(
  backend: Backend,
  caller: Caller,
  source: Source,
  fields: Fields,
  vehicleTypeId: string | null,
  stops: string[] = [],
) {
  const { pickupAddress = "", dropoffAddress = "", reference = "" } = fields;
  // An empty reference must match nothing; without the first test, a draft without a reference
  // would count as a repeat of an order whose own is empty.
  const repeated = backend.store.orders
    .list(caller.organizationId)
    .find(({ internalReference }) => reference && internalReference === reference);
  const texts = { reference, customerName: "", customerEmail: "", customerPhone: "", shipment: "", notes: "" };
  // The order of the spreads matters: empty defaults first, then what the source has read, then
  // the two addresses with their own defaults. A key present in fields with the value undefined
  // would overwrite its default. In places, the pickup comes first and the dropoff last, so
  // additionalStops[0] belongs to places[1]; an address without a place keeps its position as
  // null.
  return intakeDraftSchema.parse({
    id: draftId(caller.organizationId, source.id),
    source,
    fields: { ...emptyContacts, ...texts, pickupDate: "", pickupTime: "", ...fields, pickupAddress, dropoffAddress },
    additionalStops: stops.map((address) => {
      return { address, contactName: "", contactPhone: "", contactEmail: "", details: "" };
    }),
    issues: [],
    vehicleTypeId,
    places: [pickupAddress, ...stops, dropoffAddress].map(placeOf),
    duplicates: repeated ? [{ kind: "order", id: repeated.id, reason: "reference" }] : [],
  });
}

function resultOf({ store }: Backend, { organizationId }: Caller, drafts: IntakeDraft[]): IntakeDraftsResult {
  // At most 25 drafts are passed on, and the rest are dropped from the end, so the order in which
  // callers hand them over decides which stay. existingOrdersChecked counts the same list that
  // draftOf searches for a repeated reference.
  return intakeDraftsResultSchema.parse({
    drafts: drafts.slice(0, 25),
    existingOrdersChecked: store.orders.list(organizationId).length,
    duplicateCheckComplete: true,
    ordersCreated: 0,
    vehicleTypes: store.vehicleTypes.list().map(({ id, name }) => ({ id, name })),
  });
}

/** What lies in the mailbox beside the orders that wait for a review. */
const MAILS: { id: string; label: string; days: number; vehicleTypeId: string | null; fields: Fields }[] = [
  {
    id: "mail-tischlerei-brandt",
    label: "Küchenfronten nach Bonn",
    days: 2,
    vehicleTypeId: "long-van",
    fields: {
      reference: "TB-118",
      pickupAddress: "Lindenallee 40, 50968 Köln",
      dropoffAddress: "Bornheimer Straße 96, 53119 Bonn",
      pickupTime: "08:30",
      customerName: "Tischlerei Brandt",
      customerEmail: "versand@tischlerei-brandt.example",
      customerPhone: "+4922155500118",
      shipment: "12 Küchenfronten",
    },
  },
  {
    id: "mail-gartenbau-pohl",
    label: "Pflanzkübel, eilig",
    days: 1,
    vehicleTypeId: null,
    fields: {
      pickupAddress: "Industriestraße, Leverkusen",
      dropoffAddress: "Lindenallee 12, 50968 Köln",
      customerName: "Gartenbau Pohl",
      shipment: "8 Pflanzkübel",
      vehicle: "Transporter",
    },
  },
];

type Words =
  "reference" | "requested_pickup_date" | "requested_pickup_time" | "shipment_summary" | "vehicle_hint" | "notes";
type Extraction = Partial<Record<Words, string>> &
  Partial<Record<"customer" | "pickup" | "dropoff", Record<string, string>>> & { stops?: { address: string }[] };

/** The orders of the mailbox that nobody has created yet. */
export function draftsFromEmails(backend: Backend, caller: Caller): IntakeDraftsResult {
  const { store, clock } = backend;
  const waiting = store.conversations
    .list(caller.organizationId)
    .filter(
      // News of tours are no orders, and what is settled needs none.
      ({ scope, state, attributes }) =>
        scope === ConversationScope.EMAIL_ORDER_REVIEW &&
        state === ConversationStatus.ACTIVE &&
        attributes["email_intake.extraction"] &&
        !attributes["email_intake.tour_order_id"],
    )
    .map(({ id, attributes }) => {
      // The filter above lets only conversations with a non-empty extraction through, so the "{}"
      // merely satisfies the type. The cast checks nothing: text that is no JSON throws here and
      // ends the whole call, while missing parts become empty below.
      const read = JSON.parse(attributes["email_intake.extraction"] ?? "{}") as Extraction;
      const label = attributes["email_intake.subject"] ?? "";
      const { customer = {}, pickup = {}, dropoff = {}, stops = [] } = read;
      return draftOf(
        backend,
        caller,
        { id, kind: "email", label, conversationId: id, row: null, sheet: null, excerpt: label },
        {
          reference: read.reference ?? "",
          pickupAddress: pickup.address ?? "",
          dropoffAddress: dropoff.address ?? "",
          pickupDate: read.requested_pickup_date ?? "",
          pickupTime: read.requested_pickup_time ?? "",
          customerName: customer.name ?? "",
          customerEmail: customer.email ?? "",
          customerPhone: customer.phone ?? "",
          pickupContactName: pickup.contact_name ?? "",
          dropoffContactName: dropoff.contact_name ?? "",
          shipment: read.shipment_summary ?? "",
          vehicle: read.vehicle_hint ?? "",
          notes: read.notes ?? "",
        },
        null,
        stops.map(({ address }) => address),
      );
    });
  // Only the pickup date is worked out from the clock; the ids are fixed, so the draft ids stay
  // the same from day to day.
  const others = MAILS.map(({ id, label, days, vehicleTypeId, fields }) =>
    draftOf(
      backend,
      caller,
      { id, kind: "email", label, conversationId: null, row: null, sheet: null, excerpt: label },
      { ...fields, pickupDate: dateText(clock.now(), days) },
      vehicleTypeId,
    ),
  );
  // The two fixed mails come first and so survive the cut to 25 in resultOf, which leaves room for
  // 23 waiting conversations.
  return resultOf(backend, caller, [...others, ...waiting]);
}

/** By these words the columns of a list are known. */
const COLUMNS: [keyof Fields, RegExp][] = [
  ["pickupAddress", /abhol(ort|adresse)|^von$|pickup( address)?$|^from$/i],
  ["dropoffAddress", /liefer(ort|adresse)|^nach$|delivery( address)?$|^to$/i],
  ["pickupDate", /datum|^date$|^tag$/i],
  ["pickupTime", /uhrzeit|^zeit$|^time$/i],
  ["reference", /referenz|auftrag|reference|order/i],
  ["customerName", /kunde|customer/i],
  ["customerEmail", /e-?mail/i],
  ["customerPhone", /telefon|phone/i],
  ["shipment", /ware|sendung|goods|cargo/i],
];

/** A list's orders, one for each row; nothing for a list of something else. */
export function draftsFromRows(
  backend: Backend,
  caller: Caller,
  { fileId, filename }: { fileId: string; filename: string },
  [heads = [], ...rows]: string[][],
): IntakeDraftsResult | undefined {
  // Finds the leftmost matching heading for each field and leaves out fields without one. The
  // heads "Referenz", "Von", "Nach", "Datum" give pickupAddress 1, dropoffAddress 2, pickupDate 3
  // and reference 0.
  const columns = COLUMNS.flatMap(([field, words]) => {
    const at = heads.findIndex((head) => words.test(head.trim()));
    return at < 0 ? [] : [[field, at] as const];
  });
  // A pickup column is what marks a list of orders. Without it, or with no rows under the heads,
  // the answer is undefined rather than an empty result.
  if (!columns.some(([field]) => field === "pickupAddress") || rows.length === 0) return undefined;
  const drafts = rows.slice(0, 25).map((cells, index) => {
    // Rows may be shorter than the heads; a missing cell is read as an empty string.
    const read = Object.fromEntries(columns.map(([field, at]) => [field, (cells[at] ?? "").trim()])) as Fields;
    const { pickupDate = "", pickupTime = "" } = read;
    // What is no day or time stays as it stands there, for people to see.
    const fields = {
      ...read,
      pickupDate: dayIn(pickupDate) ?? pickupDate,
      pickupTime: timeIn(pickupTime) ?? pickupTime,
    };
    // Rows count from 1 and the heads are row 1, so the first order, at index 0, is row 2. The
    // number is also part of the source id, which keeps the draft ids of one file apart.
    const row = index + 2;
    const excerpt = cells.join("; ").slice(0, 6000);
    const source: Source = {
      id: `${fileId}-${row}`,
      kind: "spreadsheet",
      label: filename.slice(0, 250),
      conversationId: null,
      row,
      sheet: null,
      excerpt,
    };
    return draftOf(backend, caller, source, fields, null);
  });
  return resultOf(backend, caller, drafts);
}

/** The order of a document that names where its goods come from; nothing for other papers. */
export function draftsFromDocument(
  backend: Backend,
  caller: Caller,
  { fileId, filename }: { fileId: string; filename: string },
): IntakeDraftsResult | undefined {
  const { places, pickupDate, pickupTime } = readPdfTransport(backend.storage.read(fileId) ?? new Uint8Array());
  const addresses = places.map(({ address }) => address.replace(", Deutschland", ""));
  // 22 addresses are one pickup, one dropoff and up to 20 stops between them.
  const [pickupAddress, ...stops] = addresses.slice(0, 22);
  if (!pickupAddress) return undefined;
  const label = filename.slice(0, 250);
  const excerpt = addresses.join("; ").slice(0, 6000);
  const source: Source = { id: fileId, kind: "document", label, conversationId: null, row: null, sheet: null, excerpt };
  // pop takes the last address out of stops, so this has to run before stops is handed to draftOf.
  // A, B, C gives pickup A, dropoff C and the stop B; a single address leaves the dropoff empty.
  const fields = { pickupAddress, dropoffAddress: stops.pop() ?? "", pickupDate, pickupTime };
  return resultOf(backend, caller, [draftOf(backend, caller, source, fields, null, stops)]);
}
