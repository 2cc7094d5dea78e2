import "./phone-input.css";
import intlTelInput from "intl-tel-input";
import { type ChangeEvent, type ComponentPropsWithoutRef, type ReactNode, useCallback, useEffect, useRef } from "react";
import { typedPhoneNumber } from "#sdk/locale";
import { cn } from "#ui/foundation";
import { usePhonePackage } from "../text/phone-package";

export type PhoneInputProps = Omit<ComponentPropsWithoutRef<"input">, "value" | "onChange"> & {
  label?: ReactNode;
  /** A quiet word beside the label, such as "optional". */
  labelHint?: ReactNode;
  value: string;
  /** Hears every keystroke, and the full international number once the field is left. */
  onChange: (event: ChangeEvent<HTMLInputElement> | { target: { value: string } }) => void;
  helperText?: ReactNode;
  errorText?: ReactNode;
};

/** A telephone number with its country. */
export function PhoneInput({
  label,
  labelHint,
  value,
  onChange,
  id = "phoneNumber",
  type = "tel",
  helperText,
  errorText,
  onBlur,
  className,
  ...props
}: PhoneInputProps) {
  const [attached, attachPhone] = usePhonePackage({ initialCountry: "de", strictMode: false });
  const callerInvalid = props["aria-invalid"] === true || props["aria-invalid"] === "true";
  const invalid = Boolean(errorText) || callerInvalid;
  const message = errorText || helperText;
  const messageId = `${id}-helper`;

  // The package also announces what it writes itself; only what the user does is news to the caller.
  const writing = useRef(false);
  const reported = useRef<string>(null);
  const write = useCallback(
    (number: string) => {
      writing.current = true;
      attached?.phone.setNumber(number);
      writing.current = false;
    },
    [attached],
  );
  useEffect(() => {
    if (attached && value !== attached.input.value && value !== reported.current) write(value);
  }, [attached, value, write]);

  /** The full international number, once the rules for it are there. */
  function readNumber(): string | undefined {
    if (!attached || !intlTelInput.utils) return undefined;
    const { phone, input } = attached;
    const meant = typedPhoneNumber(input.value, phone.getSelectedCountry()?.iso2 ?? "", intlTelInput.utils);
    if (meant !== input.value) write(meant);
    return phone.getNumber();
  }

  return (
    <div className="phone-input-wrapper" data-invalid={invalid ? "true" : undefined}>
      {label && (
        <label htmlFor={id}>
          {label} {labelHint && <span className="phone-input-hint">{labelHint}</span>}
        </label>
      )}
      {/* The country selector wraps the input in an element of its own, so React keeps to this one. */}
      <div>
        <input
          aria-describedby={message ? messageId : undefined}
          {...props}
          ref={attachPhone}
          id={id}
          type={type}
          defaultValue={value}
          aria-invalid={invalid || undefined}
          className={cn(className)}
          // React reports no change when the package has formatted the text meanwhile, but always an input.
          onInput={(event) => {
            if (writing.current) return;
            reported.current = null;
            onChange(event as unknown as ChangeEvent<HTMLInputElement>);
          }}
          onBlur={(event) => {
            const number = readNumber();
            if (number && number !== value) {
              reported.current = number;
              onChange({ target: { value: number } });
            }
            onBlur?.(event);
          }}
        />
      </div>
      {message && (
        <p id={messageId} role={errorText ? "alert" : undefined} className="phone-input-message">
          {message}
        </p>
      )}
    </div>
  );
}
