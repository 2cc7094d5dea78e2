/*
 * Offers countries in a select, named in the current locale, and reports the chosen code. The SDK
 * supplies names and order; a separator divides the preferred ones from the others.
 */
import { useMemo } from "react";
import { getCountryName, getCountryOptions, isCountryCode } from "#sdk/countries";
import { useLocale } from "#ui/environment";
import {
  Select,
  SelectContent,
  SelectItem,
  SelectSeparator,
  SelectTrigger,
  type SelectTriggerProps,
  SelectValue,
} from "./select";

export type CountrySelectProps = Omit<SelectTriggerProps, "value" | "onChange" | "children"> & {
  /** A two-letter code such as "DE". */
  value: string;
  /**
   * Is not called when the select reports null.
   */
  onChange: (countryCode: string) => void;
  placeholder?: string;
  /**
   * Puts the code in the closed field only; the list keeps the names.
   */
  showCode?: boolean;
};

/** Every country by its name in the user's language, the most frequent ones first. */
export function CountrySelect({
  value,
  onChange,
  disabled,
  placeholder = "Select country",
  showCode = false,
  ...trigger
}: CountrySelectProps) {
  const locale = useLocale();
  // The list is built anew only when the locale changes, not on each render.
  const countries = useMemo(() => getCountryOptions(locale), [locale]);
  // An empty or unknown code becomes null below, which leaves the select controlled but without a
  // choice, so the placeholder can show.
  const known = isCountryCode(value);

  const items = (options: typeof countries.preferred) =>
    options.map(({ code, name }) => (
      <SelectItem key={code} value={code} textValue={name}>
        {name}
      </SelectItem>
    ));

  return (
    <Select
      value={known ? value : null}
      disabled={disabled}
      onValueChange={(code: string | null) => code && onChange(code)}
    >
      <SelectTrigger {...trigger} disabled={disabled}>
        <SelectValue placeholder={placeholder}>
          {known ? (showCode ? value : getCountryName(value, locale)) : undefined}
        </SelectValue>
      </SelectTrigger>
      <SelectContent position="popper">
        {items(countries.preferred)}
        <SelectSeparator />
        {items(countries.others)}
      </SelectContent>
    </Select>
  );
}
