/*
 * Defines the zod fields and schemas with which businesses and private customers register. The
 * schemas are functions because each caller may replace some messages; the merged set is handed to
 * every field. Parsing also normalizes, so callers should go on with the parsed data and not with
 * the typed text.
 */
import { z } from "zod";
import { normalizePhoneNumber } from "#app/runtime/phones";
import {
  cityField,
  countryField,
  fullNameField,
  postalCodeField,
  type RegistrationFieldMessages,
  registrationFieldMessages,
  streetField,
} from "#sdk/forms";

/**
 * Counted on the trimmed text as typed, spaces and separators included, before the number is
 * parsed.
 */
const MAX_PHONE_LENGTH = 35;

const phoneNumber = ({ phoneInvalid }: RegistrationFieldMessages) =>
  z.string().transform((text, context) => {
    // The transform replaces the typed text: "030 9876543" comes out as "+49309876543".
    const number = normalizePhoneNumber(text);
    if (number) return number;
    context.addIssue({ code: "custom", message: phoneInvalid });
    // Only satisfies the types; the issue added above is what makes the parse fail.
    return z.NEVER;
  });

/** A field that may stay empty; an empty text counts as nothing. */
const optional = <Value>(field: z.ZodType<Value, string>) =>
  z
    .string()
    .trim()
    .transform((text) => text || undefined)
    .pipe(field.optional())
    .optional();

export const optionalPhoneField = (messages: RegistrationFieldMessages) => optional(phoneNumber(messages));

/** For registrations that can't do without a number. @public */
export const requiredPhoneField = (messages: RegistrationFieldMessages) =>
  z
    .string({ error: messages.phoneRequired })
    .trim()
    .min(1, { error: messages.phoneRequired, abort: true })
    .max(MAX_PHONE_LENGTH, { error: messages.phoneInvalid, abort: true })
    .pipe(phoneNumber(messages));

/**
 * The pattern runs after upper-casing, so "de29481736" passes as "DE29481736". Hyphens are
 * allowed, inner spaces and dots are not.
 */
export const optionalVatField = (messages: RegistrationFieldMessages) =>
  optional(
    z
      .string()
      .toUpperCase()
      .regex(/^[A-Z0-9-]{2,20}$/, messages.vatInvalid),
  );

/**
 * Trimming comes first, so a name of spaces counts as missing. 120 characters pass and 121 fail
 * with the code "too_big", by which checkCompany recognizes a name that is too long.
 */
export const organizationNameField = (messages: RegistrationFieldMessages) =>
  z
    .string({ error: messages.organizationNameRequired })
    .trim()
    .min(1, messages.organizationNameRequired)
    .max(120, messages.organizationNameTooLong);

/** A business as it registers. */
export function BUSINESS_ORGANIZATION_SCHEMA(ownMessages: Partial<RegistrationFieldMessages> = {}) {
  // The caller's messages come last and win; keys left out keep the default.
  const messages = { ...registrationFieldMessages, ...ownMessages };
  return z.object({
    name: organizationNameField(messages),
    street: streetField(messages),
    postalCode: postalCodeField(messages),
    city: cityField(messages),
    country: countryField(messages),
    phone: optionalPhoneField(messages),
    vat: optionalVatField(messages),
  });
}

/** A private customer. */
export function PERSONAL_ONBOARDING_SCHEMA(ownMessages: Partial<RegistrationFieldMessages> = {}) {
  const messages = { ...registrationFieldMessages, ...ownMessages };
  return z.object({
    fullName: fullNameField(messages),
    address: z.object({
      street: streetField(messages),
      postalCode: postalCodeField(messages),
      city: cityField(messages),
      country: countryField(messages),
    }),
  });
}
