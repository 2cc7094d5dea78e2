import type { IdentityFieldPath } from "../rules/driver-identity-profile";

/** Under these the fields are found when one of them needs attention. */
export const IDENTITY_FIELD_IDS: Readonly<Record<IdentityFieldPath, string>> = {
  "identity.firstName": "driver-identity-first-name",
  "identity.lastName": "driver-identity-last-name",
  "identity.dateOfBirth": "driver-identity-date-of-birth",
  "profile.address.street": "driver-identity-street",
  "profile.address.postalCode": "driver-identity-postal-code",
  "profile.address.city": "driver-identity-city",
  "profile.address.country": "driver-identity-country",
  "profile.licenseClasses": "driver-identity-license-classes",
  "profile.licenseSince": "driver-identity-license-since",
};
