/*
 * Draws one labelled value of a shipment item and shares its class names, so that other goods
 * controls can have the same frame. The caller keeps the value and its handlers and passes them in
 * through `inputProps`.
 */
import type { ComponentPropsWithRef, ReactNode, Ref } from "react";
import { cn } from "#ui/foundation";

/** The frame of a goods field; a page sets `--goods-field` to make its rows denser. */
export const shipmentFrame = cn(
  "flex h-(--goods-field,62px) min-w-0 flex-col justify-center rounded-field border-2 bg-white px-2.5 transition-colors",
  "focus-within:border-trovela-navy hover:border-trovela-navy",
);
/**
 * Kept apart from the frame, so a control without an invalid state can set a border colour of its
 * own.
 */
export const shipmentFrameBorder = (invalid: boolean) => (invalid ? "border-field-error" : "border-trovela-creme");
export const shipmentCaption = "truncate text-[11px] text-trovela-grey leading-3.5";
export const shipmentInput =
  "w-full min-w-0 bg-transparent text-sm leading-5 outline-none placeholder:text-trovela-500 tabular-nums";

type ShipmentFieldProps = {
  label: string;
  /** What assistive technology reads instead of the short label. */
  ariaLabel?: string;
  /**
   * Stands before the input as plain text, for the part of a value that cannot be edited.
   */
  prefix?: ReactNode;
  unit?: string;
  invalid?: boolean;
  inputRef?: Ref<HTMLInputElement>;
  /**
   * Spread first, so the field's own ref, ARIA label, invalid state and class name replace those
   * given here.
   */
  inputProps: ComponentPropsWithRef<"input">;
  className?: string;
};

/** One value of an item in a frame of its own. */
export function ShipmentField({
  label,
  ariaLabel,
  prefix,
  unit,
  invalid = false,
  inputRef,
  inputProps,
  className,
}: ShipmentFieldProps) {
  // The label wraps the input, so a click anywhere in the frame focuses it without an id.
  return (
    <label className={cn(shipmentFrame, shipmentFrameBorder(invalid), "cursor-text", className)}>
      <span className={shipmentCaption} aria-hidden={ariaLabel ? true : undefined}>
        {label}
      </span>
      <span className="flex min-w-0 items-baseline gap-1 text-sm">
        {prefix && <span className="shrink-0 whitespace-nowrap text-trovela-grey tabular-nums">{prefix}</span>}
        <input
          {...inputProps}
          ref={inputRef}
          aria-label={ariaLabel}
          aria-invalid={invalid || undefined}
          className={shipmentInput}
        />
        {unit && <span className="shrink-0 text-trovela-grey text-xs">{unit}</span>}
      </span>
    </label>
  );
}
