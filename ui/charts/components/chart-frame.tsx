import type { ReactNode } from "react";
import { cn } from "#ui/foundation";

/** The box around a chart and its legend; its text color is that of axes and grid. */
export function ChartFrame({ className, children }: { className?: string; children: ReactNode }) {
  return <div className={cn("relative w-full font-sans text-trovela-navy", className)}>{children}</div>;
}
