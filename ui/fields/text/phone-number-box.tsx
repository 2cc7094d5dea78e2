/*
 * Draws a telephone input whose text intl-tel-input formats in place, so React does not control it
 * and sets only its first text. What the user types leaves through the input handler, while a
 * changed `value` comes in through an effect; two refs keep these paths from answering each other.
 * The number with its country code is reported apart from the typed text, both on input and when
 * the country changes.
 */
import type { Iso2, SomeOptions } from "intl-tel-input";
import { type ChangeEvent, type ReactNode, useEffect, useRef, useState } from "react";
import { usePhonePackage } from "./phone-package";
import "./phone-field.css";

export type PhoneFieldProps = {
  id: string;
  label: ReactNode;
  defaultCountry?: Iso2;
  allowedNumberTypes?: SomeOptions["allowedNumberTypes"];
  autoComplete?: string;
  /** The text as typed. */
  value: string;
  errorText?: ReactNode;
  onChange?: (event: ChangeEvent<HTMLInputElement>) => void;
  onValueChange?: (typed: string) => void;
  /** Gets the number with its country code, or nothing while none can be formed. */
  onInternationalNumberChange?: (number: string) => void;
};

/** A phone number with its country in front and a label that floats. */
export default function PhoneNumberBox({
  id,
  label,
  defaultCountry = "de",
  allowedNumberTypes,
  autoComplete = "tel",
  value,
  errorText,
  onChange,
  onValueChange,
  onInternationalNumberChange,
}: PhoneFieldProps) {
  // The hook reads these settings when it attaches to the input, so a later `defaultCountry` alone
  // changes nothing on a field already shown. Without allowed types the key is left out, rather
  // than passed as undefined.
  const [attached, attachPhone] = usePhonePackage({
    initialCountry: defaultCountry,
    ...(allowedNumberTypes !== undefined && { allowedNumberTypes }),
  });
  // Serves only the flag. It starts at the default and then follows the package; without a
  // selected country it is an empty string.
  const [country, setCountry] = useState<string>(defaultCountry);
  const [focused, setFocused] = useState(false);
  const errorId = `${id}-error`;

  // Reports an empty string until the package is attached and whenever it does not call the number
  // valid, so a half-typed number clears the one reported before.
  const tellInternationalNumber = () =>
    onInternationalNumberChange?.(attached?.phone.isValidNumber() ? attached.phone.getNumber() : "");
  // Renewed on every render, so the country listener, which outlives single renders, reaches the
  // caller's latest callback instead of the one from the render that added it.
  const tellRef = useRef(tellInternationalNumber);
  tellRef.current = tellInternationalNumber;

  // The package formats the text in the input itself, so only a value from outside is written there.
  const lastTyped = useRef(value);
  // True only during `setNumber`, so that an input event raised by that call is not passed on as
  // typing.
  const writing = useRef(false);
  // After the user types "0171", `lastTyped` holds the same text that the parent hands back, so
  // nothing is written and the cursor stays put. If the parent then passes "", the two differ and
  // the field is emptied. A value that changes before the package is attached is written once it
  // is, as `attached` is a dependency.
  useEffect(() => {
    if (!attached || value === lastTyped.current) return;
    lastTyped.current = value;
    writing.current = true;
    attached.phone.setNumber(value);
    writing.current = false;
  }, [attached, value]);

  useEffect(() => {
    if (!attached) return;
    const { phone, input } = attached;
    const followCountry = () => {
      setCountry(phone.getSelectedCountry()?.iso2 ?? "");
      tellRef.current();
    };
    input.addEventListener("countrychange", followCountry);
    return () => input.removeEventListener("countrychange", followCountry);
  }, [attached]);

  return (
    <div
      className="phone-field"
      data-trovela-phone-input=""
      data-focused={focused || undefined}
      data-has-value={value.length > 0 || undefined}
      data-invalid={Boolean(errorText) || undefined}
    >
      <div className="phone-field-box" dir="ltr">
        <input
          ref={attachPhone}
          id={id}
          type="tel"
          autoComplete={autoComplete}
          defaultValue={value}
          aria-invalid={errorText ? true : undefined}
          aria-describedby={errorText ? errorId : undefined}
          // React reports no change when the package has formatted the text meanwhile, but always an input.
          onInput={(event) => {
            if (!writing.current) {
              lastTyped.current = event.currentTarget.value;
              onChange?.(event as unknown as ChangeEvent<HTMLInputElement>);
              onValueChange?.(event.currentTarget.value);
            }
            // Runs for the package's own writes too: the caller already knows that text, but not
            // the number formed from it.
            tellInternationalNumber();
          }}
          onFocus={() => setFocused(true)}
          onBlur={() => setFocused(false)}
        />
        <span aria-hidden="true" className="phone-field-flag">
          <span className={`iti__flag iti__${country}`} />
        </span>
      </div>
      <label htmlFor={id}>{label}</label>
      {errorText && (
        <p id={errorId} role="alert" className="phone-field-error">
          {errorText}
        </p>
      )}
    </div>
  );
}
