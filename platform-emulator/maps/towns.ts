/*
 * Puts together the towns and sites that the map knows, once, when the module loads. A table gives
 * the larger cities; each other city named by a site becomes a small town worked out from its
 * sites. Both end up in TOWNS, where streets and places look towns up by name or id. The helpers
 * plain and slug must stand above the lists, because these call them while loading.
 */
import { groupBy } from "../group-by";
import { BERGMANN_SITES, CUSTOMER_SITES, DEPOT, DISTANT_SITES, HOME_SITES, LAHN_SITES } from "../seed/sites";

export type Town = {
  /**
   * The slug of the name. It has no dots, which findPlace relies on when it cuts a place id at its
   * dots.
   */
  id: string;
  name: string;
  /** Where English has a name of its own. */
  englishName: string;
  /** The centre's first. */
  postalCodes: string[];
  state: string;
  /**
   * The centre, around which inventStreet spreads the streets.
   */
  latitude: number;
  longitude: number;
  /** How far its streets reach. */
  radiusKm: number;
};

/**
 * Postal codes are one text with spaces between them, split when the Town is made. As text they
 * keep a leading zero, as in "01067".
 */
type Row = [name: string, postalCodes: string, state: string, latitude: number, longitude: number, radiusKm: number];

/**
 * Names that are missing here are the same in both languages.
 */
const ENGLISH_NAMES: Record<string, string> = {
  Köln: "Cologne",
  München: "Munich",
  Nürnberg: "Nuremberg",
  Hannover: "Hanover",
  Braunschweig: "Brunswick",
};

/**
 * The first row matters beyond its own city: as TOWNS[0] it is where the road net starts to look
 * for connected roads, and the town given to a site whose city isn't found. "satisfies" has each
 * row read as a tuple, so that taking it apart gives every column its own type.
 */
const CITIES = [
  ["Berlin", "10117 10969 12043 13353 10243", "Berlin", 52.519, 13.404, 11],
  ["Hamburg", "20095 22765 21073 22303", "Hamburg", 53.551, 9.994, 9],
  ["München", "80331 81667 80807 81369", "Bayern", 48.137, 11.575, 8],
  ["Köln", "50667 50823 50933 51063 50968 50735", "Nordrhein-Westfalen", 50.938, 6.957, 8],
  ["Frankfurt am Main", "60311 60314 60487 60598", "Hessen", 50.111, 8.682, 6],
  ["Stuttgart", "70173 70376 70565", "Baden-Württemberg", 48.775, 9.182, 6],
  ["Düsseldorf", "40213 40549 40227 40468", "Nordrhein-Westfalen", 51.226, 6.776, 6],
  ["Leipzig", "04109 04229 04347", "Sachsen", 51.34, 12.375, 6],
  ["Dortmund", "44135 44263 44339", "Nordrhein-Westfalen", 51.514, 7.465, 6],
  ["Essen", "45127 45131 45326", "Nordrhein-Westfalen", 51.456, 7.012, 6],
  ["Bremen", "28195 28215 28279", "Bremen", 53.076, 8.807, 6],
  ["Dresden", "01067 01127 01277", "Sachsen", 51.05, 13.737, 6],
  ["Hannover", "30159 30165 30519", "Niedersachsen", 52.374, 9.738, 6],
  ["Nürnberg", "90402 90443 90491", "Bayern", 49.454, 11.077, 5],
  ["Duisburg", "47051 47119 47228", "Nordrhein-Westfalen", 51.435, 6.763, 6],
  ["Bochum", "44787 44866", "Nordrhein-Westfalen", 51.482, 7.216, 5],
  ["Wuppertal", "42103 42117 42275", "Nordrhein-Westfalen", 51.256, 7.151, 5],
  ["Bielefeld", "33602 33609", "Nordrhein-Westfalen", 52.021, 8.532, 5],
  ["Bonn", "53111 53173 53225", "Nordrhein-Westfalen", 50.736, 7.1, 5],
  ["Münster", "48143 48155", "Nordrhein-Westfalen", 51.962, 7.628, 5],
  ["Mannheim", "68159 68309", "Baden-Württemberg", 49.488, 8.467, 5],
  ["Karlsruhe", "76133 76189", "Baden-Württemberg", 49.009, 8.404, 5],
  ["Augsburg", "86150 86199", "Bayern", 48.366, 10.894, 4],
  ["Wiesbaden", "65183 65203", "Hessen", 50.082, 8.24, 4],
  ["Mönchengladbach", "41061 41236", "Nordrhein-Westfalen", 51.194, 6.435, 4],
  ["Gelsenkirchen", "45879 45891", "Nordrhein-Westfalen", 51.508, 7.1, 4],
  ["Aachen", "52062 52074", "Nordrhein-Westfalen", 50.776, 6.084, 4],
  ["Braunschweig", "38100 38122", "Niedersachsen", 52.264, 10.526, 4],
  ["Kiel", "24103 24143", "Schleswig-Holstein", 54.322, 10.135, 4],
  ["Magdeburg", "39104 39126", "Sachsen-Anhalt", 52.13, 11.628, 4],
  ["Freiburg im Breisgau", "79098 79111", "Baden-Württemberg", 47.995, 7.85, 4],
  ["Erfurt", "99084 99099", "Thüringen", 50.978, 11.029, 4],
  ["Mainz", "55116 55129", "Rheinland-Pfalz", 49.999, 8.273, 4],
  ["Rostock", "18055 18107", "Mecklenburg-Vorpommern", 54.089, 12.14, 4],
  ["Kassel", "34117 34123", "Hessen", 51.315, 9.498, 4],
  ["Saarbrücken", "66111 66117", "Saarland", 49.234, 6.994, 4],
  ["Osnabrück", "49074 49084", "Niedersachsen", 52.276, 8.047, 4],
  ["Leverkusen", "51373 51377", "Nordrhein-Westfalen", 51.033, 6.988, 3],
  ["Regensburg", "93047 93053", "Bayern", 49.014, 12.102, 3],
  ["Würzburg", "97070 97084", "Bayern", 49.793, 9.933, 3],
  ["Koblenz", "56068 56070", "Rheinland-Pfalz", 50.357, 7.595, 3],
  ["Ulm", "89073 89079", "Baden-Württemberg", 48.401, 9.988, 3],
] satisfies Row[];

