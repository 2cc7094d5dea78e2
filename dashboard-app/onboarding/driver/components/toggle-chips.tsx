/*
 * Renders a labelled group of buttons of which any number can be pressed. The parent owns the
 * selection: a click computes the complete new list and hands it over, and the buttons change once
 * that list comes back as `value`. An error text takes the place of the hint, and the group's
 * description points to whichever of the two is shown.
 */
import { useId } from "react";
import { cn } from "#ui/foundation";

type ToggleChipsProps<Value extends string> = {
  id?: string;
  label: string;
  hint?: string;
  errorText?: string | undefined;
  options: readonly { value: Value; label: string }[];
  value: readonly Value[];
  disabled?: boolean;
  /** The chosen values, in the order of the options. */
  onChange: (value: Value[]) => void;
};

/** Any of a few short choices. */
export function ToggleChips<Value extends string>({
  id,
  label,
  hint,
  errorText,
  options,
  value,
  disabled,
  onChange,
}: ToggleChipsProps<Value>) {
  const ownId = useId();
  // A given id lets other code find and focus the group, which accepts focus by script but isn't a
  // tab stop. The ids of the hint and the error are derived from it.
  const groupId = id ?? ownId;
  // Keeps an option when exactly one of two things holds: it was chosen, or it is the one toggled.
  // With options a, b, c and c chosen, toggling a gives a and c; toggling a again leaves c. Since
  // the result is built from the options, a chosen value that is no longer offered drops out with
  // the next click.
  const toggle = (toggled: Value) =>
    onChange(
      options.flatMap((option) => (value.includes(option.value) !== (option.value === toggled) ? [option.value] : [])),
    );
  return (
    <fieldset
      id={groupId}
      tabIndex={-1}
      aria-describedby={errorText ? `${groupId}-error` : hint && `${groupId}-hint`}
      className="flex flex-col gap-2 outline-none"
    >
      <legend className="mb-2 font-medium text-label">{label}</legend>
      <div className="flex flex-wrap gap-2">
        {options.map((option) => {
          const isPressed = value.includes(option.value);
          return (
            <button
              key={option.value}
              type="button"
              aria-pressed={isPressed}
              disabled={disabled}
              onClick={() => toggle(option.value)}
              className={cn(
                "h-10 min-w-12 rounded-lg border px-3 font-medium text-sm outline-none transition-colors",
                "focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-offset-2 disabled:opacity-50",
                isPressed
                  ? "border-trovela-navy bg-trovela-navy text-white"
                  : "border-trovela-creme-dark bg-white enabled:hover:border-trovela-navy",
              )}
            >
              {option.label}
            </button>
          );
        })}
      </div>
      {errorText ? (
        <p id={`${groupId}-error`} role="alert" className="text-destructive text-sm">
          {errorText}
        </p>
      ) : (
        hint && (
          <p id={`${groupId}-hint`} className="text-sm text-trovela-grey">
            {hint}
          </p>
        )
      )}
    </fieldset>
  );
}
