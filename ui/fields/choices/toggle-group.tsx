/*
 * Narrows a headless toggle group, which deals in arrays of pressed values, to a single choice
 * given and reported as one string. The value is wrapped on its way in and unwrapped on its way
 * out, while the items are plain toggles styled by their pressed state.
 */
import { Toggle } from "@base-ui/react/toggle";
import { ToggleGroup as HeadlessToggleGroup } from "@base-ui/react/toggle-group";
import { cn, type HeadlessProps } from "#ui/foundation";

/**
 * The array-based props are replaced by string ones, and multiple is dropped because the
 * unwrapping reads just the first entry.
 */
export type ToggleGroupProps = Omit<
  HeadlessProps<typeof HeadlessToggleGroup>,
  "value" | "defaultValue" | "onValueChange" | "multiple"
> & {
  value?: string | null | undefined;
  defaultValue?: string | null | undefined;
  onValueChange?: ((value: string) => void) | undefined;
};

/** One of a few short choices side by side, such as the views of a report. One stays pressed. */
export function ToggleGroup({ value, defaultValue, onValueChange, className, ...props }: ToggleGroupProps) {
  return (
    <HeadlessToggleGroup
      {...props}
      value={value == null ? undefined : [value]}
      defaultValue={defaultValue == null ? undefined : [defaultValue]}
      onValueChange={
        onValueChange &&
        (([pressed]) => {
          // Pressing the pressed item again gives an empty array, so the caller hears nothing and
          // a controlled group keeps its value.
          if (pressed !== undefined) onValueChange(String(pressed));
        })
      }
      className={cn("inline-flex gap-1 rounded-lg bg-trovela-creme p-1", className)}
    />
  );
}

export function ToggleGroupItem({ className, ...props }: HeadlessProps<typeof Toggle>) {
  return (
    <Toggle
      {...props}
      className={cn(
        "inline-flex items-center justify-center rounded-md px-3 py-1.5 font-medium text-sm text-trovela-grey",
        "outline-none transition-all focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-offset-2",
        "data-disabled:pointer-events-none data-disabled:opacity-50",
        "data-pressed:bg-white data-pressed:text-trovela-navy data-pressed:shadow-sm",
        className,
      )}
    />
  );
}
