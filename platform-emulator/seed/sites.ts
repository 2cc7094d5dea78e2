/*
 * Holds the places between which the sample orders travel, and derives stable ids for them. Short
 * rows are turned into Site objects by one helper, grouped by distance or by whom they belong to.
 * Ids are hashes of names, so seeders can work out the same id separately without sharing a table.
 * Addresses and coordinates don't enter the hash and may change freely, while a new name means a
 * new id.
 */
import { createHash } from "node:crypto";
import type { GoodsKind } from "./goods";

/** A company or house that goods come from or go to. All names are invented. */
export type Site = {
  /**
   * Part of the ids below, so within one organization two sites need different names.
   */
  name: string;
  street: string;
  /**
   * Kept as text, because German postal codes may begin with a zero, which a number would lose.
   */
  postalCode: string;
  city: string;
  /**
   * Decimal degrees, north of the equator; the sites here lie between about 50 and 53.
   */
  latitude: number;
  /**
   * Decimal degrees east of Greenwich. Swapping it with the latitude would still pass the type
   * check, as both are plain numbers.
   */
  longitude: number;
  goods: GoodsKind;
};

/**
 * One line of the tables below. The town holds postal code and city together, as on an envelope.
 * The tables are checked with "satisfies Row[]", which keeps each row a tuple; without it,
 * TypeScript would widen the rows to arrays of mixed strings and numbers, and site would not
 * accept them.
 */
type Row = [name: string, street: string, town: string, latitude: number, longitude: number, goods: GoodsKind];

const site = ([name, street, town, latitude, longitude, goods]: Row): Site => {
  // The first word is the postal code and the rest the city, joined again with spaces: "60314
  // Frankfurt am Main" gives "60314" and "Frankfurt am Main". A town without a space would end up
  // wholly in the postal code, with an empty city. The default is there for the type checker, as
  // split on a space yields at least one part.
  const [postalCode = "", ...city] = town.split(" ");
  return { name, street, postalCode, city: city.join(" "), latitude, longitude, goods };
};

/**
 * Puts back together what site took apart, with the street in front: "Emdener Straße 9, 50735
 * Köln".
 */
export const addressOf = ({ street, postalCode, city }: Site) => `${street}, ${postalCode} ${city}`;

/** An id that always belongs to the same name. */
export function idOfName(...names: string[]): string {
  // The digest has 64 hex digits, of which the first 32 positions are used to form a UUID. Digits
  // 12 and 16 are skipped and replaced by a fixed 4 and a, the marks of version and variant, so
  // the result has the shape of a random UUID. Names are joined with a slash, so their order
  // counts, and a slash within a name could make two different lists give the same id.
  const hex = createHash("sha256").update(names.join("/")).digest("hex");
  return `${hex.slice(0, 8)}-${hex.slice(8, 12)}-4${hex.slice(13, 16)}-a${hex.slice(17, 20)}-${hex.slice(20, 32)}`;
}

/** The id of a site's company among a fleet's customers. */
export const crmAccountId = (organizationId: string, { name }: Site) => idOfName(organizationId, name);

/**
 * The extra "place" keeps this id apart from crmAccountId, which hashes the same organization and
 * name. Without it, a site's place and its company would share one id.
 */
export const ownPlaceId = (organizationId: string, { name }: Site) => idOfName(organizationId, name, "place");

/**
 * Stands alone rather than in a list, as the fleet's own yard and not one of its customers. It
 * goes through the same helper, so its town is split like the others.
 */
export const DEPOT = site(["Rheinland Transporte", "Robert-Perthel-Straße 24", "50739 Köln", 50.984, 6.921, "paper"]);