/** Text as people type it: without case, accents and the two spellings of "ß". */
export const plain = (text: string): string =>
  text
    .toLowerCase()
    .normalize("NFD")
    .replace(/[\u0300-\u036f]/g, "")
    .replace(/ß/g, "ss");

/**
 * "Frankfurt am Main" becomes "frankfurt-am-main" and "Köln" becomes "koln", as plain splits the
 * umlaut and drops its dots. Town, street and company ids are made of this, so a change here
 * alters the ids that findPlace has to recognise. Names that differ in accents or punctuation
 * alone get the same slug.
 */
export const slug = (text: string): string => plain(text).replace(/[^a-z\d]+/g, "-");

const cities = CITIES.map(
  ([name, postalCodes, state, latitude, longitude, radiusKm]): Town => ({
    id: slug(name),
    name,
    englishName: ENGLISH_NAMES[name] ?? name,
    postalCodes: postalCodes.split(" "),
    state,
    latitude,
    longitude,
    radiusKm,
  }),
);

/**
 * The order counts. When two sites lie on the same street, the later one sets its anchor and
 * postal code in STREETS, and the first site of a small town decides its state.
 */
export const SITES = [DEPOT, ...CUSTOMER_SITES, ...DISTANT_SITES, ...LAHN_SITES, ...BERGMANN_SITES, ...HOME_SITES];

/** The towns around, of which the companies of the seed are enough to know. */
const smallTowns = [...groupBy(SITES, ({ city }) => city)].flatMap(([name, sites]): Town[] => {
  // Compared by the exact name, so a site must spell its city as the table does, or a second town
  // comes into being next to the first.
  if (cities.some((city) => city.name === name)) return [];
  // The centre is the plain average of the sites: latitudes of 50.2 and 50.4 give 50.3. A single
  // site is its own centre.
  const mean = (pick: (site: (typeof sites)[number]) => number) =>
    sites.reduce((sum, site) => sum + pick(site), 0) / sites.length;
  // The state follows from the first site's postal code: one that begins with 34, 35 or 6 gives
  // "Hessen", anything else "Nordrhein-Westfalen". Postal codes keep the order of the sites,
  // without repeats. With a radius of 2, nearestHouse considers the town's streets up to 2 * 2 + 5
  // = 9 km from its centre.
  return [
    {
      id: slug(name),
      name,
      englishName: name,
      postalCodes: [...new Set(sites.map(({ postalCode }) => postalCode))],
      state: /^3[45]|^6/.test(sites[0]?.postalCode ?? "") ? "Hessen" : "Nordrhein-Westfalen",
      latitude: mean(({ latitude }) => latitude),
      longitude: mean(({ longitude }) => longitude),
      radiusKm: 2,
    },
  ];
});

/**
 * Cities must stay in front, since TOWNS[0] is used as the starting point and fallback. Names
 * don't repeat, because small towns leave out those of the table.
 */
export const TOWNS: readonly Town[] = [...cities, ...smallTowns];
