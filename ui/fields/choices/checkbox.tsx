/*
 * Draws a checkbox over the headless one of Base UI, which keeps the state and reports it as data
 * attributes. The styles read those attributes, so no state is held here.
 */
import { Checkbox as HeadlessCheckbox } from "@base-ui/react/checkbox";
import { cn, type HeadlessProps } from "#ui/foundation";

/**
 * The root is a named group, so the two paths in the drawing can follow its indeterminate state:
 * the tick gives way to a dash. The indicator stays mounted while unchecked, or it would vanish
 * before it could shrink and fade out.
 */
export function Checkbox({ className, ...props }: HeadlessProps<typeof HeadlessCheckbox.Root>) {
  return (
    <HeadlessCheckbox.Root
      {...props}
      className={cn(
        "group/checkbox peer inline-flex size-4.5 shrink-0 rounded-[5px] border-2 border-border bg-background",
        "text-primary-foreground outline-none transition-colors not-data-disabled:hover:border-primary",
        "focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-offset-2",
        "data-disabled:cursor-not-allowed data-disabled:opacity-50",
        "data-checked:border-primary data-checked:bg-primary",
        "data-indeterminate:border-primary data-indeterminate:bg-primary",
        className,
      )}
    >
      <HeadlessCheckbox.Indicator
        keepMounted
        className={cn(
          "flex size-full items-center justify-center text-current transition-[scale,opacity] ease-out",
          "duration-(--motion-popup) data-unchecked:scale-50 data-unchecked:opacity-0",
        )}
      >
        <svg aria-hidden="true" viewBox="0 0 12 12" className="size-3 shrink-0 fill-none stroke-2 stroke-current">
          <path d="M2.5 6.5 5 9l4.5-5.5" className="group-data-indeterminate/checkbox:hidden" />
          <path d="M2.5 6h7" className="hidden group-data-indeterminate/checkbox:block" />
        </svg>
      </HeadlessCheckbox.Indicator>
    </HeadlessCheckbox.Root>
  );
}
