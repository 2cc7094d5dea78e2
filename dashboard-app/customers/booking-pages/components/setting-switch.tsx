/*
 * Joins a switch with its label and optional hint. The state stays with the parent, which gets the
 * new value through onChange.
 */
import { useId } from "react";
import { Switch } from "#ui/fields";

type SettingSwitchProps = {
  label: string;
  hint?: string;
  checked: boolean;
  disabled?: boolean;
  onChange: (checked: boolean) => void;
};

/** Something that a fleet switches on or off, said in words. */
export function SettingSwitch({ label, hint, checked, disabled = false, onChange }: SettingSwitchProps) {
  // Unique per instance, so several switches on one screen keep their labels and hints apart. The
  // switch refers to the hint's id only when a hint is rendered.
  const id = useId();
  return (
    <div className="flex items-center justify-between gap-4">
      <div className="min-w-0">
        <label htmlFor={id} className="block font-medium text-sm">
          {label}
        </label>
        {hint && (
          <p id={`${id}-hint`} className="text-trovela-grey text-xs">
            {hint}
          </p>
        )}
      </div>
      <Switch
        id={id}
        aria-describedby={hint ? `${id}-hint` : undefined}
        checked={checked}
        disabled={disabled}
        onCheckedChange={onChange}
      />
    </div>
  );
}
