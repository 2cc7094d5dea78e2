import { Progress as HeadlessProgress } from "@base-ui/react/progress";
import { cn } from "./cn";
import type { HeadlessProps } from "./headless";

export type ProgressProps = Omit<HeadlessProps<typeof HeadlessProgress.Root>, "value" | "children"> & {
  /** In percent; null while nobody knows how far it is. */
  value: number | null;
  "aria-label": string;
  /** The color of the filled part, `bg-green-progress` for example. */
  indicatorClassName?: string;
};

/** How far something is. `className` sets another height. */
export function Progress({ value, className, indicatorClassName, ...props }: ProgressProps) {
  return (
    <HeadlessProgress.Root {...props} value={value === null ? null : Math.min(100, Math.max(0, value))}>
      <HeadlessProgress.Track className={cn("h-1.5 w-full overflow-hidden rounded-full bg-trovela-creme", className)}>
        <HeadlessProgress.Indicator
          className={cn(
            "h-full rounded-full bg-trovela-navy transition-[width] duration-(--motion-panel)",
            "data-indeterminate:w-1/3 data-indeterminate:animate-pulse motion-reduce:animate-none",
            indicatorClassName,
          )}
        />
      </HeadlessProgress.Track>
    </HeadlessProgress.Root>
  );
}
