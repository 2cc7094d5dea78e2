/*
 * Holds the rules for a fleet's pickup and delivery areas as pure functions, without React or
 * network. A declaration from the server becomes a draft, the draft is edited by adding and
 * removing places, and it is settled before it is saved. Adding or removing a place returns an
 * area without a region, and settling drops the places wherever a region is set. Error codes and
 * platform flags are mapped to translation keys here too.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { DispatchTimingFilter, type OperatingAreaDeclaration } from "#sdk/gen/dispatch/v1/dispatch_pb";

export const MAX_OPERATING_PLACES = 50;
export const OFFER_TIMINGS = ["all", "immediate", "scheduled"] as const;
export type OfferTiming = (typeof OFFER_TIMINGS)[number];

export type OperatingPlace = { placeId: string; label: string };
/** A region as a whole, or places; never both. */
export type OperatingArea = { scope: "" | "germany" | "europe"; places: OperatingPlace[] };

/** Where and when a fleet wants orders of the marketplace. */
export type OperatingAreasDraft = {
  pickup: OperatingArea;
  delivery: OperatingArea;
  note: string;
  offerTiming: OfferTiming;
};

/**
 * Read in both directions: saving looks up the enum by word, loading searches for the word by
 * enum. The values must therefore stay distinct.
 */
export const OFFER_TIMING_FILTERS: Record<OfferTiming, DispatchTimingFilter> = {
  all: DispatchTimingFilter.ALL,
  immediate: DispatchTimingFilter.IMMEDIATE_ONLY,
  scheduled: DispatchTimingFilter.SCHEDULED_ONLY,
};

/**
 * A scope other than "germany" or "europe" is read as none, and a missing area as empty. Places
 * are copied field by field, which leaves the protobuf message's own fields out of the draft.
 */
function toArea(area: OperatingAreaDeclaration["pickup"]): OperatingArea {
  const scope = area?.scope === "germany" || area?.scope === "europe" ? area.scope : "";
  return { scope, places: area?.places.map(({ placeId, label }) => ({ placeId, label })) ?? [] };
}

/**
 * A timing that matches no entry of the table, as well as a missing declaration, becomes "all".
 */
export const operatingAreasFromDeclaration = (
  declaration: OperatingAreaDeclaration | null | undefined,
): OperatingAreasDraft => ({
  pickup: toArea(declaration?.pickup),
  delivery: toArea(declaration?.delivery),
  note: declaration?.note ?? "",
  offerTiming: OFFER_TIMINGS.find((timing) => OFFER_TIMING_FILTERS[timing] === declaration?.offerTiming) ?? "all",
});

/** When one has chosen a region and another has added a place, the region counts. */
export const settledAreas = ({ pickup, delivery, ...draft }: OperatingAreasDraft): OperatingAreasDraft => {
  // For example, scope "germany" with two places becomes "germany" with none, while scope "" keeps
  // both.
  const settled = ({ scope, places }: OperatingArea) => ({ scope, places: scope ? [] : places });
  return { ...draft, pickup: settled(pickup), delivery: settled(delivery) };
};

export function addOperatingPlace(area: OperatingArea, place: OperatingPlace): OperatingArea {
  const [placeId, label] = [place.placeId.trim(), place.label.trim()];
  const isKnown = area.places.some((known) => known.placeId === placeId);
  // Returns the same object when nothing is added, so callers can tell a refusal by reference. The
  // id is compared after trimming: " bonn " counts as known if "bonn" is there.
  if (!placeId || !label || isKnown || area.places.length >= MAX_OPERATING_PLACES) return area;
  return { scope: "", places: [...area.places, { placeId, label }] };
}

export const removeOperatingPlace = (area: OperatingArea, placeId: string): OperatingArea => ({
  scope: "",
  places: area.places.filter((place) => place.placeId !== placeId),
});

/** The text for a save that was refused. */
export function operatingAreasErrorKey(error: unknown) {
  // Errors that did not come through Connect have no code and end in the general "saveError".
  const code = error instanceof ConnectError ? error.code : undefined;
  if (code === Code.InvalidArgument) return "placeNotFound";
  if (code === Code.Unavailable) return "placeLookupUnavailable";
  return code === Code.FailedPrecondition ? "appOutdated" : "saveError";
}

/** What the areas are used for, as the platform has it. */
export function operatingAreasHelpKey(flags: { areasFilterOffers?: boolean; areasLocateFleet?: boolean }) {
  if (flags.areasFilterOffers) return "areasHelpFilter";
  return flags.areasLocateFleet ? "areasHelpLocate" : "areasHelp";
}
