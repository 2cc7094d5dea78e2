import { LoaderCircle, type LucideProps } from "lucide-react";
import { cn } from "./cn";

/** Turns while something is under way. The words beside it say what. */
export function Spinner({ className, ...props }: LucideProps) {
  return (
    <LoaderCircle
      aria-hidden="true"
      {...props}
      className={cn("size-4 shrink-0 animate-spin motion-reduce:animate-none", className)}
    />
  );
}
