/*
 * Draws a radio group as cards and reports the chosen value. The parent holds the value, so a card
 * looks selected only once the parent passes it back.
 */
import type { ReactNode } from "react";
import { RadioGroup, RadioOptionCard } from "#ui/fields";
import { cn } from "#ui/foundation";

type OptionCardsProps<Value extends string> = {
  labelledBy: string;
  value: Value;
  options: readonly { value: Value; label: ReactNode; description?: ReactNode; disabled?: boolean }[];
  disabled?: boolean;
  className?: string;
  onChoose: (value: Value) => void;
};

/** A few ways to go, each explained on a card. */
export function OptionCards<Value extends string>(props: OptionCardsProps<Value>) {
  // Disabling the group disables every card, while an option can also be disabled alone.
  const { labelledBy, value, options, disabled = false, className, onChoose } = props;
  return (
    <RadioGroup
      aria-labelledby={labelledBy}
      value={value}
      disabled={disabled}
      onValueChange={(chosen) => {
        // Looking the value up in the options gives it back as a Value without a cast, and ignores
        // one that matches no option.
        const option = options.find((candidate) => candidate.value === chosen);
        if (option) onChoose(option.value);
      }}
      className={cn("gap-3 @3xl:auto-cols-fr @3xl:grid-flow-col", className)}
    >
      {options.map((option) => (
        <RadioOptionCard
          key={option.value}
          {...option}
          selected={option.value === value}
          disabled={disabled || option.disabled === true}
        />
      ))}
    </RadioGroup>
  );
}
