import "./phone-input.css";
import intlTelInput from "intl-tel-input";
import { type ChangeEvent, type ComponentPropsWithoutRef, type ReactNode, useEffect, useRef } from "react";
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
  useEffect(() => {
    if (!attached || value === attached.input.value || value === reported.current) return;
    writing.current = true;
    attached.phone.setNumber(value);
    writing.current = false;
  }, [attached, value]);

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
            const number = intlTelInput.utils && attached?.phone.getNumber();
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
