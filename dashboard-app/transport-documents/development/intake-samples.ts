/** Orders as people send them in, read by the assistant. What it did not find is an empty text. */
export type IntakeSample = {
  /**
   * The label doubles as the React key of the sample's card, so it must differ between samples.
   * Row and sheet are given for the spreadsheet only.
   */
  source: { kind: "chat" | "spreadsheet"; label: string; row?: number; sheet?: string; excerpt: string };
  reference: string;
  /**
   * May stand as the sender wrote it, such as "lindenale 12 cologne"; the address matched to it is
   * kept in `places`.
   */
  pickupAddress: string;
  pickupDate: string;
  pickupTime: string;
  dropoffAddress: string;
  dropoffUntil: string;
  customerName: string;
  customerPhone: string;
  dropoffContact: string;
  shipment: string;
  vehicle: string;
  vehicleTypeId: string;
  /**
   * Here `uncertain` names fields of this one stop, such as "time"; the list further down names
   * fields of the whole order.
   */
  stops: { address: string; time: string; uncertain: readonly string[] }[];
  issues: readonly string[];
  uncertain: readonly string[];
  /**
   * Keyed by end of the trip, and either may be missing. `at` is latitude, then longitude:
   * [50.9384, 6.9599] lies in Cologne.
   */
  places: Partial<
    Record<"pickup" | "dropoff", { match: "exact" | "suggested"; address: string; at: [number, number] }>
  >;
  /**
   * Names the order that this one seems to repeat, and the field by which the two were matched.
   */
  duplicate?: { orderId: string; matchedBy: string };
};

/**
 * Spread first in each sample, so that a sample lists only what was found; spread last, it would
 * blank those values again. The arrays and `places` are shared by the samples that do not replace
 * them, so they must not be changed in place.
 */
const EMPTY = {
  reference: "",
  pickupAddress: "",
  pickupDate: "",
  pickupTime: "",
  dropoffAddress: "",
  dropoffUntil: "",
  customerName: "",
  customerPhone: "",
  dropoffContact: "",
  shipment: "",
  vehicle: "",
  vehicleTypeId: "",
  stops: [],
  issues: [],
  uncertain: [],
  places: {},
};

export const INTAKE_SAMPLES: readonly IntakeSample[] = [
  {
    ...EMPTY,
    source: {
      kind: "chat",
      label: "Chat",
      excerpt:
        "hi, can someone pick up 2 chairs monday at lindenale 12 cologne n bring them to am mrkt 3 in bonn? sprinter is ok",
    },
    pickupAddress: "lindenale 12 cologne",
    pickupDate: "2099-09-07",
    dropoffAddress: "am mrkt 3 in bonn",
    vehicle: "Sprinter",
    issues: ["customerContact"],
    places: {
      pickup: { match: "exact", address: "Lindenallee 12, 50667 Köln", at: [50.9384, 6.9599] },
      dropoff: { match: "suggested", address: "Markt 3, 53111 Bonn", at: [50.7353, 7.1024] },
    },
    uncertain: ["pickupAddress", "dropoffAddress"],
  },
  {
    ...EMPTY,
    source: {
      kind: "spreadsheet",
      label: "tomorrow-orders.csv",
      row: 2,
      sheet: "Orders",
      excerpt: "reference;date;from;to;goods\nDEMO-001;2099-09-07;Hafenstr. 4 Duisburg;Am Markt 3 Emmerich;Two boxes",
    },
    reference: "DEMO-001",
    pickupAddress: "Hafenstraße 4, 47119 Duisburg",
    pickupDate: "2099-09-07",
    pickupTime: "09:30",
    dropoffAddress: "Am Markt 3, 46446 Emmerich",
    dropoffUntil: "14:00",
    customerName: "Papierkontor Lindach",
    customerPhone: "+49 221 55501200",
    dropoffContact: "Gesa Frings",
    shipment: "Two boxes",
    vehicle: "Transporter",
    vehicleTypeId: "van-27m",
    stops: [{ address: "Bahnhofstraße 9, 46483 Wesel", time: "11:00", uncertain: ["time"] }],
    duplicate: { orderId: "demo-existing-order", matchedBy: "reference" },
  },
];

/**
 * `as const` keeps keys and image names as literal types, from which the parts page derives its
 * table of icons. The sizes are shown in the order given here: "boxes" reads 60 × 40 × 40 cm.
 */
export const GOODS_CATEGORIES = [
  { key: "documents", en: "Envelope", de: "Umschlag", image: "envelope", sizeCm: [35, 25, 3] },
  { key: "boxes", en: "Parcel", de: "Paket", image: "parcel", sizeCm: [60, 40, 40] },
  { key: "furniture", en: "Furniture", de: "Möbel", image: "armchair", sizeCm: [120, 80, 80] },
  { key: "appliances", en: "Appliance", de: "Elektrogerät", image: "appliance", sizeCm: [60, 60, 85] },
] as const;
