/*
 * Styles plain elements as the parts of a card, which share no state and are put together by the
 * caller. Each passes its properties on and merges the caller's classes last.
 */
import type { ComponentPropsWithRef } from "react";
import { cn } from "./cn";

export function Card({ className, ...props }: ComponentPropsWithRef<"div">) {
  return (
    <div
      {...props}
      className={cn("rounded-lg border border-trovela-creme bg-card text-card-foreground shadow-xs", className)}
    />
  );
}

export function CardHeader({ className, ...props }: ComponentPropsWithRef<"div">) {
  return <div {...props} className={cn("flex flex-col gap-1.5 p-6", className)} />;
}

export function CardTitle({ className, children, ...props }: ComponentPropsWithRef<"h3">) {
  return (
    <h3 {...props} className={cn("font-semibold text-2xl leading-none tracking-tight", className)}>
      {children}
    </h3>
  );
}

export function CardDescription({ className, ...props }: ComponentPropsWithRef<"p">) {
  return <p {...props} className={cn("text-muted-foreground text-sm", className)} />;
}

/**
 * Has no top padding because the header above already ends with its own. A caller's `p-4` replaces
 * both classes and so brings the top padding back.
 */
export function CardContent({ className, ...props }: ComponentPropsWithRef<"div">) {
  return <div {...props} className={cn("p-6 pt-0", className)} />;
}
