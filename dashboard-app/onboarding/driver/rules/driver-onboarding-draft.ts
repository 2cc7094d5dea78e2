/*
 * Builds the schemas of a driver's application, derives its types from them and turns unknown data
 * into a draft. `normalizeDriverOnboardingDraft` first replaces dates with text, then parses the
 * whole, and only if that fails parses each section alone. `canonicalDraftText` sorts the keys at
 * every level, so that drafts can be compared whatever order their fields came in.
 */
import { z } from "zod";
import { localDateKey } from "#app/runtime";
import { normalizePhoneNumber } from "#app/runtime/phones";
import {
  driverOnboardingSchemas,
  driverRegistrationMessages,
  licenseAttestationMessages,
  vehicleFormMessages,
} from "#sdk/forms";

const MAX_PHONE_LENGTH = 35;

type Messages = typeof driverRegistrationMessages;

/** A driver's application in the forms in which it travels, with what the fields say. */
export function driverApplicationSchemas(messages: Messages = driverRegistrationMessages, now?: () => Date) {
  // Length is measured after trimming, and `abort` ends the checks at the first fault, so an entry
  // of spaces gives only the message that a phone number is required.
  const phone = z
    .string({ error: messages.phoneRequired })
    .trim()
    .min(1, { error: messages.phoneRequired, abort: true })
    .max(MAX_PHONE_LENGTH, { error: messages.phoneInvalid, abort: true })
    .transform((text, context) => {
      // The output is the normalized number and not the typed text: `0049 221 55501009` becomes
      // `+4922155501009`.
      const number = normalizePhoneNumber(text);
      if (number) return number;
      context.addIssue({ code: "custom", message: messages.phoneInvalid });
      return z.NEVER;
    });
  const texts = { ...messages, ...vehicleFormMessages, ...licenseAttestationMessages };
  return driverOnboardingSchemas({ messages: texts, phone, ...(now && { now }) });
}

type Schemas = ReturnType<typeof driverApplicationSchemas>;

/** Everything that an application holds so far. */
export type DriverOnboardingDraft = z.output<Schemas["draft"]>;
export type DriverOnboardingPatch = z.input<Schemas["patch"]>;
export type DriverOnboardingSubmission = z.input<Schemas["submission"]>;
export type DriverCompliance = NonNullable<DriverOnboardingDraft["compliance"]>;
export type DriverAccountType = NonNullable<DriverOnboardingDraft["accountType"]>;

/**
 * When a draft does not hold as a whole, only these sections are tried one by one, and fields
 * outside the list are dropped.
 */
const SECTIONS = [
  "identity",
  "profile",
  "vehicle",
  "training",
  "drivingEligibility",
  "compliance",
  "payout",
  "agreements",
  "accountType",
] as const;

/** Days, which have no time and no time zone. */
const DAY_PATHS = ["identity.dateOfBirth", "drivingEligibility.licenseExpiry"];

/** A draft as forms and the platform take it. What does not fit is left out, section by section. */
export function normalizeDriverOnboardingDraft(value: unknown): DriverOnboardingDraft {
  const { draft } = driverApplicationSchemas();
  const plain = withoutDates(value);
  const whole = draft.safeParse(plain);
  if (whole.success) return whole.data;
  if (!isPlainRecord(plain)) return {};
  const kept = SECTIONS.flatMap((name) => {
    const section = draft.shape[name].safeParse(plain[name]);
    // A section that is absent may parse well as undefined; it is left out so that the draft gets
    // no empty keys.
    return section.success && section.data !== undefined ? [[name, section.data]] : [];
  });
  return Object.fromEntries(kept);
}

const isPlainRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" && value !== null && !Array.isArray(value) && !(value instanceof Date);

function withoutDates(value: unknown, path = ""): unknown {
  if (value instanceof Date) {
    // This has to come before `toISOString`, which throws on an invalid date.
    if (Number.isNaN(value.getTime())) return undefined;
    // Days are taken from the local calendar. Midnight on 6 May in a zone two hours ahead of UTC
    // is still 5 May in UTC, so `toISOString` would move a birthday by one day.
    return DAY_PATHS.includes(path) ? localDateKey(value) : value.toISOString();
  }
  // The path grows with each level, as in `identity.dateOfBirth`, so that a date can be matched
  // against `DAY_PATHS`.
  const below = (name: string) => (path ? `${path}.${name}` : name);
  if (Array.isArray(value)) return value.map((entry, index) => withoutDates(entry, below(String(index))));
  if (!isPlainRecord(value)) return value;
  return Object.fromEntries(Object.entries(value).map(([name, entry]) => [name, withoutDates(entry, below(name))]));
}

/** Two drafts are the same when this text is. */
export const canonicalDraftText = (draft: unknown): string =>
  JSON.stringify(draft, (_, value: unknown) =>
    isPlainRecord(value) ? Object.fromEntries(Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1))) : value,
  );
