/*
 * Gives the panel of Base UI's collapsible a sliding height and passes root and trigger on
 * unchanged.
 */
import { Collapsible as HeadlessCollapsible } from "@base-ui/react/collapsible";
import { cn } from "./cn";
import type { HeadlessProps } from "./headless";

export const Collapsible = HeadlessCollapsible.Root;
export const CollapsibleTrigger = HeadlessCollapsible.Trigger;

/**
 * The caller's classes land on the sliding element itself, so vertical padding belongs on a child,
 * or the panel cannot close to 0.
 */
export function CollapsibleContent({ className, ...props }: HeadlessProps<typeof HeadlessCollapsible.Panel>) {
  return (
    <HeadlessCollapsible.Panel
      {...props}
      className={cn(
        "h-(--collapsible-panel-height) overflow-hidden transition-[height] duration-(--motion-drawer) ease-out",
        "data-ending-style:h-0 data-starting-style:h-0",
        className,
      )}
    />
  );
}
