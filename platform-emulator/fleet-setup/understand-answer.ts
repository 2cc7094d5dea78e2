/*
 * Picks form fields out of a free answer with regular expressions, using one reader for each setup
 * step. A reader returns null or an empty list for what the text doesn't mention, and
 * understandAnswer gives undefined when nothing at all was found.
 */
import type { FleetSetupStepRequest } from "#sdk/forms";
import { TOWNS } from "../maps/towns";

const first = (text: string, pattern: RegExp) => pattern.exec(text)?.[1]?.trim() ?? null;
/**
 * Gives true or null and never false: a missing word means that nothing was said, not that the
 * answer is no.
 */
const says = (text: string, pattern: RegExp) => (pattern.test(text) ? true : null);

/** Reads an answer in plain words by the words that matter. Nothing when none of them is there. */
export function understandAnswer({ step, text, vehicleTypes = [] }: FleetSetupStepRequest) {
  const fields = READERS[step](text, vehicleTypes);
  const isEmpty = Object.values(fields).every(
    (value) => value === null || (Array.isArray(value) && value.length === 0),
  );
  return isEmpty ? undefined : fields;
}

type Types = readonly { id: string; name: string }[];

const READERS: Record<FleetSetupStepRequest["step"], (text: string, types: Types) => Record<string, unknown>> = {
  // "Weber Transporte, Hauptstraße 5, 50667 Köln" gives the name "Weber Transporte", the street
  // "Hauptstraße 5", the postal code "50667" and the city "Köln".
  company: (text) => ({
    name: first(
      text,
      /((?:\p{Lu}[\p{L}&.-]* )+(?:GmbH(?: & Co\. KG)?|UG|KG|AG|OHG|e\. ?K\.|Ltd|Transporte|Logistik|Spedition))/u,
    ),
    street: first(text, /(\p{Lu}[\p{L}.-]*(?:straße|strasse|str\.|weg|allee|platz|gasse|ring|damm) \d+[a-z]?)/u),
    postalCode: first(text, /\b(\d{5})\b/),
    city: first(text, /\b\d{5} (\p{Lu}\p{L}+)/u),
    country: null,
    vat: first(text, /\b([A-Z]{2}\d{9})\b/),
  }),
  // Words about proof are looked for first and win over those about dispatching when a text has
  // both.
  usage: (text) => ({
    platform: says(text, /plattform|platform|marktplatz|marketplace|trovela/i),
    own: /nachweis|unterschrift|proof|signature/i.test(text)
      ? "proof_only"
      : /dispo|tour|eigene|own|dispatch/i.test(text)
        ? "disposition"
        : null,
  }),
  // A type is found by the first word of its name, so "Sprinter (long)" is matched by "sprinter"
  // anywhere in the text.
  fleet_facts: (text, types) => ({
    vehicleTypeIds: types
      .filter(({ name }) => text.toLowerCase().includes(name.toLowerCase().split(/[\s(]/)[0] ?? name))
      .map(({ id }) => id),
    drivesSelf: says(text, /fahre (auch )?selbst|selbst fahre|i (also )?drive/i),
  }),
  platform_questions(text) {
    const places = TOWNS.filter(({ name, englishName }) => text.includes(name) || text.includes(englishName));
    const names = places.map(({ name }) => name);
    const region = /europa|europe/i.test(text) ? "europe" : /deutschland|germany/i.test(text) ? "germany" : null;
    // Named places win over a region for the pickup, but the region wins for the delivery. A known
    // town together with "Germany" gives pickups at that town and deliveries in the whole country,
    // without a list of places.
    const scope = names.length > 0 ? "places" : region;
    return {
      pickupScope: scope,
      deliveryScope: region ?? scope,
      pickupPlaces: names,
      deliveryPlaces: region ? [] : names,
      whoAccepts: /fahrer|driver/i.test(text) ? "drivers" : /dispo|dispatch/i.test(text) ? "dispatchers" : null,
    };
  },
};
