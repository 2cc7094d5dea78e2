/*
 * Decides whether a draft can become an order and builds the request for it. `nextIntakeStep`
 * names what is still open, going by the issues, the vehicle, the price and the places.
 * `intakeReadyOrderInput` gives an input only when places, pickup time, vehicle and price are
 * there, and `intakeCreateRequest` turns that input into the request. Both of the first two rely
 * on `exactPlaces`, so they agree on when a route is certain. The input builder does not look at
 * the issues.
 */
import type { CreateInternalOrderInput } from "#app/order-creation";
import { buildInternalOrderCreateRequest } from "#app/order-creation";
import { parseSoftHardTimeWindow } from "#app/runtime";
import type { IntakeDraft, IntakeWindow } from "#sdk/agent";
import type { IntakeArrival } from "./intake-draft-windows";
import { type IntakeIssue, type IntakePoint, intakePoints, routePlaces } from "./intake-route";

/** With any of these a draft is no order yet. */
export const BLOCKING_INTAKE_ISSUES: readonly IntakeIssue[] = [
  "pickupAddress",
  "dropoffAddress",
  "stopAddress",
  "pickupDate",
  "pickupTime",
  "invalidDate",
  "invalidTime",
  "customerContact",
  "invalidEmail",
  "invalidTimeWindow",
];

/** These are settled where they show: at the pickup's time and at the customer. */
export const CARD_RESOLVED_INTAKE_ISSUES = [
  "pickupDate",
  "pickupTime",
  "invalidDate",
  "invalidTime",
  "pastDate",
  "customerContact",
  "invalidEmail",
] as const satisfies readonly IntakeIssue[];

type CardResolved = (typeof CARD_RESOLVED_INTAKE_ISSUES)[number];
/**
 * `includes` on this narrow tuple would not accept every `IntakeIssue` as its argument, so the
 * members are compared one by one.
 */
export const isCardResolved = (issue: IntakeIssue): issue is CardResolved =>
  CARD_RESOLVED_INTAKE_ISSUES.some((resolved) => resolved === issue);

export type IntakePricing =
  { kind: "agreed_price"; agreedPriceCents: number } | { kind: "fleet_quote"; quoteId: string } | { kind: "no_price" };

type ReadyStop = IntakePoint["contact"] & {
  address: string;
  latitude: number;
  longitude: number;
  /**
   * Absent when the point has no window, and for a pickup at an exact minute. Either side may be
   * missing.
   */
  timeWindow?: Pick<IntakeWindow, "start" | "end">;
};

export type IntakeReadyOrderInput = {
  clientIntentId: string;
  /**
   * Set for email sources only.
   */
  sourceConversationId: string | undefined;
  vehicleTypeId: string;
  pricing: IntakePricing;
  /**
   * An ISO time in UTC, taken from the pickup's start or, without one, from its end.
   */
  scheduledTime: string;
  reference: string;
  cargoDescription: string;
  notes: string;
  customer: { name: string; email: string; phone: string };
  stops: ReadyStop[];
};

/** The places of a draft once all of them are certain. */
export function exactPlaces(draft: Pick<IntakeDraft, "places" | "additionalStops">) {
  const places = routePlaces(draft);
  const exact = places?.flatMap((place) => (place?.match === "exact" ? place : []));
  // One exact and one suggested place leave a list of 1 against 2, so the result is undefined.
  // When the places do not fit the route, both lengths are undefined and equal, and `exact` is
  // undefined as well.
  return exact?.length === places?.length ? exact : undefined;
}

/**
 * Two missing sides would also be equal, hence the check of `start`.
 */
const isPoint = ({ start, end }: IntakeWindow) => start !== undefined && start === end;

