/*
 * Renders a textarea as the control of a Base UI field, with a caller's classes merged into the
 * default look.
 */
import { Field } from "@base-ui/react/field";
import type { ComponentPropsWithRef } from "react";
import { cn } from "./cn";

/** A longer text. A field around it ties itself to it. */
export function Textarea({ className, ...props }: ComponentPropsWithRef<"textarea">) {
  // `id` and `value` go to the control as well as to the textarea, so that both work with the same
  // ones.
  return (
    <Field.Control
      id={props.id}
      value={props.value}
      render={
        <textarea
          {...props}
          className={cn(
            "min-h-30 w-full rounded-field border border-trovela-creme bg-white px-3 py-2.5 text-base outline-none",
            "transition-colors placeholder:text-trovela-grey enabled:hover:border-trovela-navy focus:border-trovela-navy",
            "disabled:cursor-not-allowed disabled:opacity-50",
            className,
          )}
        />
      }
    />
  );
}
