/*
 * Draws a label that dims with its control, provided the control is an earlier sibling with the
 * class `peer`; a control nested inside the label does not trigger it.
 */
import type { ComponentPropsWithRef } from "react";
import { cn } from "./cn";

export function Label({ className, ...props }: ComponentPropsWithRef<"label">) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: callers bind it through htmlFor or their children.
    <label
      {...props}
      className={cn(
        "font-medium text-base leading-none",
        "peer-disabled:cursor-not-allowed peer-disabled:opacity-70",
        "peer-data-disabled:cursor-not-allowed peer-data-disabled:opacity-70",
        className,
      )}
    />
  );
}
