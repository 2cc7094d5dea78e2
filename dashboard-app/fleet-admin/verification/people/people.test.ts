/*
 * Pins down the rules for the people of a company: which fields get marked, what is dropped from
 * hidden fields, the limits of the list and how a first list is made. Most cases start from one
 * complete person and override a few fields, so that the result shows the effect of those alone.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { RegisteredPersonSchema } from "#sdk/gen/payments/v1/identity_verification_pb";
import {
  type PeopleRules,
  peopleIssueFieldKeys,
  validateVerificationPeople,
  withoutHiddenBeginnings,
} from "./validate-people";
import { newVerificationPerson, seedVerificationPeople, type VerificationPerson } from "./verification-people";

/**
 * Has to pass every rule by itself, or each row below would gain keys of its own. The birthday
 * exists because 1980 is a leap year.
 */
const complete = newVerificationPerson("p1", {
  firstName: "Ole",
  lastName: "Hansen",
  representative: true,
  director: true,
  title: "Geschäftsführer",
  dateOfBirth: "1980-02-29",
  email: "ole@hansen.example",
  phone: "+49431555",
  addressLine1: "Werftstraße 1",
  postalCode: "24143",
  city: "Kiel",
});
/**
 * 6,000 basis points are 60%, so two such owners hold 120% and both get marked.
 */
const owner = { owner: true, ownershipBasisPoints: 6_000 };

// Each row holds a name, the overrides per person, the rules and the expected keys in order. A key
// begins with the person's id unless it concerns the whole list, as `addPerson` and
// `representative` do. 1981 had no 29 February, which is what the third row rests on.
it.each<[string, Partial<VerificationPerson>[], PeopleRules, string[]]>([
  ["a complete person", [{}], {}, []],
  ["nobody", [], {}, ["addPerson"]],
  ["a day that never was", [{ dateOfBirth: "1981-02-29" }], {}, ["p1.dateOfBirth"]],
  ["a share without owning", [{ ownershipBasisPoints: 2_550 }], {}, ["p1.ownership"]],
  [
    "details that the check brings",
    [{ dateOfBirth: "", addressLine1: "", postalCode: "", city: "" }],
    { identityChecks: true },
    [],
  ],
  [
    "details that a passed check has not brought",
    [{ dateOfBirth: "", addressLine1: "" }],
    { identityChecks: true, identityChecksPassed: new Set(["p1"]) },
    ["p1.dateOfBirth", "p1.addressLine1"],
  ],
  [
    "too much of a company",
    [owner, { ...owner, id: "p2", representative: false }],
    {},
    ["p1.ownership", "p2.ownership"],
  ],
  ["two who represent it", [{}, { id: "p2" }], {}, ["representative"]],
  ["no director", [{ director: false }], { requiresDirector: true }, ["p1.roles"]],
  ["somebody without a role", [{}, { id: "p2", representative: false, director: false }], {}, ["p2.roles"]],
])("checks %s", (_name, people, rules, keys) => {
  // Overrides come last: a row that gives no id keeps "p1", so a second person has to bring "p2".
  const persons = people.map((fields) => ({ ...complete, ...fields }));
  expect([...peopleIssueFieldKeys(validateVerificationPeople(persons, rules), persons)]).toEqual(keys);
});

it("drops what was begun in fields that a person no longer has", () => {
  // Without a role that needs them, the half-typed email and the address lacking its postal code
  // are emptied. While the person still represents the company the same beginnings stay, to be
  // finished.
  const begun = { ...complete, email: "ole@", postalCode: "" };
  const { email, addressLine1 } = withoutHiddenBeginnings({ ...begun, representative: false, director: false }, {});
  expect([email, addressLine1]).toEqual(["", ""]);
  expect(withoutHiddenBeginnings(begun, {})).toEqual(begun);
});

it("refuses too many people and two of one id", () => {
  // The copies share one id, so this list breaks the size limit and the rule of unique ids at
  // once.
  const persons = Array.from({ length: 51 }, () => complete);
  const kinds = validateVerificationPeople(persons).map(({ kind }) => kind);
  // Other kinds may turn up too, since all 51 also represent the company.
  expect(kinds).toEqual(expect.arrayContaining(["tooManyPeople", "invalidIds"]));
});

it("begins with the register, the directors or whoever is signed in", () => {
  // Of the registered people only those after the first are directors, which decides who
  // represents in the first case.
  const seed = (given: { registry?: [string, string][]; directors?: string[] }) => {
    const people = seedVerificationPeople({
      registry: (given.registry ?? []).map(([firstName, lastName], index) =>
        create(RegisteredPersonSchema, { firstName, lastName, director: index > 0 }),
      ),
      directors: given.directors ?? [],
      account: { name: "Ole  Hansen", email: "ole@hansen.example" },
      requiresDirector: true,
      directorTitle: "Director",
      newId: () => "id",
    });
    // Folds a person into one line, where "@" stands for a filled email; parts that are false or
    // empty fall out.
    return people.map(({ firstName, lastName, email, representative, director }) =>
      [firstName, lastName, email && "@", representative && "represents", director && "runs"].filter(Boolean).join(" "),
    );
  };
  // The signed-in person is matched despite the double space in the account name and gets the
  // email, but the registered director is the one who represents.
  expect(
    seed({
      registry: [
        ["Ole", "Hansen"],
        ["Mia", "Falk"],
      ],
    }),
  ).toEqual(["Ole Hansen @", "Mia Falk represents runs"]);
  // The blank name is skipped. The signed-in director represents, although another director comes
  // first.
  expect(seed({ directors: ["Mia Falk", " ", "Ole Hansen"] })).toEqual([
    "Mia Falk runs",
    "Ole Hansen @ represents runs",
  ]);
  // With neither register nor directors, the account alone makes up the list and takes both roles.
  expect(seed({})).toEqual(["Ole Hansen @ represents runs"]);
});
