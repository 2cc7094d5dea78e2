import { useId } from "react";
import { AddressAutocomplete, useDashboardLocation } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { StandardInput } from "#ui/foundation";
import type { TypedAddress } from "../data/confirm-address";
import { CountryField } from "./country-field";

export type AddressErrors = Partial<Record<"street" | "postalCode" | "city" | "country", string | undefined>>;

type AddressFieldsProps = {
  /** Names the fields for whoever leads the focus to them. */
  ids?: Partial<Record<keyof AddressErrors, string>>;
  value: TypedAddress;
  errors: AddressErrors;
  disabled?: boolean;
  onChange: (change: Partial<TypedAddress>) => void;
};

/** An address: the street offers places, and whoever picks one has the rest filled in. */
export function AddressFields({ ids = {}, value, errors, disabled = false, onChange }: AddressFieldsProps) {
  const t = useTranslations("onboarding.dashboard.organization");
  const { locale } = useDashboardLocation();
  const countryId = useId();
  // What is changed by hand is no longer the place that was picked.
  const edit = (change: Partial<TypedAddress>) => onChange({ ...change, placeId: "" });

  return (
    <>
      <AddressAutocomplete
        id={ids.street}
        size="sm"
        label={t("streetLabel")}
        language={locale}
        country={value.country}
        value={value.street}
        errorText={errors.street}
        disabled={disabled}
        onChange={(street) => edit({ street })}
        onPick={({ streetNumber, postalCode, city, country, placeId }) =>
          // A street without a number still has to be completed, and is checked once it is.
          onChange({ postalCode, city, country: country || value.country, placeId: streetNumber ? placeId : "" })
        }
      />
      <div className="grid gap-4 sm:grid-cols-[1fr_2fr]">
        <StandardInput
          id={ids.postalCode}
          size="sm"
          label={t("postalCodeLabel")}
          autoComplete="postal-code"
          value={value.postalCode}
          errorText={errors.postalCode}
          disabled={disabled}
          onChange={({ target }) => edit({ postalCode: target.value })}
        />
        <StandardInput
          id={ids.city}
          size="sm"
          label={t("cityLabel")}
          autoComplete="address-level2"
          value={value.city}
          errorText={errors.city}
          disabled={disabled}
          onChange={({ target }) => edit({ city: target.value })}
        />
      </div>
      <CountryField
        id={ids.country ?? countryId}
        value={value.country}
        errorText={errors.country}
        disabled={disabled}
        onChange={(country) => edit({ country })}
      />
    </>
  );
}
