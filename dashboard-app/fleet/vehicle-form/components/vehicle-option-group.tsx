import type { ReactNode } from "react";
import { Checkbox, RadioGroup, RadioGroupItem } from "#ui/fields";
import { cn } from "#ui/foundation";

type VehicleOptionGroupProps = {
  kind: "radio" | "checkbox";
  label: string;
  options: readonly { id: string; label: string }[];
  selected: readonly string[];
  onToggle: (id: string) => void;
  disabled?: boolean;
};

/** The container is the form: three in a row need more room than a drawer has for long German words. */
const grid = "grid grid-cols-2 gap-2 @xl:grid-cols-3";

/** Large buttons to tick: one of them, or any number. The chosen one of a single choice can be given up again. */
export function VehicleOptionGroup({ kind, label, options, selected, onToggle, disabled }: VehicleOptionGroupProps) {
  if (kind === "checkbox") {
    return (
      // biome-ignore lint/a11y/useSemanticElements: a fieldset brings a frame and a minimum width of its own.
      <div role="group" aria-label={label} className={grid}>
        {options.map(({ id, label: name }) => (
          <Option key={id} label={name} isChosen={selected.includes(id)} disabled={disabled}>
            <Checkbox checked={selected.includes(id)} disabled={disabled} onCheckedChange={() => onToggle(id)} />
          </Option>
        ))}
      </div>
    );
  }
  return (
    <RadioGroup
      aria-label={label}
      value={selected[0] ?? ""}
      onValueChange={onToggle}
      disabled={disabled}
      className={grid}
    >
      {options.map(({ id, label: name }) => (
        <Option key={id} label={name} isChosen={selected.includes(id)} disabled={disabled}>
          <RadioGroupItem value={id} onClick={() => selected.includes(id) && onToggle(id)} />
        </Option>
      ))}
    </RadioGroup>
  );
}

type OptionProps = { label: string; isChosen: boolean; disabled: boolean | undefined; children: ReactNode };

function Option({ label, isChosen, disabled, children }: OptionProps) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: it holds the control.
    <label
      className={cn(
        "flex min-h-10 items-center gap-2 rounded-lg border-2 px-2.5 py-1.5 text-sm leading-4.5 transition-colors",
        disabled ? "cursor-not-allowed opacity-50" : "cursor-pointer hover:border-trovela-navy",
        isChosen ? "border-trovela-navy" : "border-trovela-creme",
      )}
    >
      {children}
      <span className="min-w-0 hyphens-auto break-words">{label}</span>
    </label>
  );
}
