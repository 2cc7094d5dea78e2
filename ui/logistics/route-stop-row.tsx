import type { ReactNode } from "react";
import { cn } from "#ui/foundation";

type RouteStopRowProps = {
  index: ReactNode;
  address: string;
  name?: string | undefined;
  /** Joins the marker with that of the next row. */
  hasConnector?: boolean;
  /** For table cells. */
  compact?: boolean;
  size?: "md" | "sm";
};

/** One numbered stop of a route. For lists of orders and tours. @public */
export function RouteStopRow({
  index,
  address,
  name,
  hasConnector = false,
  compact = false,
  size = "md",
}: RouteStopRowProps) {
  const small = size === "sm";
  return (
    <div className="flex items-stretch gap-3">
      <div
        className={cn(
          "relative flex shrink-0 flex-col items-center text-trovela-navy",
          small ? "w-5" : "w-6",
          !compact && "my-2",
        )}
      >
        {hasConnector && <RouteStopConnector />}
        <span
          className={cn(
            "relative z-1 flex items-center justify-center rounded-full bg-trovela-navy font-semibold text-white tabular-nums",
            small ? "size-5 text-[11px]" : "size-6 text-xs",
          )}
        >
          {index}
        </span>
      </div>
      <div className={cn("min-w-0 flex-1", compact ? "py-0.5" : "py-2", small ? "text-[13px]" : "text-sm")}>
        {name && (
          <p title={name} className="truncate font-semibold text-trovela-navy">
            {name}
          </p>
        )}
        <p
          title={address || undefined}
          className={cn(compact && "truncate", name ? "text-muted-foreground" : "font-medium text-trovela-navy")}
        >
          {address || "—"}
        </p>
      </div>
    </div>
  );
}

/** The dashed line from one stop's marker down to the next one's. Its parent is a `relative` marker column. */
export function RouteStopConnector() {
  return (
    <span
      aria-hidden="true"
      className="absolute top-3 -bottom-5 left-1/2 -translate-x-1/2 border-current border-l-2 border-dashed opacity-60"
    />
  );
}
