/*
 * Draws a radio group whose options are whole cards that can be clicked. It keeps no state of its
 * own: a click only reports the id, and the highlight moves once the caller passes the new
 * `value`.
 */
import { RadioGroup, RadioGroupItem } from "#ui/fields";
import { cn, Label } from "#ui/foundation";

/**
 * The note shows only if the option itself is disabled, not when the whole group is.
 */
export type ChoiceCard<Id extends string> = { id: Id; label: string; disabled?: boolean; disabledNote?: string };

type ChoiceCardGroupProps<Id extends string> = {
  value: Id;
  onValueChange: (value: Id) => void;
  options: readonly ChoiceCard<Id>[];
  /**
   * Keeps element ids apart when two groups on a page offer the same options, since each label
   * finds its radio by id.
   */
  idPrefix: string;
  disabled?: boolean;
  className?: string;
  "aria-label"?: string;
};

/** One of a few ways, each on a card of its own. */
export function ChoiceCardGroup<Id extends string>({
  value,
  onValueChange,
  options,
  idPrefix,
  disabled = false,
  className,
  ...group
}: ChoiceCardGroupProps<Id>) {
  return (
    <RadioGroup
      {...group}
      value={value}
      disabled={disabled}
      className={className}
      onValueChange={(next) => {
        // Looking the value up among the options gives the callback a typed id and ignores a value
        // that matches none.
        const chosen = options.find(({ id }) => id === next);
        if (chosen) onValueChange(chosen.id);
      }}
    >
      {options.map((option) => {
        const id = `${idPrefix}-${option.id}`;
        const isOff = disabled || option.disabled === true;
        return (
          <Label
            key={option.id}
            htmlFor={id}
            className={cn(
              "flex min-h-11 items-center gap-3 rounded-lg border px-4 py-2.5 font-medium text-sm transition-colors",
              option.id === value ? "border-trovela-navy bg-trovela-surface" : "border-trovela-creme bg-white",
              isOff ? "cursor-not-allowed text-trovela-grey" : "cursor-pointer hover:border-trovela-navy",
            )}
          >
            <RadioGroupItem id={id} value={option.id} disabled={isOff} />
            <span className="min-w-0 flex-1">{option.label}</span>
            {option.disabled && option.disabledNote && (
              <span className="font-normal text-trovela-grey text-xs">{option.disabledNote}</span>
            )}
          </Label>
        );
      })}
    </RadioGroup>
  );
}
