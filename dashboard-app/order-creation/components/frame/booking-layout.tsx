import type { ReactNode } from "react";
import { cn, keepClear } from "#ui/foundation";

type BookingLayoutProps = {
  children: ReactNode;
  /** Always in view: the price and the way on. */
  footer?: ReactNode;
  map?: ReactNode;
  /** On phones the map waits until it has something to show. */
  isMapEmpty?: boolean;
  className?: string;
  contentClassName?: string;
  /** A panel beside another page shows how far its form reaches. */
  panel?: boolean;
};

const VIEWPORT_HEIGHT = "lg:h-(--booking-viewport-height,calc(100dvh-var(--dashboard-header-height,64px)))";

/** The form on the left, the map on the right, and the next step below the form. */
export function BookingLayout({
  children,
  footer,
  map,
  isMapEmpty = false,
  className,
  contentClassName,
  panel = false,
}: BookingLayoutProps) {
  return (
    <div
      className={cn(
        "flex min-h-0 flex-col",
        map ? ["lg:grid lg:grid-cols-2 lg:grid-rows-[minmax(0,1fr)_auto]", VIEWPORT_HEIGHT] : "h-full",
        className,
      )}
    >
      <div
        className={cn(
          "min-h-0 flex-1 overscroll-contain lg:overflow-y-auto",
          panel ? "thin-scrollbar overflow-y-auto" : "lg:[scrollbar-width:none]",
          contentClassName,
        )}
      >
        {children}
      </div>
      {map && (
        <div className={cn("relative min-w-0 max-lg:order-first lg:row-span-2", isMapEmpty && "max-lg:hidden")}>
          {map}
        </div>
      )}
      {footer && (
        <div
          ref={keepClear}
          data-page-foot=""
          className="sticky bottom-0 z-10 border-trovela-creme-dark border-t bg-white max-lg:pe-(--launcher-room,0px) lg:static"
        >
          {footer}
        </div>
      )}
    </div>
  );
}
