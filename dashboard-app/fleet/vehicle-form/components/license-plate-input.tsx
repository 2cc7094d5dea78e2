/*
 * Edits a plate's text and country as one value, with a narrow select for the country beside a
 * text input. The parent holds the value, and each change spreads the old one, so that editing one
 * half keeps the other. Typing only turns letters to upper case; the country's format is applied
 * when the input loses the focus.
 */
import {
  COMMON_PLATE_COUNTRIES,
  formatLicensePlate,
  hasEuropeanBand,
  OTHER_PLATE_COUNTRIES,
  plateCountryOf,
  plateSign,
} from "#app/fleet/vehicle-types";
import { getCountryName } from "#sdk/countries";
import { normalizePlateCountry } from "#sdk/forms";
import { useLocale } from "#ui/environment";
import { Select, SelectContent, SelectItem, SelectSeparator, SelectTrigger } from "#ui/fields";
import { cn } from "#ui/foundation";
import type { PlateValue } from "../rules/vehicle-form";

/**
 * Browsers hold typing and pasting to this limit, but not text that is set by code, such as the
 * formatted plate.
 */
const MAX_LENGTH = 20;
/**
 * Twelve angles in steps of 30 degrees, clockwise from the top. Index 3 gives π/2, which places
 * its circle at x = 8 + 6 = 14 and y = 8, the rightmost point of the ring.
 */
const STARS = Array.from({ length: 12 }, (_, index) => (index * Math.PI) / 6);

/**
 * The cosine is subtracted because y grows downwards in SVG. A ring of radius 6 with dots of 1.1
 * reaches 7.1 from the centre, which fits the 16 by 16 box.
 */
function EuropeanStars() {
  return (
    <svg aria-hidden="true" viewBox="0 0 16 16" className="size-3.5 fill-[#ffcc00]">
      {STARS.map((angle) => (
        <circle key={angle} cx={8 + 6 * Math.sin(angle)} cy={8 - 6 * Math.cos(angle)} r="1.1" />
      ))}
    </svg>
  );
}

export type LicensePlateInputProps = {
  id: string;
  value: PlateValue;
  onChange: (value: PlateValue) => void;
  placeholder?: string;
  /** Names the choice of the country, which shows its sign only. */
  countryLabel: (country: string) => string;
  invalid?: boolean;
  describedBy?: string | undefined;
  disabled?: boolean;
};

/** A field that looks like a licence plate, with the country at its left. */
export function LicensePlateInput({
  id,
  value,
  onChange,
  placeholder,
  countryLabel,
  invalid = false,
  describedBy,
  disabled,
}: LicensePlateInputProps) {
  const locale = useLocale();
  const country = plateCountryOf(value.country);
  // Names are sorted by the rules of the reader's language, since plain string order would
  // misplace accented letters. The sort works on the new array from map, so the shared constant
  // keeps its order. The common countries above the separator are not sorted here.
  const byName = new Intl.Collator(locale);
  const others = OTHER_PLATE_COUNTRIES.map((code) => ({ code, name: getCountryName(code, locale) })).sort((a, b) =>
    byName.compare(a.name, b.name),
  );
  const item = (code: string, name: string) => (
    <SelectItem key={code} value={code} className="text-sm">
      {name}
    </SelectItem>
  );
  // The direction is fixed, so the country stays at the left in languages written from right to
  // left too.
  return (
    <div
      dir="ltr"
      className={cn(
        "flex h-(--control-tool) items-stretch overflow-hidden rounded-lg border-2 bg-white transition-colors",
        "focus-within:border-trovela-navy",
        invalid ? "border-destructive" : "border-trovela-creme hover:border-trovela-navy",
        disabled && "opacity-50",
      )}
    >
      <Select
        value={country}
        disabled={disabled}
        onValueChange={(next: string | null) => onChange({ ...value, country: normalizePlateCountry(next) ?? "" })}
      >
        <SelectTrigger
          aria-label={countryLabel(getCountryName(country, locale))}
          icon={false}
          size="sm"
          className={cn(
            "h-full w-9 flex-col justify-center gap-0 rounded-none border-0 p-0 font-bold text-[10px] text-white leading-3",
            "focus:bg-trovela-navy focus-visible:ring-2 focus-visible:ring-white focus-visible:ring-inset",
            hasEuropeanBand(country) ? "bg-[#003399] focus:bg-[#003399]" : "bg-trovela-navy",
          )}
        >
          {hasEuropeanBand(country) && <EuropeanStars />}
          {plateSign(country)}
        </SelectTrigger>
        <SelectContent position="popper">
          {COMMON_PLATE_COUNTRIES.map((code) => item(code, getCountryName(code, locale)))}
          <SelectSeparator />
          {others.map(({ code, name }) => item(code, name))}
        </SelectContent>
      </Select>
      <input
        id={id}
        value={value.text}
        maxLength={MAX_LENGTH}
        placeholder={placeholder}
        disabled={disabled}
        autoComplete="off"
        autoCorrect="off"
        autoCapitalize="characters"
        spellCheck={false}
        aria-invalid={invalid || undefined}
        aria-describedby={describedBy}
        onChange={({ target }) => onChange({ ...value, text: target.value.toUpperCase() })}
        onBlur={() => {
          // Formatting during typing could move the cursor. An empty result leaves the text as
          // typed, and an equal one reports nothing, so merely passing through the field makes no
          // change.
          const text = formatLicensePlate(value.text, value.country);
          if (text && text !== value.text) onChange({ ...value, text });
        }}
        className="min-w-0 flex-1 px-3 font-semibold text-base text-trovela-navy tracking-wide outline-none placeholder:font-normal placeholder:text-trovela-grey"
      />
    </div>
  );
}
