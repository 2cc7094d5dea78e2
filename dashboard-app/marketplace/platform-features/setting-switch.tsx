/*
 * Draws a labelled switch with a hint and keeps no state: `checked` comes from the caller, and a
 * click only reports the wanted value.
 */
import { useId } from "react";
import { Switch } from "#ui/fields";

type SettingSwitchProps = {
  label: string;
  hint: string;
  checked: boolean;
  disabled: boolean;
  onChange: (isOn: boolean) => void;
};

/** One choice with what it means. */
export function SettingSwitch({ label, hint, checked, disabled, onChange }: SettingSwitchProps) {
  // One generated id links label, hint and switch, and stays distinct when several switches share
  // a page.
  const id = useId();
  return (
    <div className="flex items-center gap-6 p-4">
      <div className="min-w-0 flex-1">
        <label htmlFor={id} className="font-medium text-sm">
          {label}
        </label>
        <p id={`${id}-hint`} className="text-sm text-trovela-grey">
          {hint}
        </p>
      </div>
      <Switch
        id={id}
        aria-describedby={`${id}-hint`}
        checked={checked}
        disabled={disabled}
        onCheckedChange={onChange}
      />
    </div>
  );
}
