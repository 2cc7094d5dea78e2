import type { RegisteredPerson } from "#sdk/gen/payments/v1/identity_verification_pb";
import type { VerificationPerson as WirePerson } from "#sdk/gen/payments/v1/verification_people_pb";

/** Somebody who runs, owns or represents a company. */
export type VerificationPerson = Omit<WirePerson, "$typeName" | "$unknown">;

export type LegalStructure = "sole_owner" | "partnership" | "corporation";

export const WHOLE_COMPANY = 10_000;
const QUARTER = 2_500;
const HOME_COUNTRY = "DE";

/** Whom the platform has to know in person: whoever represents, runs or owns a quarter of a company. */
export const needsPersonalDetails = ({
  representative,
  director,
  ownershipBasisPoints,
}: Pick<VerificationPerson, "representative" | "director" | "ownershipBasisPoints">): boolean =>
  representative || director || ownershipBasisPoints >= QUARTER;

/** The same people confirm their identity. */
export const takesIdentityCheck = needsPersonalDetails;

export function newVerificationPerson(id: string, fields: Partial<VerificationPerson> = {}): VerificationPerson {
  return {
    id,
    firstName: "",
    lastName: "",
    representative: false,
    director: false,
    owner: false,
    ownershipBasisPoints: 0,
    title: "",
    dateOfBirth: "",
    nationality: HOME_COUNTRY,
    email: "",
    phone: "",
    addressLine1: "",
    addressLine2: "",
    postalCode: "",
    city: "",
    country: HOME_COUNTRY,
    filledFromIdentityCheck: [],
    ...fields,
  };
}

/** The last word is the family name. */
export function splitName(name: string): Pick<VerificationPerson, "firstName" | "lastName"> {
  const words = name.trim().split(/\s+/);
  const lastName = words.length > 1 ? (words.pop() ?? "") : "";
  return { firstName: words.join(" "), lastName };
}

export const fullName = ({ firstName, lastName }: Pick<VerificationPerson, "firstName" | "lastName">): string =>
  `${firstName} ${lastName}`.trim();

const plainName = (name: string) => name.trim().replaceAll(/\s+/g, " ").toLowerCase();

export const isNamed = (person: Pick<VerificationPerson, "firstName" | "lastName">, name: string): boolean =>
  plainName(name) !== "" && plainName(fullName(person)) === plainName(name);

type Seed = {
  registry: readonly RegisteredPerson[];
  /** The managing directors that the company has named. */
  directors: readonly string[];
  account: { name: string; email: string };
  requiresDirector: boolean;
  directorTitle: string;
  newId: () => string;
};

/** A first list of people: from the register, the company's directors, or whoever is signed in. */
export function seedVerificationPeople({ registry, directors, account, requiresDirector, directorTitle, newId }: Seed) {
  const people = registry.map(({ firstName, lastName, director, owner, ownershipBasisPoints, dateOfBirth }) =>
    newVerificationPerson(newId(), {
      firstName,
      lastName,
      director,
      owner,
      ownershipBasisPoints,
      dateOfBirth,
      title: director ? directorTitle : "",
    }),
  );
  if (people.length === 0) {
    for (const name of directors.filter((entry) => entry.trim())) {
      people.push(newVerificationPerson(newId(), { ...splitName(name), director: true, title: directorTitle }));
    }
  }
  if (people.length === 0) {
    const role = requiresDirector ? { director: true, title: directorTitle } : {};
    const { name, email } = account;
    return [newVerificationPerson(newId(), { ...splitName(name), email, representative: true, ...role })];
  }
  const own = people.find((person) => isNamed(person, account.name));
  if (own) own.email = account.email;
  const representative = own?.director ? own : (people.find(({ director }) => director) ?? own ?? people[0]);
  return people.map((person) => ({ ...person, representative: person === representative }));
}

/** The list as such a company can have it: one owner, or partners who all hold a share. */
export function peopleForStructure(
  persons: readonly VerificationPerson[],
  structure: LegalStructure,
): VerificationPerson[] {
  if (structure === "corporation") return [...persons];
  if (structure === "partnership") return persons.map((person) => ({ ...person, owner: true, director: false }));
  const owner = persons.find(({ representative }) => representative) ?? persons[0];
  const role = { representative: true, owner: true, director: false, ownershipBasisPoints: WHOLE_COMPANY };
  return owner ? [{ ...owner, ...role }] : [];
}
