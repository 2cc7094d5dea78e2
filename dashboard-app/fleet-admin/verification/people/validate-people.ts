/*
 * Decides what is still wrong with a list of people and which fields to point at. Each person is
 * checked field by field under rules that depend on roles and on the state of the identity check,
 * then the list is checked as a whole. The resulting issues are plain data, and
 * peopleIssueFieldKeys maps them to the keys used for focusing. withoutHiddenBeginnings has to run
 * before validation, or half-typed values in hidden fields would block a save nobody could repair.
 */
import { platformDate } from "#app/runtime";
import {
  needsPersonalDetails,
  takesIdentityCheck,
  type VerificationPerson,
  WHOLE_COMPANY,
} from "./verification-people";

const MAX_PEOPLE = 50;
const EMAIL = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;
const CALENDAR_DAY = /^\d{4}-\d{2}-\d{2}$/;
const MAX_AGE_YEARS = 120;

const ADDRESS_FIELDS = ["addressLine1", "postalCode", "city", "country"] as const;

export type PersonField =
  | "firstName"
  | "lastName"
  | "roles"
  | "ownership"
  | "title"
  | "dateOfBirth"
  | "nationality"
  | "email"
  | "phone"
  | (typeof ADDRESS_FIELDS)[number];

/**
 * Person issues name one field of one person; the other kinds concern the whole list.
 */
export type PeopleIssue =
  | { kind: "person"; personId: string; field: PersonField }
  | {
      kind:
        | "noPeople"
        | "tooManyPeople"
        | "invalidIds"
        | "representative"
        | "director"
        | "ownershipTotal"
        | "declaration";
    };

/** A day on which somebody now alive can have been born. */
export function isBirthDate(day: string, now = platformDate()): boolean {
  const date = new Date(`${day}T00:00:00Z`);
  // The order matters, because toISOString throws on an invalid date. The final comparison catches
  // days that do not exist: 2023-02-30 either fails to parse or rolls over to 2023-03-02, which no
  // longer equals the text.
  if (!CALENDAR_DAY.test(day) || Number.isNaN(date.getTime()) || date.toISOString().slice(0, 10) !== day) return false;
  // Age is counted in calendar years only: in 2024 a birth in 1904 gives 120 and passes, one in
  // 1903 gives 121 and fails.
  return date <= now && now.getUTCFullYear() - date.getUTCFullYear() <= MAX_AGE_YEARS;
}

export type PeopleRules = {
  requiresDirector?: boolean;
  /** People confirm their identity, which fills in most of their details. */
  identityChecks?: boolean;
  identityChecksPassed?: ReadonlySet<string>;
};

const isEmpty = (text: string) => text.trim() === "";

/** What of a person's details is still to be typed: a check that has yet to pass brings them along. */
export const asksDetails = (
  person: VerificationPerson,
  { identityChecks = false, identityChecksPassed = new Set() }: PeopleRules,
): boolean =>
  needsPersonalDetails(person) &&
  !(identityChecks && takesIdentityCheck(person) && !identityChecksPassed.has(person.id));

/** A person without what was only begun in fields that are hidden by now, where nobody could complete it. */
export function withoutHiddenBeginnings(person: VerificationPerson, rules: PeopleRules): VerificationPerson {
  // A complete email is kept even when it is not needed; only one that would fail the pattern is
  // dropped.
  const hidesEmail = !needsPersonalDetails(person) && !EMAIL.test(person.email.trim());
  // One empty address field is enough to drop the rest: a lone city is cleared. Country is kept,
  // which does no harm because hasAddress below does not count it.
  const hidesAddress = !asksDetails(person, rules) && ADDRESS_FIELDS.some((field) => isEmpty(person[field]));
  return {
    ...person,
    ...(hidesEmail && { email: "" }),
    ...(hidesAddress && { addressLine1: "", addressLine2: "", postalCode: "", city: "" }),
  };
}

