/*
 * Shows a few options as a row of pill-shaped radio buttons, of which one can be chosen. The
 * choice is held by the parent, which gets the new value through onChange and passes it back in.
 */
import { Radio } from "@base-ui/react/radio";
import { useId } from "react";
import { RadioGroup } from "#ui/fields";
import { cn } from "#ui/foundation";

type FleetSetupChoiceGroupProps<Value extends string> = {
  label: string;
  /** The question stands above the group already. */
  isLabelHidden?: boolean;
  options: readonly { value: Value; label: string }[];
  /**
   * Undefined means not answered yet; the group receives null for it, an explicit value for
   * nothing chosen.
   */
  value: Value | undefined;
  disabled?: boolean;
  onChange: (value: Value) => void;
};

/** One answer out of a few short ones. */
export function FleetSetupChoiceGroup<Value extends string>({
  label,
  isLabelHidden = false,
  options,
  value,
  disabled,
  onChange,
}: FleetSetupChoiceGroupProps<Value>) {
  // Names the group for screen readers. A hidden label is therefore still rendered, just out of
  // sight.
  const labelId = useId();
  return (
    <div className="flex flex-col gap-3">
      <p id={labelId} className={cn("font-medium text-sm", isLabelHidden && "sr-only")}>
        {label}
      </p>
      <RadioGroup
        aria-labelledby={labelId}
        value={value ?? null}
        disabled={disabled}
        className="flex flex-wrap gap-2"
        onValueChange={(chosen) => {
          // Finding the option again turns the loosely typed value of the radio group back into
          // Value without a cast; a value that matches no option is ignored.
          const option = options.find((entry) => entry.value === chosen);
          if (option) onChange(option.value);
        }}
      >
        {options.map((option) => (
          <Radio.Root
            key={option.value}
            value={option.value}
            className={cn(
              "flex h-11 cursor-pointer items-center rounded-full border-2 border-trovela-creme bg-white px-5 font-medium text-sm",
              "outline-none transition-colors hover:border-trovela-navy focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-offset-2",
              "data-checked:border-trovela-navy data-checked:bg-trovela-navy data-checked:text-white",
              "data-disabled:cursor-not-allowed data-disabled:opacity-50",
            )}
          >
            {option.label}
          </Radio.Root>
        ))}
      </RadioGroup>
    </div>
  );
}