/** The customers of the fleet, near enough for a day's tour. */
export const CUSTOMER_SITES = (
  [
    ["Voltara Elektrogroßhandel", "Industriestraße 14", "50735 Köln", 50.981, 6.962, "electrical"],
    ["Holzwerk Grauenstein", "Dhünnstraße 8", "51373 Leverkusen", 51.033, 6.988, "wood"],
    ["Ellerkamp Medizintechnik", "Venloer Straße 601", "50827 Köln", 50.955, 6.905, "medical"],
    ["Klinik am Rosenhang", "Ferrenbergstraße 24", "51465 Bergisch Gladbach", 50.99, 7.129, "medical"],
    ["Sattlerei Brandau", "Frankfurter Straße 640", "51145 Köln", 50.89, 7.062, "textiles"],
    ["Möbelhof Tannwald", "Spicher Straße 92", "53844 Troisdorf", 50.822, 7.119, "furniture"],
    ["Fliesenhaus Ostermoor", "Europaallee 51", "50226 Frechen", 50.921, 6.816, "tiles"],
    ["Baustelle Rheinauhof", "Siegburger Straße 215", "50679 Köln", 50.931, 6.978, "tiles"],
    ["Bäckerei Tönsfeld", "Berliner Straße 77", "51063 Köln", 50.968, 7.008, "food"],
    ["Markthalle Nord", "Kölner Straße 112", "41539 Dormagen", 51.094, 6.833, "food"],
    ["Papierkontor Lindach", "Luxemburger Straße 318", "50354 Hürth", 50.876, 6.874, "paper"],
    ["Druckhaus Wellbrock", "Dillenburger Straße 71", "51105 Köln", 50.933, 7.017, "paper"],
    ["Gartenbau Hollerstedt", "Bensberger Straße 9", "51491 Overath", 50.934, 7.285, "garden"],
    ["Landmarkt Kürtenberg", "Kölner Straße 30", "51789 Lindlar", 51.02, 7.378, "garden"],
    ["Verpackungslager Esch", "Am Gleisdreieck 5", "50769 Köln", 51.03, 6.88, "paper"],
    ["Metallbau Sieglar", "Larstraße 161", "53844 Troisdorf", 50.805, 7.13, "metal"],
    ["Weinhandel Ahrquell", "Bornheimer Straße 180", "53119 Bonn", 50.738, 7.083, "food"],
    ["Restaurant Lotsenhaus", "Agrippinaufer 2", "50678 Köln", 50.919, 6.967, "food"],
    ["Kaffeerösterei Mohnhof", "Vogelsanger Straße 200", "50825 Köln", 50.949, 6.908, "food"],
    ["Büropark Westring", "Hansaallee 249", "40549 Düsseldorf", 51.237, 6.735, "furniture"],
    ["Optik Sternfeld", "Neusser Straße 310", "50733 Köln", 50.966, 6.953, "medical"],
    ["Logistikhof Neuenhöfer", "Further Straße 88", "41462 Neuss", 51.211, 6.69, "electrical"],
    ["Autoteile Rautenberg", "Oststraße 17", "41460 Neuss", 51.199, 6.7, "metal"],
    ["Farbenhaus Lindgrün", "Friedrich-Ebert-Straße 61", "42117 Wuppertal", 51.252, 7.132, "tiles"],
    ["Werkzeugbau Hasselt", "Höhscheider Straße 40", "42699 Solingen", 51.156, 7.066, "metal"],
    ["Sanitärhaus Brühlbach", "Kölnstraße 250", "50321 Brühl", 50.836, 6.909, "tiles"],
    ["Keramikwerk Eifelton", "Kommerner Straße 51", "53879 Euskirchen", 50.655, 6.78, "tiles"],
    ["Textilhof Morgenrot", "Krefelder Straße 147", "41063 Mönchengladbach", 51.205, 6.455, "textiles"],
    ["Fahrradwerk Rurtal", "Zollhausstraße 62", "52353 Düren", 50.815, 6.48, "metal"],
    ["Rehazentrum Wahlscheid", "Hauptstraße 70", "53797 Lohmar", 50.838, 7.216, "medical"],
  ] satisfies Row[]
).map(site);

