/*
 * Prepares what an address field offers: requests to the maps service with readers for their
 * answers, and suggestions from saved places and earlier orders. Saved places are turned into
 * suggestions first, because the recent ones leave out addresses that are already saved; both
 * lists then go through one filter that shares a small limit between them. The functions keep no
 * state and leave the lists they are given unchanged. Answers from the service are treated as
 * unknown data, so a malformed part is dropped or read as missing.
 */
import { timestampMs } from "@bufbuild/protobuf/wkt";
import type { MapAutocompleteRequest } from "#sdk/forms";
import type { Location } from "#sdk/gen/common/v1/types_pb";
import { type CrmPlace, CrmPlaceKind } from "#sdk/gen/crm/v1/crm_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { isPlainObject, trimmedText } from "../format/organization-metadata";
import {
  type Coordinates,
  hasValidCoordinates,
  type MissingAddressPart,
  missingAddressPartOfTypes,
  type PlacePrecision,
  placePrecisionOfTypes,
} from "./location";

/** The countries in which transport can be booked. */
export const PLATFORM_SEARCH_COUNTRIES = Object.freeze(["de", "at"]);
export const RECENT_PLACES_LIMIT = 8;
/**
 * Counts saved and recent matches together, not each list by itself.
 */
export const FILTERED_SUGGESTIONS_LIMIT = 3;
/**
 * Counted after trimming, and also used by the prediction hook to decide whether to ask.
 */
export const MIN_PLACE_QUERY_LENGTH = 3;

export type PlacePrediction = {
  placeId: string;
  title: string;
  subtitle?: string;
  isBusiness: boolean;
  precision: PlacePrecision;
  missingPart?: MissingAddressPart;
};

export type PlaceDetails = { placeId: string; name?: string; address?: string; coordinates: Coordinates };

type Suggestion = {
  id: string;
  title: string;
  subtitle?: string;
  /**
   * The full text, which filtering and the search for duplicates rely on, whatever the title
   * shows.
   */
  address: string;
  coordinates: Coordinates;
  /**
   * Absent when name, phone and details are all empty; otherwise the unknown ones are empty
   * strings.
   */
  contact?: { name: string; phone: string; details: string };
};
export type SavedPlaceSuggestion = Suggestion & {
  source: "saved";
  savedKind: "home" | "work" | "custom";
  crm: { crmPlaceId: string; crmPlaceLabel: string; crmContactId?: string; crmAddressId?: string };
};
export type RecentPlaceSuggestion = Suggestion & { source: "recent" };
export type PlaceSuggestion = SavedPlaceSuggestion | RecentPlaceSuggestion;

type PlaceQuery = {
  query: string;
  scope?: "platform" | "worldwide";
  /** Places around here come first. */
  near?: Coordinates;
} & Pick<MapAutocompleteRequest, "language" | "sessionToken" | "region" | "types">;

/** The request for places that fit a query; nothing while it is too short to tell. */
export function buildPlaceAutocompleteRequest({
  query,
  scope = "platform",
  near,
  language,
  region,
  types,
  sessionToken,
}: PlaceQuery): MapAutocompleteRequest | undefined {
  const input = query.trim();
  if (input.length < MIN_PLACE_QUERY_LENGTH) return undefined;
  // The frozen country list is copied, so the request gets an array of its own; a worldwide search
  // sends an empty one. Settings without a value are left out instead of being sent as undefined.
  return {
    input,
    country: scope === "worldwide" ? [] : [...PLATFORM_SEARCH_COUNTRIES],
    ...(language && { language }),
    ...(region && { region }),
    ...(types && { types }),
    ...(sessionToken && { sessionToken }),
    ...(hasValidCoordinates(near) && { locationBias: { lat: near.latitude, lng: near.longitude } }),
  };
}

/**
 * Lets nested fields be read without a check at each level, since anything but a plain object
 * becomes an empty one.
 */
const recordOf = (value: unknown) => (isPlainObject(value) ? value : {});

export function parsePlacePredictions(answer: unknown): PlacePrediction[] {
  const { predictions } = recordOf(answer);
  if (!Array.isArray(predictions)) return [];
  return predictions.map(recordOf).flatMap((prediction) => {
    const formatting = recordOf(prediction.structured_formatting);
    const placeId = trimmedText(prediction.place_id);
    const title = trimmedText(formatting.main_text) || trimmedText(prediction.description);
    // An entry needs an id to be looked up and a title to be shown. Returning an empty array makes
    // `flatMap` drop it.
    if (!placeId || !title) return [];
    const subtitle = trimmedText(formatting.secondary_text);
    // Wrapping and flattening accepts a list, a single string or nothing at all; whatever is not a
    // string is then removed.
    const types = [prediction.types].flat().filter((type) => typeof type === "string");
    const missingPart = missingAddressPartOfTypes(types);
    return {
      placeId,
      title,
      ...(subtitle && { subtitle }),
      isBusiness: types.includes("establishment"),
      precision: placePrecisionOfTypes(types),
      ...(missingPart && { missingPart }),
    };
  });
}

