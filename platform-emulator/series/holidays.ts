/*
 * Holidays are worked out by rule rather than looked up by year. Each entry turns the year and its
 * Easter Sunday into a day key, and holidayOn returns the first entry whose key and state both
 * match.
 */
import { addDays } from "./days";

/** Sunday of Easter, by Gauss's rule in the form of Meeus. */
function easterOf(year: number): string {
  // For 2026, a is 12, h and i are 12, j is 4 and l is 8, which gives 2026-04-05.
  const a = year % 19;
  const century = Math.floor(year / 100);
  const rest = year % 100;
  const b = century - Math.floor(century / 4) - Math.floor((8 * century + 13) / 25) + 19 * a + 15;
  const h = b % 30;
  // Changes h only when it is 28 or 29: 29 becomes 28, and 28 becomes 27 if a is above 10.
  const i = h - Math.floor(h / 28) * (1 - Math.floor(29 / (h + 1)) * Math.floor((21 - a) / 11));
  const j = (year + Math.floor(year / 4) + i + 2 - century + Math.floor(century / 4)) % 7;
  const l = i - j;
  // From l = 4 on the date falls in April; l = 3 is still 31 March.
  const month = 3 + Math.floor((l + 40) / 44);
  const day = l + 28 - 31 * Math.floor(month / 4);
  return `${century}${String(rest).padStart(2, "0")}-${String(month).padStart(2, "0")}-${String(day).padStart(2, "0")}`;
}

/**
 * Without states, the holiday applies everywhere.
 */
type Holiday = { name: string; on: (year: number, easter: string) => string; states?: string };

const fixed = (monthAndDay: string) => (year: number) => `${year}-${monthAndDay}`;
const afterEaster = (days: number) => (_year: number, easter: string) => addDays(easter, days);

const HOLIDAYS: Holiday[] = [
  { name: "Neujahr", on: fixed("01-01") },
  { name: "Heilige Drei Könige", on: fixed("01-06"), states: "BW BY ST" },
  { name: "Internationaler Frauentag", on: fixed("03-08"), states: "BE MV" },
  { name: "Karfreitag", on: afterEaster(-2) },
  { name: "Ostermontag", on: afterEaster(1) },
  { name: "Tag der Arbeit", on: fixed("05-01") },
  { name: "Christi Himmelfahrt", on: afterEaster(39) },
  { name: "Pfingstmontag", on: afterEaster(50) },
  { name: "Fronleichnam", on: afterEaster(60), states: "BW BY HE NW RP SL" },
  { name: "Mariä Himmelfahrt", on: fixed("08-15"), states: "SL" },
  { name: "Weltkindertag", on: fixed("09-20"), states: "TH" },
  { name: "Tag der Deutschen Einheit", on: fixed("10-03") },
  { name: "Reformationstag", on: fixed("10-31"), states: "BB HB HH MV NI SN ST SH TH" },
  { name: "Allerheiligen", on: fixed("11-01"), states: "BW BY NW RP SL" },
  { name: "1. Weihnachtstag", on: fixed("12-25") },
  { name: "2. Weihnachtstag", on: fixed("12-26") },
];

/** The public holiday of a region on a day, or nothing. "DE" means those of the whole country. */
export function holidayOn(key: string, region: string): string | undefined {
  if (!region) return undefined;
  const year = Number(key.slice(0, 4));
  const easter = easterOf(year);
  // "DE-NW" becomes "NW". A plain "DE" stays as it is and matches no state list, which leaves the
  // nationwide holidays.
  const state = region.replace("DE-", "");
  return HOLIDAYS.find(({ on, states }) => on(year, easter) === key && (!states || states.split(" ").includes(state)))
    ?.name;
}
