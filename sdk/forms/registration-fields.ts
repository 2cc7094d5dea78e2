import { z } from "zod";
import { isKnownCountryCode } from "./country-codes";

const MIN_AGE_YEARS = 18;
const MIN_PASSWORD_LENGTH = 8;

/** What the registration forms say about a field. Forms put the texts of their language in place of these. */
export const registrationFieldMessages = {
  fullNameRequired: "Please enter your full name.",
  fullNameTooLong: "Full name is too long.",
  addressTooLong: "Address is too long.",
  organizationNameRequired: "Please enter your organization name.",
  organizationNameTooLong: "Organization name is too long.",
  streetRequired: "Please enter your street and number.",
  postalCodeRequired: "Please enter your postal code.",
  postalCodeInvalid: "Enter a valid postal code.",
  cityRequired: "Please enter your city.",
  countryRequired: "Please select a country.",
  emailRequired: "Please enter your email.",
  emailInvalid: "Please enter a valid email.",
  phoneRequired: "Please enter your phone number.",
  phoneInvalid: "Please enter a valid phone number.",
  vatInvalid: "Please enter a valid VAT number.",
  dateOfBirthRequired: "Please enter your date of birth.",
  dateOfBirthInvalid: "Enter a valid date of birth (18+).",
  industryRequired: "Please enter your industry.",
  websiteRequired: "Please enter your website.",
  websiteInvalid: "Please enter a valid website URL.",
};

/** What the driver's forms say besides. */
export const driverRegistrationMessages = {
  ...registrationFieldMessages,
  preferredCityRequired: "Please choose your primary service city.",
  preferredCityTooLong: "Service city value is too long.",
  passwordRequired: "Set a password to continue.",
  passwordTooShort: "Password must contain at least 8 characters.",
  licenseClassesRequired: "Select at least one licence class.",
  licenseSinceInvalid: "Enter the year you got your licence.",
  firstNameRequired: "Enter your first name as on your ID.",
  lastNameRequired: "Enter your last name as on your ID.",
  nameTooLong: "This name is too long.",
};

export type RegistrationFieldMessages = typeof registrationFieldMessages;
export type DriverRegistrationMessages = typeof driverRegistrationMessages;

const requiredText = (max: number, missing: string, tooLong = missing) =>
  z.string({ error: missing }).trim().min(1, missing).max(max, tooLong);

export const fullNameField = (messages: RegistrationFieldMessages) =>
  requiredText(120, messages.fullNameRequired, messages.fullNameTooLong);

export const streetField = (messages: RegistrationFieldMessages) => requiredText(180, messages.streetRequired);

export const postalCodeField = (messages: RegistrationFieldMessages) => requiredText(30, messages.postalCodeRequired);

export const cityField = (messages: RegistrationFieldMessages) => requiredText(120, messages.cityRequired);

export const countryField = (messages: RegistrationFieldMessages) =>
  z
    .string({ error: messages.countryRequired })
    .trim()
    .toUpperCase()
    .refine(isKnownCountryCode, messages.countryRequired);

export const emailField = (messages: RegistrationFieldMessages) =>
  z
    .string({ error: messages.emailRequired })
    .trim()
    .min(1, { error: messages.emailRequired, abort: true })
    .max(254, { error: messages.emailInvalid, abort: true })
    .pipe(z.email(messages.emailInvalid));

/** A day as "year-month-day" on which somebody of 18 years or more was born. */
export const dateOfBirthField = (messages: RegistrationFieldMessages, now = () => new Date()) =>
  z
    .string({ error: messages.dateOfBirthRequired })
    .trim()
    .min(1, { error: messages.dateOfBirthRequired, abort: true })
    .refine((text) => isAdultBirthday(text, now()), messages.dateOfBirthInvalid);

function isAdultBirthday(text: string, now: Date): boolean {
  const parts = text.split("-");
  if (parts.length !== 3 || !parts.every((part) => /^\d+$/.test(part))) return false;
  const [year = 0, month = 0, day = 0] = parts.map(Number);
  if (year < 1900) return false;
  const birthday = new Date(Date.UTC(year, month - 1, day));
  // An impossible day rolls over into another month.
  if (birthday.getUTCFullYear() !== year || birthday.getUTCMonth() !== month - 1 || birthday.getUTCDate() !== day) {
    return false;
  }
  return dayNumber(now) - dayNumber(birthday) >= MIN_AGE_YEARS * 10_000;
}

/** A day as one number, 20260301, so that whole years can be counted on the 29th of February too. */
const dayNumber = (date: Date) => date.getUTCFullYear() * 10_000 + (date.getUTCMonth() + 1) * 100 + date.getUTCDate();

/** A first or a last name, which may be missing. */
export const namePartField = (messages: DriverRegistrationMessages) =>
  z.string().trim().max(80, messages.nameTooLong).optional();

/** First and last name as one text. */
export function joinFullName(firstName?: string, lastName?: string): string {
  return [firstName, lastName]
    .map((name) => name?.trim())
    .filter(Boolean)
    .join(" ");
}

/** The fields that tell who somebody is. How a phone number is read depends on the form, so that rule comes from there. */
export const personalDetailsShape = <Phone extends z.ZodType>(
  messages: DriverRegistrationMessages,
  phone: Phone,
  now?: () => Date,
) => ({
  fullName: fullNameField(messages),
  firstName: namePartField(messages),
  lastName: namePartField(messages),
  email: emailField(messages),
  phone,
  dateOfBirth: dateOfBirthField(messages, now),
  requiresPassword: z.boolean().default(false),
  password: z.string().trim().optional(),
});

/** Who somebody is, with both names or none and a password where the account has none yet. */
export function personalDetailsSchema<Phone extends z.ZodType>(
  messages: DriverRegistrationMessages,
  phone: Phone,
  now?: () => Date,
) {
  return z.strictObject(personalDetailsShape(messages, phone, now)).superRefine((details, context) => {
    const refuse = (field: string, message: string) => context.addIssue({ code: "custom", path: [field], message });
    const { firstName, lastName, password, requiresPassword } = details as PersonalNames;

    if (firstName && !lastName) refuse("lastName", messages.lastNameRequired);
    if (lastName && !firstName) refuse("firstName", messages.firstNameRequired);
    if (!requiresPassword) return;
    if (!password) refuse("password", messages.passwordRequired);
    else if (password.length < MIN_PASSWORD_LENGTH) refuse("password", messages.passwordTooShort);
  });
}

type PersonalNames = { firstName?: string; lastName?: string; password?: string; requiresPassword: boolean };
