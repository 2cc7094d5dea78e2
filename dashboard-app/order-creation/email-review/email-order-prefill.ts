/*
 * Turns what was read from an e-mail into the starting values of the order form, with missing
 * texts as empty strings and optional parts left out. `emailReviewOrderPrefill` builds the stops
 * first, because the customer's tour refers to them by id. Stops, time windows and shipment
 * numbers are matched by position, so all of them must follow the order of `routeOf`.
 * `matchEmailIntakeDriver` is a separate step that finds the person asked for among known drivers.
 */
import type { ExternalTmsDraft } from "#app/orders";
import { joinFacts } from "#sdk/locale";
import type { ShipmentDetails } from "../rules/goods-lines";
import type { OrderCrmContext } from "../rules/order-crm-context";
import type { BookerContact } from "../rules/order-draft";
import type { OrderStop } from "../rules/order-stop";
import type { EmailIntakeBusinessPartner } from "./intake-outcome";
import { intakeWindowsWithPickupPoint } from "./intake-windows";

type IntakeStop = {
  address?: string;
  contact_name?: string;
  contact_phone?: string;
  contact_email?: string;
  details?: string;
  arrival_date?: string;
  arrival_from?: string;
  arrival_until?: string;
  shipment_numbers?: readonly string[];
};

type IntakePerson = { name?: string; phone?: string; email?: string };

/** An order as it was read from an e-mail. Anything may be missing. */
export type EmailIntakeExtraction = {
  customer?: IntakePerson;
  pickup?: IntakeStop;
  dropoff?: IntakeStop;
  stops?: readonly IntakeStop[];
  requested_pickup_date?: string;
  requested_pickup_time?: string;
  driver_assignment?: IntakePerson & { mode?: string };
  vehicle_hint?: string;
  notes?: string;
  reference?: string;
  shipment_summary?: string;
  external_tms?: { tour_number?: string; system?: string };
};

/** What the order form takes over from an e-mail. */
export type EmailReviewPrefill = {
  bookerContact: BookerContact;
  driverNotes: string;
  /**
   * All three texts are there, but each may be empty.
   */
  driverPreference?: Required<IntakePerson>;
  internalReference: string;
  requestedPickupDate: string;
  requestedPickupTime: string;
  shipmentDetails?: ShipmentDetails;
  stops: OrderStop[];
  externalTmsReference?: ExternalTmsDraft;
  crmContext?: OrderCrmContext;
};

type PrefillOptions = {
  businessPartner?: EmailIntakeBusinessPartner | undefined;
  driverLabel?: string;
  idSeed?: string;
  vehicleLabel?: string;
};

const SEED = "email-review";
const textOf = (text: string | null | undefined) => text?.trim() ?? "";
const personOf = ({ name, phone, email }: IntakePerson = {}) => ({
  name: textOf(name),
  phone: textOf(phone),
  email: textOf(email),
});
/**
 * Gives at least two entries, even for an empty extraction: the pickup is first and the drop-off
 * last. Positions in this array are what the other functions rely on.
 */
const routeOf = ({ pickup = {}, stops = [], dropoff = {} }: EmailIntakeExtraction) => [pickup, ...stops, dropoff];

export function emailReviewStops(extraction: EmailIntakeExtraction, idSeed = SEED): OrderStop[] {
  const timesOf = ({ arrival_date, arrival_from, arrival_until }: IntakeStop = {}) => ({
    date: textOf(arrival_date),
    time: textOf(arrival_from),
    timeEnd: textOf(arrival_until),
  });
  // The pickup starts at the requested date and time, not at its own `arrival_date` and
  // `arrival_from`; only its end comes from the stop. The other stops use their own arrival
  // fields.
  const windows = intakeWindowsWithPickupPoint({
    pickup: {
      date: textOf(extraction.requested_pickup_date),
      time: textOf(extraction.requested_pickup_time),
      timeEnd: textOf(extraction.pickup?.arrival_until),
    },
    stops: (extraction.stops ?? []).map(timesOf),
    dropoff: timesOf(extraction.dropoff),
  });
  const route = routeOf(extraction);
  return route.map((stop, index): OrderStop => {
    // Goes by position alone. With two stops in between, the ids end in `pickup-0`, `stop-1`,
    // `stop-2` and `dropoff-3`; the index keeps them distinct.
    const type = index === 0 ? "pickup" : index === route.length - 1 ? "dropoff" : "stop";
    const timeWindow = windows[index];
    return {
      id: `${idSeed}-${type}-${index}`,
      type,
      address: textOf(stop.address),
      deliveryInfo: {
        name: textOf(stop.contact_name),
        phone: textOf(stop.contact_phone),
        email: textOf(stop.contact_email),
        details: textOf(stop.details),
      },
      ...(timeWindow && { timeWindow }),
    };
  });
}