/** All that the order needs; nothing while something is open. */
export function intakeReadyOrderInput(
  draft: IntakeDraft,
  arrivals: readonly IntakeArrival[],
  pricing: IntakePricing | undefined,
): IntakeReadyOrderInput | undefined {
  const { fields, source, vehicleTypeId } = draft;
  const places = exactPlaces(draft);
  const [pickup] = arrivals;
  const times = pickup && parseSoftHardTimeWindow(pickup);
  // A pickup that names only an end, such as 14:30, is scheduled at that end.
  const at = times?.start ?? times?.end;
  // After this check there is one place for each point of the route, in the same order, which the
  // lookup by index below relies on.
  if (!places || !at || !vehicleTypeId || !pricing) return undefined;
  return {
    clientIntentId: draft.id,
    sourceConversationId: (source.kind === "email" && source.conversationId) || undefined,
    vehicleTypeId,
    pricing,
    scheduledTime: at.toISOString(),
    reference: fields.reference,
    cargoDescription: fields.shipment,
    notes: fields.notes,
    customer: { name: fields.customerName, email: fields.customerEmail, phone: fields.customerPhone },
    stops: intakePoints(draft).flatMap(({ contact }, index): ReadyStop[] => {
      const place = places[index];
      // The lengths agree by now, so this only narrows the type of the lookup.
      if (!place) return [];
      // The address comes from the place, not from the draft's fields, so that it belongs to the
      // coordinates sent with it.
      const { address, latitude, longitude } = place;
      const window = arrivals[index];
      // The pickup's very minute is the time of the order itself.
      const isNamed = window && !(index === 0 && isPoint(window));
      const { start, end } = window ?? {};
      // A side that is missing is left out instead of being set to undefined. A pickup from 10:00
      // to 11:00 keeps its window; one at 10:00 sharp has none.
      return [
        {
          ...contact,
          address,
          latitude,
          longitude,
          ...(isNamed && { timeWindow: { ...(start && { start }), ...(end && { end }) } }),
        },
      ];
    }),
  };
}

function toPricing(pricing: IntakePricing): CreateInternalOrderInput["pricing"] {
  switch (pricing.kind) {
    case "agreed_price":
      // `BigInt` throws on a fraction, so the cents must be whole; `useIntakePricing` rounds them
      // before they get here.
      return { case: "agreedPriceCents", value: BigInt(pricing.agreedPriceCents) };
    case "fleet_quote":
      return { case: "fleetQuoteId", value: pricing.quoteId };
    case "no_price":
      return { case: "noPrice", value: true };
  }
}

/**
 * The two ids are put on the finished request, not passed to the builder. A missing conversation
 * is sent as an empty string.
 */
export function intakeCreateRequest(input: IntakeReadyOrderInput): CreateInternalOrderInput {
  // Whatever is not taken out of a stop by name becomes its `deliveryInfo`: now name, phone, email
  // and details. A field added to `ReadyStop` would end up there too.
  const request = buildInternalOrderCreateRequest({
    routeStops: input.stops.map(({ address, latitude, longitude, timeWindow, ...deliveryInfo }) => ({
      address,
      latitude,
      longitude,
      deliveryInfo,
      ...(timeWindow && { timeWindow: { ...timeWindow, timeZone: "Europe/Berlin", windowType: 1 } }),
    })),
    vehicleTypeId: input.vehicleTypeId,
    contact: input.customer,
    bookerContact: input.customer,
    reference: input.reference,
    notes: input.notes,
    scheduledTime: input.scheduledTime,
    pricing: toPricing(input.pricing),
    shipmentDetails: { referenceNumber: input.reference, cargoDescription: input.cargoDescription },
  });
  // One draft becomes one order, however often it is sent.
  return Object.assign(request, {
    clientIntentId: input.clientIntentId,
    sourceConversationId: input.sourceConversationId ?? "",
  });
}

export type IntakeStep = "pickupTime" | "vehicle" | "price" | "customer" | "review";

/** What the user has to do next before a draft can become an order; nothing when it can. */
export function nextIntakeStep(
  { issues, vehicleTypeId, ...route }: Pick<IntakeDraft, "issues" | "vehicleTypeId" | "places" | "additionalStops">,
  hasPrice: boolean,
): IntakeStep | undefined {
  const has = (...wanted: IntakeIssue[]) => wanted.some((issue) => issues.includes(issue));
  // The first open step hides the later ones: a draft without a time and a vehicle gives
  // "pickupTime". "pastDate" counts here although it is not among the blocking issues.
  if (has("pickupDate", "pickupTime", "invalidDate", "invalidTime", "pastDate")) return "pickupTime";
  if (!vehicleTypeId) return "vehicle";
  if (!hasPrice) return "price";
  if (has("customerContact", "invalidEmail")) return "customer";
  // Time and customer are settled by now, so what can still block is an address, an impossible
  // window or a place that is not exact.
  return has(...BLOCKING_INTAKE_ISSUES) || !exactPlaces(route) ? "review" : undefined;
}
