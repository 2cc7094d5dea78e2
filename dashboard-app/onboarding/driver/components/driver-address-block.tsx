/*
 * Edits a driver's address, starting with a single street field and showing postal code, city and
 * country once the parent says it is expanded. The address belongs to the parent: each edit goes
 * out through onChange as a partial change that the parent has to merge. There are two ways to
 * fill in the rest, picking a suggestion or leaving the street field after typing, which asks
 * validateOnboardingAddress. Typing in a field, or choosing another country, drops the placeId,
 * since it belonged to the address as it was before.
 */
import { useEffect, useRef } from "react";
import { validateOnboardingAddress } from "#app/onboarding/address-check";
import { AddressAutocomplete, type PickedAddress } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { CountrySelect } from "#ui/fields";
import { StandardInput } from "#ui/foundation";
import type { EditedDraft } from "../data/use-driver-onboarding-draft-form";
import { IDENTITY_FIELD_IDS as IDS } from "./identity-field-ids";

/**
 * All fields may be absent, so the same type serves for the whole address and for a change to a
 * part of it.
 */
type Address = NonNullable<NonNullable<EditedDraft["profile"]>["address"]>;
type AddressField = "street" | "postalCode" | "city" | "country";

type DriverAddressBlockProps = {
  value: Address;
  errorOf: (field: AddressField) => string | undefined;
  /**
   * Held by the parent, which can therefore also open the fields when saving finds an error in
   * them.
   */
  isExpanded: boolean;
  disabled?: boolean;
  locale: string;
  onExpand: () => void;
  /** What was wrong with a changed field no longer counts. */
  onChange: (change: Address) => void;
};

/**
 * Counted after trimming: "Weg 1" has five characters and is looked up, "Weg" has three and is
 * not.
 */
const MIN_STREET_LENGTH = 5;
const COUNTRY_ERROR_ID = `${IDS["profile.address.country"]}-error`;

/**
 * An address counts as known with a placeId, or with postal code, city and country together. Two
 * of those three are not enough. The street is not looked at, so editing the street of a complete
 * address leaves it known.
 */
const isKnown = ({ placeId, postalCode, city, country }: Address) =>
  Boolean(placeId || (postalCode && city && country));

/** Where a driver lives. One field at first: who picks a place has the others filled in. */
export function DriverAddressBlock({
  value,
  errorOf,
  isExpanded,
  disabled = false,
  locale,
  onExpand,
  onChange,
}: DriverAddressBlockProps) {
  const t = useTranslations("onboarding.dashboard.organization");
  const tProfile = useTranslations("driverOnboarding.profile");
  const countryError = errorOf("country");
  const latest = useRef(value);
  // Runs after every render, having no dependency list, so that a lookup still under way can
  // compare the value it started with against the newest one.
  useEffect(() => {
    latest.current = value;
  });

  // Takes over a picked suggestion. Without a street name the formatted address goes into the
  // street field, so that the field is not left blank.
  function pick({ street, streetNumber, formattedAddress, postalCode, city, country, placeId }: PickedAddress): void {
    onExpand();
    onChange({
      street: street || formattedAddress || "",
      postalCode,
      city,
      country,
      // A street without a number still has to be completed, and is checked once it is.
      placeId: streetNumber ? placeId : undefined,
    });
  }

  /** Completes a street that somebody has typed without picking a place. */
  async function lookUpDriverStreet(): Promise<void> {
    // Surrounding spaces count neither for the minimum length nor in the request.
    const street = value.street?.trim() ?? "";
    if (street.length < MIN_STREET_LENGTH) return;
    // A known address needs no request; its fields are only opened so that the driver can see
    // them.
    if (isKnown(value)) return onExpand();
    // The country is sent only if there is one. The answer is used only if it is "valid" and the
    // address is still the same object as when the request began; any edit in between makes a new
    // object, and the late answer is dropped rather than overwriting it.
    const result = await validateOnboardingAddress({
      street,
      language: locale,
      ...(value.country && { country: value.country }),
    });
    // What somebody has typed meanwhile counts.
    if (result.status !== "valid" || latest.current !== value) return;
    // Opens the other fields along with filling them, so that the driver sees what was added to
    // his street.
    onExpand();
    onChange(result.address);
  }

  return (
    <>
      <AddressAutocomplete
        id={IDS["profile.address.street"]}
        size="sm"
        label={t("streetLabel")}
        language={locale}
        country={value.country ?? ""}
        value={value.street ?? ""}
        errorText={errorOf("street")}
        disabled={disabled}
        onChange={(street) => onChange({ street, placeId: undefined })}
        onBlur={lookUpDriverStreet}
        onPick={pick}
      />
      {isExpanded && (
        <>
          <div className="grid gap-4 sm:grid-cols-[1fr_2fr]">
            <StandardInput
              id={IDS["profile.address.postalCode"]}
              size="sm"
              label={t("postalCodeLabel")}
              autoComplete="postal-code"
              value={value.postalCode ?? ""}
              errorText={errorOf("postalCode")}
              disabled={disabled}
              onChange={({ target }) => onChange({ postalCode: target.value, placeId: undefined })}
            />
            <StandardInput
              id={IDS["profile.address.city"]}
              size="sm"
              label={t("cityLabel")}
              autoComplete="address-level2"
              value={value.city ?? ""}
              errorText={errorOf("city")}
              disabled={disabled}
              onChange={({ target }) => onChange({ city: target.value, placeId: undefined })}
            />
          </div>
          <div className="flex flex-col gap-1.5">
            <label htmlFor={IDS["profile.address.country"]} className="font-medium text-label">
              {tProfile("country")}
            </label>
            <CountrySelect
              id={IDS["profile.address.country"]}
              size="sm"
              value={value.country ?? ""}
              placeholder={tProfile("countryPlaceholder")}
              aria-invalid={countryError ? true : undefined}
              aria-describedby={countryError && COUNTRY_ERROR_ID}
              disabled={disabled}
              onChange={(country) => onChange({ country, placeId: undefined })}
            />
            {countryError && (
              <p id={COUNTRY_ERROR_ID} role="alert" className="text-[0.85rem] text-destructive">
                {countryError}
              </p>
            )}
          </div>
        </>
      )}
    </>
  );
}
