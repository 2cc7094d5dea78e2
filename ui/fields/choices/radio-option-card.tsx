/*
 * Makes a bordered card out of a radio button, a label and an optional description. The card is
 * itself the label element of the button, so a click anywhere on it chooses the option.
 */
import { type ReactNode, useId } from "react";
import { cn, Label } from "#ui/foundation";
import { RadioGroupItem } from "./radio-group";

export type RadioOptionCardProps = {
  /**
   * Reported by the surrounding group when this card is chosen.
   */
  value: string;
  label: ReactNode;
  description?: ReactNode;
  /** Whether the surrounding group has this value. */
  selected: boolean;
  disabled?: boolean;
};

/** A whole card that is one option of a radio group. */
export function RadioOptionCard({ value, label, description, selected, disabled = false }: RadioOptionCardProps) {
  // Unique for each card, so several groups on a page do not mix up their labels.
  const id = useId();
  // Names the button by this part alone; otherwise the description, which also stands inside the
  // label element, would be read as part of the name.
  const labelId = `${id}-label`;
  const descriptionId = `${id}-description`;
  return (
    <Label
      htmlFor={id}
      className={cn(
        "flex items-start gap-3 rounded-xl border p-4 leading-normal transition-colors",
        disabled ? "cursor-not-allowed opacity-60" : "cursor-pointer",
        selected
          ? "border-trovela-navy bg-trovela-surface"
          : ["border-trovela-creme bg-white", !disabled && "hover:border-trovela-navy/40"],
      )}
    >
      <RadioGroupItem
        id={id}
        value={value}
        disabled={disabled}
        className="mt-0.5"
        aria-labelledby={labelId}
        aria-describedby={description ? descriptionId : undefined}
      />
      <span className="flex min-w-0 flex-col">
        <span id={labelId} className="block font-semibold text-sm text-trovela-navy">
          {label}
        </span>
        {description && (
          <span id={descriptionId} className="mt-1 block font-normal text-trovela-grey text-xs">
            {description}
          </span>
        )}
      </span>
    </Label>
  );
}
