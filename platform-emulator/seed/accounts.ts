/*
 * Supplies the organizations and people the emulated platform starts with, and on request a much
 * larger staff for one fleet. People point to organizations by id, and their e-mail addresses are
 * derived from their names by seedEmail, not stored, so two people with the same name would share
 * an address. The driver names serve twice: as the first drivers in SEED_PEOPLE and as the stock
 * that manyDrivers recombines. Nothing is random, so ids, names and numbers come out the same on
 * each run.
 */
import type { OrganizationRole, OrganizationType } from "#auth-config";

/** The password of every account on the emulated platform. */
export const SEED_PASSWORD = "Trovela-2026!";

type SeedOrganization = { id: string; type: OrganizationType; name: string; slug: string };
type SeedPerson = {
  id: string;
  firstName: string;
  lastName: string;
  /**
   * Each batch of people has its own range, so no number repeats: named people end in 01001 to
   * 01013, the first drivers in 02001 to 02018, further drivers in 20019 to 20300 and office staff
   * in 30000 to 30096.
   */
  phoneNumber: string;
  locale?: "de" | "en";
  /** Organization and roles; the first is the one a session begins in. Somebody new has none. */
  memberships: [organizationId: string, roles: OrganizationRole | `${OrganizationRole},${OrganizationRole}`][];
};

/**
 * Memberships and the other seed modules repeat these ids as plain strings, which the compiler
 * does not check. A changed id has to be changed there too.
 */
export const SEED_ORGANIZATIONS: SeedOrganization[] = [
  { id: "org-hoffmann", type: "personal", name: "Jana Hoffmann", slug: "jana-hoffmann" },
  { id: "org-bergmann", type: "business", name: "Bergmann Küchen GmbH", slug: "bergmann-kuechen" },
  { id: "org-rheinland", type: "fleet", name: "Rheinland Transporte GmbH", slug: "rheinland-transporte" },
  { id: "org-lahn", type: "fleet", name: "Lahn Kurier GmbH", slug: "lahn-kurier" },
  { id: "org-yildiz", type: "driver", name: "Emre Yildiz Transporte", slug: "emre-yildiz" },
  { id: "org-kessler", type: "personal", name: "Sabine Kessler", slug: "sabine-kessler" },
  { id: "org-hansen", type: "fleet", name: "Hansen Logistik GmbH", slug: "hansen-logistik" },
];

/**
 * Split at the commas, then trimmed, because the line breaks of the literal stay attached to the
 * names after them. The cast to a pair holds only while a name has exactly one space.
 */
const fleetDrivers =
  `Anton Weber,Marek Nowak,Ayla Demir,Jonas Krüger,Goran Petrović,Lukas Brandt,Nadia Haddad,Piotr Zieliński,
Stefan Lorenz,Mehmet Aydin,Katrin Busch,Ioan Popescu,Dennis Schulte,Viktor Marin,Tanja Seidel,Ali Rahimi,Felix Neumann,
Olena Bondar`
    .split(",")
    .map((name) => name.trim().split(" ") as [string, string]);

export const SEED_PEOPLE: SeedPerson[] = [
  {
    id: "user-jana",
    firstName: "Jana",
    lastName: "Hoffmann",
    phoneNumber: "+4922155501001",
    memberships: [["org-hoffmann", "owner"]],
  },
  {
    id: "user-karsten",
    firstName: "Karsten",
    lastName: "Bergmann",
    phoneNumber: "+4922155501002",
    memberships: [["org-bergmann", "owner"]],
  },
  {
    id: "user-miriam",
    firstName: "Miriam",
    lastName: "Vogt",
    phoneNumber: "+4922155501003",
    memberships: [["org-bergmann", "operator"]],
  },
  {
    id: "user-sabine",
    firstName: "Sabine",
    lastName: "Kessler",
    phoneNumber: "+4922155501004",
    memberships: [
      ["org-rheinland", "owner"],
      ["org-kessler", "owner"],
    ],
  },
  {
    id: "user-tobias",
    firstName: "Tobias",
    lastName: "Arndt",
    phoneNumber: "+4922155501005",
    memberships: [["org-rheinland", "fleet_dispatcher"]],
  },
  {
    id: "user-renate",
    firstName: "Renate",
    lastName: "Fuchs",
    phoneNumber: "+4922155501006",
    memberships: [["org-rheinland", "fleet_manager"]],
  },
  {
    id: "user-holger",
    firstName: "Holger",
    lastName: "Lahn",
    phoneNumber: "+4964155501007",
    memberships: [["org-lahn", "owner"]],
  },
  {
    id: "user-jannis",
    firstName: "Jannis",
    lastName: "Kolb",
    phoneNumber: "+4964155501012",
    memberships: [["org-lahn", "driver"]],
  },
  {
    id: "user-selma",
    firstName: "Selma",
    lastName: "Roth",
    phoneNumber: "+4964155501013",
    memberships: [["org-lahn", "driver"]],
  },
  {
    id: "user-emre",
    firstName: "Emre",
    lastName: "Yildiz",
    phoneNumber: "+4922155501008",
    memberships: [["org-yildiz", "owner"]],
  },
  {
    id: "user-ole",
    firstName: "Ole",
    lastName: "Hansen",
    phoneNumber: "+4943155501010",
    memberships: [["org-hansen", "owner"]],
  },
  {
    id: "user-frieda",
    firstName: "Frieda",
    lastName: "Jensen",
    phoneNumber: "+4943155501011",
    memberships: [["org-hansen", "fleet_manager"]],
  },
  {
    id: "user-nora",
    firstName: "Nora",
    lastName: "Lindner",
    phoneNumber: "+4922155501009",
    memberships: [],
  },
  ...fleetDrivers.map(([firstName, lastName], index): SeedPerson => {
    // Padded to two digits, so index 0 gives user-driver-01 and a phone number ending in 02001.
    const number = String(index + 1).padStart(2, "0");
    return {
      id: `user-driver-${number}`,
      firstName,
      lastName,
      phoneNumber: `+49221555020${number}`,
      memberships: [["org-rheinland", "driver"]],
    };
  }),
];

