import "intl-tel-input/styles";
import "./phone-input.css";
import intlTelInput, { type Iti } from "intl-tel-input";
import { ar, bg, bs, de, en, et, hr, lt, lv, pl, ro, ru, tr, uk } from "intl-tel-input/locale";
import { type ChangeEvent, type ComponentPropsWithoutRef, type ReactNode, useEffect, useRef } from "react";
import { useLocale } from "#ui/environment";
import { cn } from "#ui/foundation";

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

// Serbian is written in Latin letters here, for which the selector's Croatian words serve.
const selectorTexts = { ar, bg, bs, de, en, et, hr, lt, lv, pl, ro, ru, "sr-Latn": hr, tr, uk };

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
  const locale = useLocale();
  const input = useRef<HTMLInputElement>(null);
  const phone = useRef<Iti>(null);
  const initialLocale = useRef(locale);
  const callerInvalid = props["aria-invalid"] === true || props["aria-invalid"] === "true";
  const invalid = Boolean(errorText) || callerInvalid;
  const message = errorText || helperText;
  const messageId = `${id}-helper`;

  useEffect(() => {
    if (!input.current) return;
    const texts = selectorTexts[initialLocale.current as keyof typeof selectorTexts] ?? en;
    const instance = intlTelInput(input.current, {
      initialCountry: "de",
      countryOrder: ["de", "at", "ch", "nl", "us", "gb"],
      placeholderNumberPolicy: "OFF",
      numberDisplayFormat: "NATIONAL",
      separateDialCode: false,
      strictMode: false,
      countryNameLocale: initialLocale.current,
      uiTranslations: texts,
      loadUtils: () => import("intl-tel-input/utils"),
    });
    phone.current = instance;
    return () => {
      phone.current = null;
      instance.destroy();
    };
  }, []);

  useEffect(() => {
    if (phone.current && input.current && value !== input.current.value) phone.current.setNumber(value);
  }, [value]);

  return (
    <div className="phone-input-wrapper" data-invalid={invalid ? "true" : undefined}>
      {label && (
        <label htmlFor={id}>
          {label}
          {labelHint && <span className="phone-input-hint">{labelHint}</span>}
        </label>
      )}
      {/* The country selector wraps the input in an element of its own, so React keeps to this one. */}
      <div>
        <input
          aria-describedby={message ? messageId : undefined}
          {...props}
          ref={input}
          id={id}
          type={type}
          defaultValue={value}
          aria-invalid={invalid || undefined}
          className={cn(className)}
          onChange={onChange}
          onBlur={(event) => {
            const number = intlTelInput.utils && phone.current?.getNumber();
            if (number && number !== value) onChange({ target: { value: number } });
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
