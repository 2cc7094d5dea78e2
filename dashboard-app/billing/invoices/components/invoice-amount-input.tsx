/*
 * Edits an amount of cents as text beside a euro sign. The caller owns the cents, and the typed
 * text covers them while the field is in use. Each valid entry is parsed and passed up at once. An
 * invalid one blocks the form and leaves the caller with the last valid amount.
 */
import { useState } from "react";
import { currencySymbol } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { formatInvoiceAmount, parseInvoiceAmount } from "../rules/invoice-amounts";
import { InvoiceInput } from "./invoice-input";

type InvoiceAmountInputProps = {
  cents: bigint;
  onChange: (cents: bigint) => void;
  label: string;
  required?: boolean;
  size?: "sm" | "lg";
  className?: string;
};

/** An amount to the cent. What somebody types stays as typed until he leaves the field. */
export function InvoiceAmountInput({
  cents,
  onChange,
  label,
  required = true,
  size = "sm",
  className,
}: InvoiceAmountInputProps) {
  const t = useTranslations("fleetInvoices");
  const locale = useLocale();
  // Null means that the formatted cents are shown. Without this text, each keystroke would be
  // overwritten by the formatted amount.
  const [typed, setTyped] = useState<string | null>(null);
  const amount = formatInvoiceAmount(cents);
  // German locales see a comma: "12.50" is shown as "12,50".
  const shown = locale.startsWith("de") ? amount.replace(".", ",") : amount;

  return (
    <span className={cn("relative block min-w-0", className)}>
      <InvoiceInput
        value={typed ?? shown}
        inputMode="decimal"
        autoComplete="off"
        required={required}
        aria-label={label}
        {...(typed?.trim() && !isAmount(typed) && { "aria-invalid": true })}
        className={cn("block pe-7 text-end tabular-nums", size === "lg" && "h-11 text-base")}
        onFocus={() => setTyped((text) => text ?? shown)}
        onChange={(event) => {
          const { currentTarget: input } = event;
          setTyped(input.value);
          // An optional field that is left blank counts as 0n and is not given to the parser.
          const isLeftOut = !required && input.value.trim() === "";
          const isValid = isLeftOut || isAmount(input.value);
          // The empty message clears an earlier error; otherwise the form would stay blocked after
          // a correction.
          input.setCustomValidity(isValid ? "" : t("invalidAmount"));
          if (isValid) onChange(isLeftOut ? 0n : parseInvoiceAmount(input.value));
        }}
        onBlur={(event) => {
          // Invalid text stays visible with its error, and a blank optional field stays blank
          // instead of turning into a formatted zero.
          const { validity, value } = event.currentTarget;
          if (validity.valid && value.trim()) setTyped(null);
        }}
      />
      <span
        aria-hidden="true"
        className="pointer-events-none absolute inset-y-0 end-3 flex items-center text-sm text-trovela-grey"
      >
        {currencySymbol("EUR", locale)}
      </span>
    </span>
  );
}

function isAmount(text: string): boolean {
  // Uses the same parser as the conversion, so check and result cannot disagree; a throw means
  // invalid.
  try {
    parseInvoiceAmount(text);
    return true;
  } catch {
    return false;
  }
}