export function parsePlaceDetails(answer: unknown): PlaceDetails | undefined {
  const { status, result } = recordOf(answer);
  const place = recordOf(result);
  const { lat, lng } = recordOf(recordOf(place.geometry).location);
  // The casts merely satisfy the type checker. The coordinates may still be missing here, and the
  // check below decides whether they are used.
  const coordinates = { latitude: lat as number, longitude: lng as number };
  if (status !== "OK" || !hasValidCoordinates(coordinates)) return undefined;
  const name = trimmedText(place.name);
  const address = trimmedText(place.formatted_address);
  return { placeId: trimmedText(place.place_id), ...(name && { name }), ...(address && { address }), coordinates };
}

/** The name of a company that was searched for; addresses have none. */
export function businessPlaceName(
  prediction: Pick<PlacePrediction, "isBusiness" | "title">,
  details: Pick<PlaceDetails, "name"> | undefined,
): string | undefined {
  if (!prediction.isBusiness) return undefined;
  // The name from the details wins, and the predicted title steps in while the details are absent
  // or their name is blank.
  return details?.name?.trim() || prediction.title.trim() || undefined;
}

/**
 * A kind without an entry here is treated as "custom" by the lookup below.
 */
const SAVED_KINDS: Partial<Record<CrmPlaceKind, "home" | "work">> = {
  [CrmPlaceKind.HOME]: "home",
  [CrmPlaceKind.WORK]: "work",
};

/**
 * A lower rank comes first. Home and work are decided before the pickup flag, so a home that is
 * also the default pickup still ranks 0.
 */
function savedRank({ kind, isDefaultPickup }: CrmPlace): number {
  if (kind === CrmPlaceKind.HOME) return 0;
  if (kind === CrmPlaceKind.WORK) return 1;
  return isDefaultPickup ? 2 : 3;
}

/**
 * Whole seconds, so two uses within the same second tie and the use count decides. A place that
 * was never used gets 0 and sorts after the used ones: 1,000,000 ms gives 1000.
 */
const lastUsedSeconds = ({ lastUsedAt }: CrmPlace) => (lastUsedAt ? Math.floor(timestampMs(lastUsedAt) / 1000) : 0);

/** The organization's own saved places, those of its business partners left out; the likeliest first. */
export function toSavedPlaceSuggestions(
  places: readonly CrmPlace[],
  labels: { home: string; work: string },
): SavedPlaceSuggestion[] {
  // `filter` returns a new array, so the sort that follows does not reorder the caller's list.
  // Each later comparison counts only when the earlier ones give 0, and the label settles what is
  // left.
  return places
    .filter(({ accountId, address }) => !accountId && address?.formattedAddress && hasValidCoordinates(address))
    .sort(
      (a, b) =>
        savedRank(a) - savedRank(b) ||
        lastUsedSeconds(b) - lastUsedSeconds(a) ||
        b.useCount - a.useCount ||
        a.label.localeCompare(b.label),
    )
    .map((place) => {
      // The filter above has already required an address with text and a position; the defaults
      // are there for the types.
      const { formattedAddress = "", latitude = 0, longitude = 0 } = place.address ?? {};
      const savedKind = SAVED_KINDS[place.kind] ?? "custom";
      return {
        id: place.id,
        source: "saved",
        savedKind,
        title: savedKind === "custom" ? place.label : labels[savedKind],
        subtitle: formattedAddress,
        address: formattedAddress,
        coordinates: { latitude, longitude },
        crm: {
          crmPlaceId: place.id,
          crmPlaceLabel: place.label,
          ...(place.contactId && { crmContactId: place.contactId }),
          ...(place.addressId && { crmAddressId: place.addressId }),
        },
        ...contactOf(place.contact?.name, place.contact?.phone, place.instructions),
      };
    });
}

/**
 * Returns an object to spread, so that a suggestion without any contact data has no `contact` key.
 */
function contactOf(name = "", phone = "", details = ""): Pick<Suggestion, "contact"> {
  return name || phone || details ? { contact: { name, phone, details } } : {};
}

function splitAddressTitle(address: string): { title: string; subtitle?: string } {
  // Only the first comma splits: "Hafen 1, 50667 Köln" gives "Hafen 1" and "50667 Köln", while "A,
  // B, C" keeps "B, C" together as the subtitle.
  const comma = address.indexOf(",");
  if (comma === -1) return { title: address };
  const subtitle = address.slice(comma + 1).trim();
  return { title: address.slice(0, comma).trim(), ...(subtitle && { subtitle }) };
}

