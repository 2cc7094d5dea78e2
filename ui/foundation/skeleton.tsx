import type { ComponentPropsWithRef } from "react";
import { cn } from "./cn";

/** Stands where data will be; its class list gives it the size of that data. */
export function Skeleton({ className, ...props }: ComponentPropsWithRef<"div">) {
  return (
    <div
      {...props}
      className={cn("animate-pulse rounded-md bg-trovela-navy/10 motion-reduce:animate-none", className)}
    />
  );
}
