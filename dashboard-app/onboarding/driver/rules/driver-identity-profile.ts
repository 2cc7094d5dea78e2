/*
 * Checks a driver's personal details and returns either the parsed values or one message for each
 * faulty field. The identity is held against the submission schema and the profile against the
 * draft schema, both built with the caller's messages. The issues of both go through `note` into
 * one record keyed by field path, and the demand for licence details is added after them.
 */
import type { z } from "zod";
import type { DriverRegistrationMessages } from "#sdk/forms";
import { driverApplicationSchemas } from "./driver-onboarding-draft";

/** The fields in the order in which a form shows them. */
export const IDENTITY_FIELDS = [
  "identity.firstName",
  "identity.lastName",
  "identity.dateOfBirth",
  "profile.address.street",
  "profile.address.postalCode",
  "profile.address.city",
  "profile.address.country",
  "profile.licenseClasses",
  "profile.licenseSince",
] as const;

/** These belong to the account, so the form cannot ask for them. */
export const ACCOUNT_FIELDS = ["identity.email", "identity.phone", "identity.password"] as const;

export type IdentityFieldPath = (typeof IDENTITY_FIELDS)[number];
export type IdentityFieldErrors = Partial<
  Record<IdentityFieldPath | (typeof ACCOUNT_FIELDS)[number] | "identity.fullName", string>
>;

type Check = {
  identity: Record<string, unknown> | undefined;
  profile: { address?: Record<string, unknown> | undefined; [field: string]: unknown } | undefined;
  requireLicenseDetails: boolean;
  messages: DriverRegistrationMessages;
};

/** Whether somebody's details are complete and possible. Each field tells the first thing that is wrong with it. */
export function validateDriverIdentityProfile({ identity = {}, profile = {}, requireLicenseDetails, messages }: Check) {
  const schemas = driverApplicationSchemas(messages);
  // Missing texts are checked as empty ones. `defined` has to drop undefined values first, or they
  // would overwrite these defaults when spread.
  const texts = Object.fromEntries(["fullName", "email", "phone", "dateOfBirth"].map((name) => [name, ""]));
  const checkedIdentity = schemas.submission.shape.identity.safeParse({ ...texts, ...defined(identity) });
  const address = { street: "", postalCode: "", city: "", country: "", ...defined(profile.address ?? {}) };
  // `unwrap` takes off the outer wrapper that lets a draft go without a profile. The address is
  // always passed, so a missing profile is still checked for it.
  const checkedProfile = schemas.draft.shape.profile.unwrap().safeParse({ ...defined(profile), address });

  const fieldErrors: IdentityFieldErrors = {};
  const note = (section: string, issues: readonly z.core.$ZodIssue[] = []) => {
    for (const { path, message } of issues) {
      // List positions are dropped, so an issue at `licenseClasses`, 1 lands on
      // `profile.licenseClasses`, the field that the form shows.
      const field = [section, ...path.filter((step) => typeof step === "string")].join(".") as IdentityFieldPath;
      fieldErrors[field] ??= message;
    }
  };
  note("identity", checkedIdentity.error?.issues);
  note("profile", checkedProfile.error?.issues);
  if (requireLicenseDetails) {
    const { licenseClasses, licenseSince } = profile;
    if (!Array.isArray(licenseClasses) || licenseClasses.length === 0) {
      // A plain assignment, unlike in `note`: the message that classes are required replaces one
      // that the schema gave.
      fieldErrors["profile.licenseClasses"] = messages.licenseClassesRequired;
    }
    if (licenseSince === undefined) fieldErrors["profile.licenseSince"] = messages.licenseSinceInvalid;
  }
  // Both schemas can pass while licence details are still missing, hence the look at `fieldErrors`
  // as well.
  if (checkedIdentity.success && checkedProfile.success && Object.keys(fieldErrors).length === 0) {
    return { ok: true as const, identity: checkedIdentity.data, profile: checkedProfile.data };
  }
  return { ok: false as const, fieldErrors };
}

const defined = (record: Record<string, unknown>) =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined));
