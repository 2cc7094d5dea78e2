/*
 * Gathers the translated error texts under fixed keys, so that forms can look them up by field.
 */
import { useMemo } from "react";
import { useTranslations } from "#ui/environment";

/** What the forms say about a field, in the user's language. */
export function useFieldMessages() {
  const t = useTranslations("customerOnboarding.errors");
  // The same object is returned until t changes. useCustomerForm builds keys such as cityRequired
  // from field names, so renaming a key here breaks that lookup.
  return useMemo(
    () => ({
      fullNameRequired: t("fullNameRequired"),
      fullNameTooLong: t("fullNameTooLong"),
      organizationNameRequired: t("organizationNameRequired"),
      organizationNameTooLong: t("organizationNameTooLong"),
      streetRequired: t("streetRequired"),
      postalCodeRequired: t("postalCodeRequired"),
      cityRequired: t("cityRequired"),
      countryRequired: t("countryRequired"),
      vatInvalid: t("vatInvalid"),
    }),
    [t],
  );
}
