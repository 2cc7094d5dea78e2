import { NumberField } from "@base-ui/react/number-field";
import type { ReactNode, Ref } from "react";
import { useLocale } from "#ui/environment";
import { cn, Input, type InputProps } from "#ui/foundation";

export type NumberInputProps = Pick<
  InputProps,
  "label" | "labelHint" | "helperText" | "errorText" | "size" | "placeholder" | "className" | "aria-label" | "onBlur"
> & {
  id?: string;
  name?: string;
  value: number | null;
  onValueChange: (value: number | null) => void;
  min?: number;
  max?: number;
  step?: number;
  required?: boolean;
  disabled?: boolean;
  /** Stands at the end of the field, such as "kg". */
  unit?: string;
  format?: Intl.NumberFormatOptions;
  inputRef?: Ref<HTMLInputElement>;
};

/** A number, written and read as the user's language does. */
export function NumberInput({
  id,
  name,
  value,
  onValueChange,
  min,
  max,
  step,
  required,
  disabled,
  unit,
  format,
  inputRef,
  label,
  className,
  ...field
}: NumberInputProps) {
  const locale = useLocale();
  return (
    <NumberField.Root
      id={id}
      name={name}
      value={value}
      onValueChange={(next) => onValueChange(next)}
      min={min}
      max={max}
      step={step}
      required={required}
      disabled={disabled}
      format={format}
      locale={locale}
    >
      <NumberField.Input
        ref={inputRef}
        inputMode="decimal"
        render={
          <Input
            {...field}
            label={label && <LabelWithUnit unit={unit}>{label}</LabelWithUnit>}
            endIcon={unit && <span className="text-trovela-grey text-xs">{unit}</span>}
            className={cn("tabular-nums", className)}
            {...(unit && { style: { paddingInlineEnd: `calc(${unit.length}ch + 1.25rem)` } })}
          />
        }
      />
    </NumberField.Root>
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