/**
 * Ignores case and outer spaces but nothing else, so "Straße 1" and "Strasse 1" count as two
 * places.
 */
const addressKey = (address: string) => address.trim().toLowerCase();

type BookedRoute = Pick<Order, "id" | "pickup" | "stops" | "dropoff" | "contact">;

/** Where earlier orders went, each place once, without those that are saved. */
export function toRecentPlaceSuggestions(
  orders: readonly BookedRoute[],
  saved: readonly Pick<SavedPlaceSuggestion, "address">[] = [],
  limit = RECENT_PLACES_LIMIT,
): RecentPlaceSuggestion[] {
  // Starts with the saved addresses and grows with each place found, so one set rules out both
  // kinds of duplicate.
  const known = new Set(saved.map(({ address }) => addressKey(address)));
  const found: RecentPlaceSuggestion[] = [];
  // Orders are taken as they come, and the first mention of an address gives the suggestion its
  // id, title and contact. Callers who want the latest places first have to pass the orders that
  // way.
  for (const order of orders) {
    const slots: [string, Location | undefined][] = [
      ["pickup", order.pickup],
      ...order.stops.map((stop, index): [string, Location] => [`stop-${index}`, stop]),
      ["dropoff", order.dropoff],
    ];
    for (const [slot, place] of slots) {
      // Checked before each slot, so a limit of 0 gives an empty list and a limit can end the
      // search within an order.
      if (found.length >= limit) return found;
      const address = place?.address.trim();
      // A place without a valid position is skipped before its address is remembered, so a later
      // order with the same address and a position can still offer it.
      if (!place || !address || known.has(addressKey(address)) || !hasValidCoordinates(place)) continue;
      known.add(addressKey(address));
      found.push({
        id: `${order.id}-${slot}`,
        source: "recent",
        ...splitAddressTitle(address),
        address,
        coordinates: { latitude: place.latitude, longitude: place.longitude },
        ...(slot === "pickup" && contactOf(order.contact?.name, order.contact?.phone)),
      });
    }
  }
  return found;
}

/** Text as people search for it: "strasse" finds "Straße", "koln" finds "Köln". */
export function normalizeSearchText(text: string): string {
  // NFD splits "ö" into "o" and a combining mark, which the next step removes. "ß" does not split
  // that way and needs its own replacement. Query and text both have to pass through here to
  // match.
  return text
    .normalize("NFD")
    .replace(/[\u0300-\u036f]/g, "")
    .replaceAll("ß", "ss")
    .toLowerCase();
}

type Suggestions = { saved: SavedPlaceSuggestion[]; recent: RecentPlaceSuggestion[] };

/** The saved and recent places that hold every word of a query, a few only; all of them without a query. */
export function filterPlaceSuggestions({ query, saved, recent }: Suggestions & { query: string }): Suggestions {
  const words = normalizeSearchText(query).split(/\s+/).filter(Boolean);
  // Without words, both lists come back as copies and uncut.
  if (words.length === 0) return { saved: [...saved], recent: [...recent] };
  const matches = ({ title, address }: Suggestion) => {
    const text = normalizeSearchText(`${title} ${address}`);
    // Words may stand in any order, in the title or the address, and inside longer words:
    // "strasse" is found in "Dorfstraße 1".
    return words.every((word) => text.includes(word));
  };
  // Saved places take their share first: two matches leave one for the recent places, and three
  // leave none.
  const savedMatches = saved.filter(matches).slice(0, FILTERED_SUGGESTIONS_LIMIT);
  return {
    saved: savedMatches,
    recent: recent.filter(matches).slice(0, FILTERED_SUGGESTIONS_LIMIT - savedMatches.length),
  };
}

type SearchSurroundings = {
  device?: Partial<Coordinates> | null;
  route: readonly Partial<Coordinates>[];
  saved: readonly Pick<PlaceSuggestion, "coordinates">[];
};

/** Around which place to search first. */
export function pickSearchBias({ device, route, saved }: SearchSurroundings): Coordinates | undefined {
  // The order of this array is the priority. Points without valid coordinates are passed over, so
  // an unknown device position leads on to the route.
  const known = [device, ...route, ...saved.map(({ coordinates }) => coordinates)].find((place) =>
    hasValidCoordinates(place),
  );
  // The second check narrows the type and covers the case that nothing was found. Just the two
  // numbers are copied, whatever else the found point carries.
  return hasValidCoordinates(known) ? { latitude: known.latitude, longitude: known.longitude } : undefined;
}
