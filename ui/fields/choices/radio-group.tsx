/*
 * Styles the radio group and radio button of Base UI. The group holds the value, and its items
 * take their checked state from it, which the styles read from data attributes.
 */
import { Radio } from "@base-ui/react/radio";
import { RadioGroup as HeadlessRadioGroup } from "@base-ui/react/radio-group";
import { cn, type HeadlessProps } from "#ui/foundation";

export type RadioGroupProps = Omit<HeadlessProps<typeof HeadlessRadioGroup>, "onValueChange"> & {
  /**
   * Receives text whatever type the item's value had: an item with the value 1 reports "1".
   * Without a handler, none is passed on.
   */
  onValueChange?: ((value: string) => void) | undefined;
};

export function RadioGroup({ className, onValueChange, ...props }: RadioGroupProps) {
  return (
    <HeadlessRadioGroup
      {...props}
      onValueChange={onValueChange && ((value) => onValueChange(String(value)))}
      className={cn("grid gap-2", className)}
    />
  );
}

/**
 * Has to stand inside a group. The dot is hidden by style while unchecked.
 */
export function RadioGroupItem({ className, ...props }: HeadlessProps<typeof Radio.Root>) {
  return (
    <Radio.Root
      {...props}
      className={cn(
        "peer inline-flex size-4 shrink-0 items-center justify-center rounded-full border border-primary text-primary",
        "outline-none focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-offset-2",
        "data-checked:bg-primary data-disabled:cursor-not-allowed data-disabled:opacity-50",
        className,
      )}
    >
      <Radio.Indicator className="flex items-center justify-center data-unchecked:hidden">
        <span className="size-2.5 rounded-full border-2 border-current bg-white" />
      </Radio.Indicator>
    </Radio.Root>
  );
}
