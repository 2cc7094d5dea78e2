/*
 * Draws a short label as a span, with its colors taken from a named variant.
 */
import { cva, type VariantProps } from "class-variance-authority";
import type { ComponentPropsWithRef } from "react";
import { cn } from "./cn";

/**
 * The base sets the border's width and each variant its color, so filled badges with a transparent
 * border stay as large as outlined ones. Icons are sized only as direct children of the badge.
 */
const badgeVariants = cva(
  [
    "inline-flex h-5.5 shrink-0 items-center gap-1 whitespace-nowrap rounded-md border px-2",
    "font-semibold text-xs leading-none tracking-normal [&>svg]:size-3 [&>svg]:shrink-0",
  ],
  {
    variants: {
      variant: {
        default: "border-transparent bg-trovela-navy text-white",
        secondary: "border-transparent bg-trovela-creme text-trovela-navy",
        outline: "border-trovela-creme-dark bg-white text-trovela-grey",
        success: "border-green-border bg-green-bg text-green-text",
        warning: "border-amber-border bg-amber-bg text-amber-text",
        info: "border-blue-border bg-blue-bg text-blue-text",
        destructive: "border-red-border bg-red-bg text-red-text",
      },
    },
    defaultVariants: { variant: "default" },
  },
);

export type BadgeProps = ComponentPropsWithRef<"span"> & VariantProps<typeof badgeVariants>;

/** The state of a record in a word or two. */
export function Badge({ variant, className, ...props }: BadgeProps) {
  // The caller's classes come last and win the merge: `px-3` replaces the `px-2` of the base.
  return <span {...props} className={cn(badgeVariants({ variant }), className)} />;
}
