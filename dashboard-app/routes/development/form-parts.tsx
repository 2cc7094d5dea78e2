/*
 * Thin styled wrappers for form fields, plus a dividing line. Each passes its props on and hands
 * the caller's `className` to `cn` after its own classes.
 */
import type { ComponentPropsWithRef } from "react";
import { cn, Label } from "#ui/foundation";

export const FormItem = ({ className, ...props }: ComponentPropsWithRef<"div">) => (
  <div {...props} className={cn("flex flex-col gap-1.5", className)} />
);

export const FormLabel = ({ className, ...props }: ComponentPropsWithRef<"label">) => (
  <Label {...props} className={cn("font-medium text-sm", className)} />
);

export const FormDescription = ({ className, ...props }: ComponentPropsWithRef<"p">) => (
  <p {...props} className={cn("text-sm text-trovela-grey", className)} />
);

export const FormMessage = ({ className, ...props }: ComponentPropsWithRef<"p">) => (
  <p {...props} className={cn("font-medium text-destructive text-sm", className)} />
);

/**
 * Purely visual, hence hidden from assistive technology. The vertical form gets its height from
 * `self-stretch`, so it needs a flex or grid parent.
 */
export const Separator = ({ vertical = false }: { vertical?: boolean }) => (
  <div aria-hidden="true" className={cn("shrink-0 bg-border", vertical ? "w-px self-stretch" : "h-px w-full")} />
);