function personFields(person: VerificationPerson, rules: PeopleRules): PersonField[] {
  const { ownershipBasisPoints: share, dateOfBirth, email } = person;
  const isNeeded = needsPersonalDetails(person);
  // Differs from isNeeded while a check is pending: birth date, nationality and address can wait
  // for it, but the email is still required.
  const isAsked = asksDetails(person, rules);
  const hasRole = person.representative || person.director || person.owner;
  // Somebody who is not an owner must have a share of exactly 0. Number.isInteger also rejects NaN
  // and fractions.
  const isShare = Number.isInteger(share) && share >= 0 && share <= WHOLE_COMPANY && (person.owner || share === 0);
  // An address is optional when not asked for, but once begun it must be complete: with only a
  // city, the street, postal code and an empty country are reported.
  const hasAddress = [person.addressLine1, person.postalCode, person.city].some((text) => !isEmpty(text));
  const wrong: [PersonField, boolean][] = [
    ["firstName", isEmpty(person.firstName)],
    ["lastName", isEmpty(person.lastName)],
    ["roles", !hasRole],
    ["ownership", !isShare],
    ["title", person.director && isEmpty(person.title)],
    ["dateOfBirth", dateOfBirth ? !isBirthDate(dateOfBirth) : isAsked],
    ["nationality", isAsked && isEmpty(person.nationality)],
    ["email", isEmpty(email) ? isNeeded : !EMAIL.test(email.trim())],
    ["phone", person.representative && isEmpty(person.phone)],
    ...ADDRESS_FIELDS.map((field): [PersonField, boolean] => [
      field,
      (isAsked || hasAddress) && isEmpty(person[field]),
    ]),
  ];
  return wrong.filter(([, isWrong]) => isWrong).map(([field]) => field);
}

/** What keeps a list of people from being saved. */
export function validateVerificationPeople(
  persons: readonly VerificationPerson[],
  rules: PeopleRules = {},
): PeopleIssue[] {
  const issues: PeopleIssue[] = [];
  const ids = new Set(persons.map(({ id }) => id));
  if (persons.length === 0) issues.push({ kind: "noPeople" });
  if (persons.length > MAX_PEOPLE) issues.push({ kind: "tooManyPeople" });
  // A set drops duplicates, so three people with two distinct ids give 2 < 3. Ids must be unique
  // because issues and field keys refer to people by them.
  if (ids.size < persons.length || ids.has("")) issues.push({ kind: "invalidIds" });
  for (const person of persons) {
    for (const field of personFields(person, rules)) issues.push({ kind: "person", personId: person.id, field });
  }
  // An empty list already reports noPeople, so it is spared two more messages.
  if (persons.length > 0) {
    if (persons.filter(({ representative }) => representative).length !== 1) issues.push({ kind: "representative" });
    if (rules.requiresDirector && !persons.some(({ director }) => director)) issues.push({ kind: "director" });
  }
  // A total below the whole is accepted, so smaller holders need not be listed.
  const total = persons.reduce((sum, { ownershipBasisPoints }) => sum + ownershipBasisPoints, 0);
  if (total > WHOLE_COMPANY) issues.push({ kind: "ownershipTotal" });
  return issues;
}

export const personFieldKey = (personId: string, field: PersonField): string => `${personId}.${field}`;

/** The fields in which the issues can be put right. */
export function peopleIssueFieldKeys(
  issues: readonly PeopleIssue[],
  persons: readonly VerificationPerson[],
): Set<string> {
  // An excess total marks each owner's share, since any of them may be the wrong one, while a
  // missing director points at the first person's roles. Too many people and invalid ids have no
  // field and yield no key.
  const keys = issues.flatMap((issue): string[] => {
    switch (issue.kind) {
      case "person":
        return [personFieldKey(issue.personId, issue.field)];
      case "ownershipTotal":
        return persons.filter(({ owner }) => owner).map(({ id }) => personFieldKey(id, "ownership"));
      case "director":
        return persons.slice(0, 1).map(({ id }) => personFieldKey(id, "roles"));
      case "noPeople":
        return ["addPerson"];
      case "representative":
      case "declaration":
        return [issue.kind];
      default:
        return [];
    }
  });
  return new Set(keys);
}