/** 282 further drivers for the fleet, so that it has 300. */
export function manyDrivers(): SeedPerson[] {
  const firstNames = fleetDrivers.map(([firstName]) => firstName);
  const lastNames = fleetDrivers.map(([, lastName]) => lastName);
  return Array.from({ length: 300 - fleetDrivers.length }, (_, index) => {
    // Counting goes on where the listed drivers stop: with 18 of them, index 0 becomes 19 and the
    // last index, 281, becomes 300. Ids therefore never meet those in SEED_PEOPLE.
    const number = fleetDrivers.length + index + 1;
    // First names simply repeat every 18 entries, while the last name is shifted by one more place
    // each round. Index 0 gives Anton Nowak, index 18 gives Anton Demir. The shift runs from 1 to
    // 16, so nobody gets back the pair from the original list.
    const firstName = firstNames[index % firstNames.length] ?? "";
    // Each round pairs the names anew; the number keeps the addresses apart.
    const lastName = lastNames[(index + 1 + Math.floor(index / firstNames.length)) % lastNames.length] ?? "";
    return {
      id: `user-driver-${number}`,
      firstName,
      lastName: `${lastName} ${number}`,
      phoneNumber: `+492215552${String(number).padStart(4, "0")}`,
      memberships: [["org-rheinland", "driver"]],
    };
  });
}

/**
 * Ten by ten names give 100 different pairs, enough for the 97 colleagues. A longer crowd would
 * run out of last names and fall back to an empty one.
 */
const officeNames = {
  first: "Agnes Boris Celina Detlef Esra Fabian Gudrun Henning Imke Jochen".split(" "),
  last: "Aschoff Blümel Czerny Dornseif Eickhoff Freitag Gossen Hartung Ibing Jörissen".split(" "),
};

/** 97 further people in the fleet's office, so that 400 work there. */
export function manyColleagues(): SeedPerson[] {
  // The last digit of the index picks the first name and the tens pick the last name: index 96 is
  // Gudrun Jörissen. Every eighth person, from index 0 on, is a manager, which makes 13 managers
  // and 84 dispatchers.
  return Array.from({ length: 97 }, (_, index) => ({
    id: `user-office-${index + 1}`,
    firstName: officeNames.first[index % 10] ?? "",
    lastName: officeNames.last[Math.floor(index / 10)] ?? "",
    phoneNumber: `+492215553${String(index).padStart(4, "0")}`,
    memberships: [["org-rheinland", index % 8 === 0 ? "fleet_manager" : "fleet_dispatcher"]],
  }));
}

/**
 * Lower case is enough, since inPlainLetters lowers the name before it looks here. A character
 * without an entry passes through unchanged.
 */
const plainLetters: Record<string, string> = { ä: "ae", ö: "oe", ü: "ue", ß: "ss", ć: "c", ń: "n", ł: "l" };

/** A name as addresses of e-mails and pages write it. */
export const inPlainLetters = (name: string): string =>
  name.toLowerCase().replace(/[^a-z\d]/g, (letter) => plainLetters[letter] ?? letter);

/** first.last@trovela.example, in plain letters. */
export function seedEmail({ firstName, lastName }: Pick<SeedPerson, "firstName" | "lastName">): string {
  // The second replacement drops what the table left over, such as the space before a driver's
  // number: Anton, "Nowak 19" becomes anton.nowak19. The dot between the names survives because
  // this pattern allows it. The admission seed spells out the owners' addresses by hand, so a new
  // format has to be repeated there.
  const name = inPlainLetters(`${firstName}.${lastName}`).replace(/[^a-z.\d]/g, "");
  return `${name}@trovela.example`;
}