/** Further away: full days and full loads. */
export const DISTANT_SITES = (
  [
    ["Laborbedarf Tilling", "Pauwelsstraße 19", "52074 Aachen", 50.776, 6.043, "medical"],
    ["Möbelwerk Sauerberg", "Volmarsteiner Straße 3", "58089 Hagen", 51.361, 7.433, "furniture"],
    ["Großmarkt Ruhrkontor", "Heiliger Weg 60", "44135 Dortmund", 51.507, 7.475, "food"],
    ["Messebau Kranich", "Norbertstraße 12", "45131 Essen", 51.428, 6.996, "wood"],
    ["Solarhaus Westerforst", "Koblenzer Straße 45", "56410 Montabaur", 50.436, 7.829, "electrical"],
    ["Weingut Moselhang", "Bahnhofstraße 22", "56068 Koblenz", 50.354, 7.59, "food"],
    ["Buchlager Taunusblick", "Hanauer Landstraße 300", "60314 Frankfurt am Main", 50.117, 8.725, "paper"],
    ["Brauhaus Siegenquell", "Hagener Straße 120", "57072 Siegen", 50.884, 8.02, "food"],
    ["Kunststoffwerk Aggerblick", "Kölner Straße 190", "51645 Gummersbach", 51.029, 7.56, "metal"],
    ["Maschinenbau Leinetal", "Vahrenwalder Straße 260", "30179 Hannover", 52.408, 9.735, "metal"],
    ["Glaswerk Teutoburg", "Herforder Straße 237", "33609 Bielefeld", 52.04, 8.56, "tiles"],
  ] satisfies Row[]
).map(site);

/** The partner fleet's home. */
export const LAHN_SITES = (
  [
    ["Sägewerk Lahnaue", "Gießener Straße 33", "35578 Wetzlar", 50.556, 8.504, "wood"],
    ["Elektro Marbach", "Neue Kasseler Straße 18", "35039 Marburg", 50.814, 8.773, "electrical"],
    ["Getränke Domblick", "Frankfurter Straße 55", "65549 Limburg an der Lahn", 50.385, 8.07, "food"],
    ["Orthopädie Wiesecker", "Marburger Straße 91", "35396 Gießen", 50.597, 8.68, "medical"],
    ["Druckerei Burgwald", "Kasseler Straße 14", "35091 Cölbe", 50.851, 8.779, "paper"],
  ] satisfies Row[]
).map(site);

/** The kitchen maker's two sites. */
export const BERGMANN_SITES = (
  [
    ["Bergmann Küchen, Zentrallager", "Emdener Straße 9", "50735 Köln", 50.997, 6.957, "kitchen"],
    ["Bergmann Küchen, Studio Bonn", "Friesdorfer Straße 131", "53173 Bonn", 50.691, 7.141, "kitchen"],
  ] satisfies Row[]
).map(site);

/** People at home. */
export const HOME_SITES = (
  [
    ["Familie Terhorst", "Nußbaumerstraße 48", "50823 Köln", 50.951, 6.925, "household"],
    ["Greta Sommerfeld", "Dürener Straße 174", "50931 Köln", 50.93, 6.915, "household"],
    ["Ole Brinkhoff", "Kaiserstraße 71", "53113 Bonn", 50.729, 7.1, "household"],
    ["Familie Achterberg", "Hauptstraße 205", "51143 Köln", 50.887, 7.051, "household"],
    ["Mira Falkenau", "Bilker Allee 98", "40217 Düsseldorf", 51.212, 6.772, "household"],
    ["Henrik Lauterbach", "Am Stadion 12", "51465 Bergisch Gladbach", 50.993, 7.137, "household"],
    ["Familie Ostrowski", "Kölner Straße 81", "51429 Bergisch Gladbach", 50.963, 7.157, "household"],
    ["Clara Wittenborn", "Severinstraße 130", "50678 Köln", 50.926, 6.959, "household"],
    ["Jana Hoffmann", "Eigelstein 92", "50668 Köln", 50.949, 6.957, "household"],
    ["Sabine Kessler", "Aachener Straße 410", "50933 Köln", 50.936, 6.908, "household"],
  ] satisfies Row[]
).map(site);
