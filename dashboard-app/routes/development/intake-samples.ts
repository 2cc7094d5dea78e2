/*
 * Sample data for the interface parts page: two intake drafts, one from a chat message and one
 * from a spreadsheet row, and a list of goods categories. The drafts spread shared defaults first
 * and then set what was found, so the order of the spreads matters. An uncertain field names its
 * additional stop by position, as `stopTime` does with stop 0, or has null when it belongs to the
 * order itself.
 */
import type { IntakeDraft } from "#sdk/agent";

/**
 * The type asks for the full set of fields here, so a new required one is added in this place and
 * reaches both samples through the spread.
 */
const NO_FIELDS: IntakeDraft["fields"] = {
  reference: "",
  pickupAddress: "",
  dropoffAddress: "",
  pickupDate: "",
  pickupTime: "",
  pickupTimeEnd: "",
  dropoffDate: "",
  dropoffTime: "",
  dropoffTimeEnd: "",
  customerName: "",
  customerEmail: "",
  customerPhone: "",
  pickupContactName: "",
  pickupContactPhone: "",
  pickupContactEmail: "",
  pickupDetails: "",
  dropoffContactName: "",
  dropoffContactPhone: "",
  dropoffContactEmail: "",
  dropoffDetails: "",
  shipment: "",
  vehicle: "",
  notes: "",
};

/**
 * Leaves out `uncertain`, which each sample sets itself. The spread copies references, so both
 * samples hold the same `arrivals` array; changing it through one would change the other.
 */
const EMPTY = { additionalStops: [], issues: [], vehicleTypeId: null, places: [], arrivals: [], duplicates: [] };
/**
 * Only the spreadsheet sample replaces `row` and `sheet`; the conversation id stays null in both.
 */
const SOURCE = { conversationId: null, row: null, sheet: null };

/** Orders as people send them in, read by the assistant. What it did not find is an empty text. */
export const INTAKE_SAMPLES: IntakeDraft[] = [
  {
    ...EMPTY,
    id: "0f1e2d3c-4b5a-4978-8796-a5b4c3d2e1f0",
    source: {
      ...SOURCE,
      id: "chat",
      kind: "chat",
      label: "Chat",
      excerpt:
        "hi, can someone pick up 2 chairs monday at lindenale 12 cologne n bring them to am mrkt 3 in bonn? sprinter is ok",
    },
    fields: {
      ...NO_FIELDS,
      pickupAddress: "lindenale 12 cologne",
      dropoffAddress: "am mrkt 3 in bonn",
      pickupDate: "2099-09-07",
      vehicle: "Sprinter",
    },
    issues: ["customerContact"],
    places: [
      { match: "exact", address: "Lindenallee 12, 50667 Köln", latitude: 50.9384, longitude: 6.9599 },
      { match: "suggested", address: "Markt 3, 53111 Bonn", latitude: 50.7353, longitude: 7.1024 },
    ],
    uncertain: [
      { field: "pickupAddress", stop: null },
      { field: "dropoffAddress", stop: null },
    ],
  },
  {
    ...EMPTY,
    id: "1f1e2d3c-4b5a-4978-8796-a5b4c3d2e1f0",
    source: {
      ...SOURCE,
      id: "spreadsheet",
      kind: "spreadsheet",
      label: "tomorrow-orders.csv",
      row: 2,
      sheet: "Orders",
      excerpt: "reference;date;from;to;goods\nDEMO-001;2099-09-07;Hafenstr. 4 Duisburg;Am Markt 3 Emmerich;Two boxes",
    },
    fields: {
      ...NO_FIELDS,
      reference: "DEMO-001",
      pickupAddress: "Hafenstraße 4, 47119 Duisburg",
      pickupDate: "2099-09-07",
      pickupTime: "09:30",
      dropoffAddress: "Am Markt 3, 46446 Emmerich",
      dropoffTimeEnd: "14:00",
      customerName: "Papierkontor Lindach",
      customerPhone: "+4922155501200",
      dropoffContactName: "Gesa Frings",
      shipment: "Two boxes",
      vehicle: "Transporter",
    },
    vehicleTypeId: "van-27m",
    additionalStops: [
      {
        address: "Bahnhofstraße 9, 46483 Wesel",
        contactName: "",
        contactPhone: "",
        contactEmail: "",
        details: "",
        date: "",
        time: "11:00",
        timeEnd: "",
      },
    ],
    uncertain: [{ field: "stopTime", stop: 0 }],
    duplicates: [{ kind: "order", id: "demo-existing-order", reason: "reference" }],
  },
];

/**
 * `as const` keeps `image` as a set of literal names, from which the page derives the keys of its
 * icon table. Sizes are in centimetres and are shown joined in the order given, as in 35 × 25 × 3.
 */
export const GOODS_CATEGORIES = [
  { key: "documents", en: "Envelope", de: "Umschlag", image: "envelope", sizeCm: [35, 25, 3] },
  { key: "boxes", en: "Parcel", de: "Paket", image: "parcel", sizeCm: [60, 40, 40] },
  { key: "furniture", en: "Furniture", de: "Möbel", image: "armchair", sizeCm: [120, 80, 80] },
  { key: "appliances", en: "Appliance", de: "Elektrogerät", image: "appliance", sizeCm: [60, 60, 85] },
] as const;
