/*
 * Turns the typed name, address and licence details into a patch that can be saved, or into errors
 * keyed by form field. The address is confirmed first, and a refused one ends the check, so faults
 * in the name or licence show only once the address stands. After that, name errors and those of
 * validateDriverIdentityProfile are gathered together, and the first faulty path in the order of
 * IDENTITY_FIELDS becomes the field to lead to.
 */
import { type AddressIssue, addressIssueMessage } from "#app/onboarding/address-check";
import { confirmAddress, type TypedAddress } from "#app/onboarding/customers";
import { type DriverRegistrationMessages, joinFullName } from "#sdk/forms";
import {
  ACCOUNT_FIELDS,
  IDENTITY_FIELDS,
  type IdentityFieldErrors,
  type IdentityFieldPath,
  validateDriverIdentityProfile,
} from "../rules/driver-identity-profile";
import type { DriverOnboardingPatch } from "../rules/driver-onboarding-draft";
import type { EditedDraft } from "./use-driver-onboarding-draft-form";

/**
 * The result decides which other keys exist: only a valid one has a patch, and missing account
 * data comes without a field to lead to.
 */
type Checked =
  | { result: "valid"; patch: Pick<DriverOnboardingPatch, "identity" | "profile">; address: TypedAddress }
  | { result: "invalid"; errors: IdentityFieldErrors; field: IdentityFieldPath }
  | { result: "account-data-missing"; errors: IdentityFieldErrors };

type Texts = {
  messages: DriverRegistrationMessages;
  address: Record<"missingHouseNumber" | "unableToVerify", string>;
};

const MAX_NAME_LENGTH = 80;

/**
 * Expects a trimmed name. 80 characters pass and 81 are too long.
 */
const nameProblem = (name: string, missing: string, { nameTooLong }: DriverRegistrationMessages) =>
  name === "" ? missing : name.length > MAX_NAME_LENGTH ? nameTooLong : undefined;

/** Who somebody is and where he lives, checked as it is sent; or what is wrong with it. */
export async function checkDriverIdentityStep(
  { identity, profile }: EditedDraft,
  locale: string,
  { messages, address: addressTexts }: Texts,
): Promise<Checked> {
  const { street = "", postalCode = "", city = "", country = "", placeId = "" } = profile?.address ?? {};
  const typed: TypedAddress = { street: street.trim(), postalCode, city, country, placeId };
  const confirmed = await confirmAddress(typed, locale);
  if ("issue" in confirmed) {
    // Postal code and town are trimmed only to see whether they are empty; they went to
    // confirmAddress as typed.
    const missing = defined({
      "profile.address.postalCode": postalCode.trim() ? undefined : messages.postalCodeRequired,
      "profile.address.city": city.trim() ? undefined : messages.cityRequired,
    });
    return refuseAddress(confirmed.issue, addressTexts, missing);
  }

  const firstName = identity?.firstName?.trim() ?? "";
  const lastName = identity?.lastName?.trim() ?? "";
  const nameErrors = defined({
    "identity.firstName": nameProblem(firstName, messages.firstNameRequired, messages),
    "identity.lastName": nameProblem(lastName, messages.lastNameRequired, messages),
  });
  // From here on the confirmed address replaces the typed one. Its place id is taken out so that
  // an empty one leaves no key behind.
  const { placeId: confirmedId, ...address } = confirmed.address;
  const checked = validateDriverIdentityProfile({
    identity: { ...identity, firstName, lastName, fullName: joinFullName(firstName, lastName) },
    profile: { ...profile, address: { ...address, ...(confirmedId && { placeId: confirmedId }) } },
    requireLicenseDetails: true,
    messages,
  });
  if (checked.ok && Object.keys(nameErrors).length === 0) {
    const { identity: validIdentity, profile: validProfile } = checked;
    return { result: "valid", patch: { identity: validIdentity, profile: validProfile }, address: confirmed.address };
  }

  const found = checked.ok ? {} : checked.fieldErrors;
  // An error on the full name is also shown at the first name, but only when neither part has an
  // error of its own. With just the last name missing, the first name is therefore not marked by
  // it.
  const hasNameError = Object.keys(nameErrors).length > 0;
  const errors: IdentityFieldErrors = {
    ...found,
    ...(!hasNameError && found["identity.fullName"] && { "identity.firstName": found["identity.fullName"] }),
    ...nameErrors,
  };
  const field = IDENTITY_FIELDS.find((path) => errors[path]);
  const lacksAccountData = ACCOUNT_FIELDS.some((path) => errors[path]);
  // Missing account data outweighs other errors. An error whose path is not among IDENTITY_FIELDS
  // ends here as well, since there is no field to lead to.
  return lacksAccountData || !field ? { result: "account-data-missing", errors } : { result: "invalid", errors, field };
}

/** An address without its town is not wrong, only incomplete. */
function refuseAddress(issue: AddressIssue, texts: Texts["address"], missing: IdentityFieldErrors): Checked {
  const field = "profile.address.street";
  const [firstMissing] = Object.keys(missing) as IdentityFieldPath[];
  // With an unresolved address and an empty town, only the town is marked and the street stays
  // free of errors. If the postal code is empty too, it comes first. Other issues are shown at the
  // street, next to whatever is missing.
  if (issue === "unresolved" && firstMissing) return { result: "invalid", errors: missing, field: firstMissing };
  return { result: "invalid", errors: { ...missing, [field]: addressIssueMessage(issue, texts) }, field };
}

/**
 * Drops entries without a message, so that counting the keys tells whether there is an error at
 * all.
 */
const defined = (errors: Record<string, string | undefined>): IdentityFieldErrors =>
  Object.fromEntries(Object.entries(errors).filter(([, message]) => message));