export function emailReviewOrderPrefill(
  extraction: EmailIntakeExtraction,
  { businessPartner, driverLabel = "Requested driver", idSeed = SEED, vehicleLabel = "Vehicle" }: PrefillOptions = {},
): EmailReviewPrefill {
  const { driver_assignment: assignment } = extraction;
  // In any other mode the named person is ignored. In this one a preference is set even if all its
  // fields are empty; `matchEmailIntakeDriver` then finds nobody.
  const driver = assignment?.mode === "specific" ? personOf(assignment) : undefined;
  const driverText = driver && joinFacts([driver.name, driver.email, driver.phone]);
  const vehicle = textOf(extraction.vehicle_hint);
  const reference = textOf(extraction.reference);
  const summary = textOf(extraction.shipment_summary);
  const stops = emailReviewStops(extraction, idSeed);
  // Needs the finished stops, whose ids depend on `idSeed`.
  const externalTmsReference = tourOf(extraction, stops, businessPartner);
  // The notes join whatever is not empty with a blank line between. Shipment details appear as
  // soon as there is a reference or a summary, and the reference also fills `internalReference`.
  return {
    bookerContact: { ...personOf(extraction.customer), details: "" },
    driverNotes: [
      textOf(extraction.notes),
      vehicle && `${vehicleLabel}: ${vehicle}`,
      driverText && `${driverLabel}: ${driverText}`,
    ]
      .filter(Boolean)
      .join("\n\n"),
    ...(driver && { driverPreference: driver }),
    internalReference: reference,
    requestedPickupDate: textOf(extraction.requested_pickup_date),
    requestedPickupTime: textOf(extraction.requested_pickup_time),
    ...((reference || summary) && {
      shipmentDetails: {
        referenceNumber: reference,
        cargoDescription: summary,
        packageCount: "",
        grossWeightKg: "",
        volumeM3: "",
        handlingInstructions: "",
        lines: [],
      },
    }),
    stops,
    ...(externalTmsReference && { externalTmsReference }),
    ...(businessPartner && {
      crmContext: {
        crmAccountId: businessPartner.accountId,
        crmAccountDisplayName: businessPartner.displayName,
      },
    }),
  };
}

/** The customer's own tour, whose shipments belong to the stops of the form. */
function tourOf(
  extraction: EmailIntakeExtraction,
  stops: readonly OrderStop[],
  businessPartner: EmailIntakeBusinessPartner | undefined,
): ExternalTmsDraft | undefined {
  // Without a tour number the shipment numbers of the stops are dropped as well.
  const tourNumber = textOf(extraction.external_tms?.tour_number);
  if (!tourNumber) return undefined;
  // The partner's short name goes before the system named in the e-mail, and `||` lets an empty
  // one give way too.
  return {
    system: businessPartner?.shortName || textOf(extraction.external_tms?.system),
    tourNumber,
    stops: routeOf(extraction).flatMap(({ shipment_numbers = [] }, index) => {
      // Blank numbers are removed first, so `["S1", " "]` leaves `["S1"]`, and a stop with only
      // blanks gets no entry.
      const shipmentNumbers = shipment_numbers.map(textOf).filter(Boolean);
      return shipmentNumbers.length > 0 ? [{ stopId: stops[index]?.id ?? "", shipmentNumbers }] : [];
    }),
  };
}

type DriverCandidate = { name?: string; phone?: string | null; email?: string | null; status?: string };

/**
 * Keeps digits and a leading plus: "+49 171 555" becomes "+49171555". Prefixes are not converted,
 * so "0171" and "+49171" remain different.
 */
const phoneDigits = (phone: DriverCandidate["phone"]) => textOf(phone).replace(/(?!^\+)\D/g, "");

/** The one driver whom an e-mail asks for; nobody when several could be meant. */
export function matchEmailIntakeDriver<Candidate extends DriverCandidate>(
  preference: IntakePerson | null | undefined,
  candidates: readonly Candidate[],
): Candidate | null {
  if (!preference) return null;
  // Drivers without a status take part; only pending ones are left out.
  const drivers = candidates.filter(({ status }) => status !== "pending");
  const readers = [
    ({ email }: DriverCandidate) => textOf(email).toLowerCase(),
    ({ phone }: DriverCandidate) => phoneDigits(phone),
    ({ name }: DriverCandidate) => textOf(name).toLocaleLowerCase(),
  ];
  // Tries e-mail, then phone, then name, and the first that finds anybody decides. Two drivers
  // with the wanted e-mail give null, even if the phone would tell them apart; an e-mail nobody
  // has leads on to the phone.
  for (const read of readers) {
    const wanted = read(preference);
    // An empty wish is skipped, as it would otherwise equal the empty field of every driver who
    // lacks that detail.
    const found = wanted ? drivers.filter((driver) => read(driver) === wanted) : [];
    if (found.length > 0) return found.length === 1 ? (found[0] ?? null) : null;
  }
  return null;
}

/** Where an order from an e-mail is reviewed and created. */
export const emailReviewHref = (locale: string, conversationId: string): string =>
  `/${locale}/fleet/dispatch?panel=create-order&source=email-intake&review=${encodeURIComponent(conversationId)}`;
