import type { KeyboardEvent, ReactNode, Ref } from "react";
import { plainNumber } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { cn, Input, type InputProps } from "#ui/foundation";
import { useTypedText } from "./use-typed-text";

export type NumberInputProps = Pick<
  InputProps,
  "label" | "labelHint" | "helperText" | "errorText" | "size" | "placeholder" | "className" | "aria-label" | "onBlur"
> & {
  id?: string;
  value: number | null;
  onValueChange: (value: number | null) => void;
  min?: number;
  max?: number;
  /** What the arrow keys add and take away. */
  step?: number;
  required?: boolean;
  disabled?: boolean;
  /** Stands at the end of the field, such as "kg". */
  unit?: string;
  format?: Intl.NumberFormatOptions;
  inputRef?: Ref<HTMLInputElement>;
  /** A text that is no number counts as none, and goes when the field is left. */
  mayBeUnread?: boolean;
};

/** A number, written as the user's language does. It stays as somebody types it until he leaves the field. */
export function NumberInput({
  value,
  onValueChange,
  min = Number.NEGATIVE_INFINITY,
  max = Number.POSITIVE_INFINITY,
  step = 1,
  unit,
  format,
  inputRef,
  mayBeUnread = false,
  label,
  className,
  errorText,
  onBlur,
  ...field
}: NumberInputProps) {
  const t = useTranslations("fleetInvoices");
  const locale = useLocale();
  const typed = useTypedText(value);
  // Has to be known before the first text is read.
  const decimals = format?.minimumFractionDigits;
  // Without thousands in it, the text means the same after a digit is taken away.
  const written = value === null ? "" : value.toLocaleString(locale, { ...format, useGrouping: false });
  const text = typed.text ?? written;
  const isNumber = numberIn(text) !== null;
  const isUnread = typed.text !== undefined && text.trim() !== "" && read(text) === null && (isNumber || !mayBeUnread);

  function round(number: number): number {
    return Number(number.toFixed(format?.maximumFractionDigits ?? 10));
  }

  /** What the text says, also outside the limits. */
  function numberIn(entry: string): number | null {
    const plain = plainNumber(entry, format?.maximumFractionDigits === 0 || (max >= 1000 && locale));
    // "1.234" is no amount with cents. It may have been meant as a thousand.
    const isTooExact = Number(plain?.split(".")[1]?.length) > (decimals || Infinity);
    return plain === undefined || isTooExact ? null : round(Number(plain));
  }

  function read(entry: string): number | null {
    const number = numberIn(entry);
    return number !== null && number >= min && number <= max ? number : null;
  }

  function problem(): string {
    if (isNumber && Number.isFinite(min) && Number.isFinite(max)) {
      return t("outsideRange", { min: min.toLocaleString(locale), max: max.toLocaleString(locale) });
    }
    return t(decimals ? "invalidAmount" : "invalidNumber");
  }

  function pressKey(event: KeyboardEvent): void {
    if (event.key === "Enter" && isUnread) typed.leave(isUnread);
    const direction = { ArrowUp: 1, ArrowDown: -1 }[event.key];
    if (!direction) return;
    event.preventDefault();
    typed.leave(false);
    onValueChange(Math.min(Math.max(round((value ?? 0) + direction * step), min), max));
  }

  return (
    <Input
      {...field}
      ref={inputRef}
      inputMode="decimal"
      autoComplete="off"
      value={text}
      onChange={({ currentTarget }) => {
        typed.type(currentTarget.value);
        onValueChange(read(currentTarget.value));
      }}
      onKeyDown={pressKey}
      onBlur={(event) => {
        typed.leave(isUnread);
        onBlur?.(event);
      }}
      errorText={errorText || (isUnread && typed.isLeft && problem())}
      aria-invalid={isUnread || undefined}
      data-unread={isUnread || undefined}
      label={label && <LabelWithUnit unit={unit}>{label}</LabelWithUnit>}
      endIcon={unit && <span className="text-trovela-grey text-xs">{unit}</span>}
      className={cn("tabular-nums", className)}
      {...(unit && { style: { paddingInlineEnd: `calc(${unit.length}ch + 1.25rem)` } })}
    />
  );
}

/** The unit in the field is a picture to a screen reader, so the label speaks it. */
function LabelWithUnit({ unit, children }: { unit: string | undefined; children: ReactNode }) {
  return (
    <>
      {children}
      {unit && <span className="sr-only"> ({unit})</span>}
    </>
  );
}
