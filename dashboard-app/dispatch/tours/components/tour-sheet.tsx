import { type ReactNode, useState } from "react";
import { drawerModality, shouldIgnoreDrawerClose } from "#app/orders";
import { createLazyClientComponent, useDashboardLocation, useDashboardRouter, useIdlePreload } from "#app/runtime";
import { useSupportWidgetState } from "#app/runtime/support-widget";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import { cn, useLateCode } from "#ui/foundation";
import { DrawerLoading, loadSideDrawer, useOpenerFocus } from "#ui/overlays";

const loadContent = () => import("./tour-sheet-content");
const LazyTourSheetContent = createLazyClientComponent(loadContent, { fallback: DrawerLoading });

export type TourSheetProps = {
  /** Nothing while the drawer is closed. */
  tourId: string | null | undefined;
  organizationId: string;
  widthClassName?: string | undefined;
  /** The tour as the page around has last received it. */
  hostTour?: Tour | undefined;
  onClose: () => void;
  onOpenOrder: (orderId: string) => void;
  /** Leads to the order where nothing else is given. */
  onCancelOrder?: ((orderId: string, order?: Order) => void) | undefined;
  onTourChange?: ((tour: Tour) => void) | undefined;
};

/** One tour in a drawer beside whatever shows it. Beside an open chat it lets go of the page and stays. */
export function TourSheet({ tourId, widthClassName = "max-w-(--drawer-order)", ...props }: TourSheetProps): ReactNode {
  const isBesideChat = useSupportWidgetState() !== "closed";
  const isOpen = Boolean(tourId);
  const finalFocus = useOpenerFocus(tourId);
  useIdlePreload(loadContent);
  const late = useLateCode(loadSideDrawer, isOpen || undefined);
  if (!late) return null;
  const { DRAWER_HEADER_OFFSET_CLASS, DRAWER_PANEL_CLASS, Drawer, SideDrawerContent } = late;
  return (
    <Drawer
      {...drawerModality(isBesideChat)}
      open={isOpen}
      onOpenChange={(isOpening) => {
        if (!isOpening && !shouldIgnoreDrawerClose(isOpening, isBesideChat)) props.onClose();
      }}
    >
      <SideDrawerContent
        finalFocus={finalFocus}
        viewportClassName={DRAWER_HEADER_OFFSET_CLASS}
        className={cn("w-full", widthClassName, DRAWER_PANEL_CLASS)}
      >
        {tourId && (
          <LazyTourSheetContent
            key={tourId}
            {...props}
            tourId={tourId}
            onCancelOrder={props.onCancelOrder ?? props.onOpenOrder}
            onTourChange={props.onTourChange ?? (() => {})}
          />
        )}
      </SideDrawerContent>
    </Drawer>
  );
}

/** In the address, this opens the planner of a new tour. */
export const NEW_TOUR = "new";

/** The tour that an address names. */
export function tourIdOf(search: URLSearchParams): string | null {
  const id = search.get("tour")?.trim();
  return id && id !== NEW_TOUR ? id : null;
}

type SearchParamTourSheetProps = Omit<TourSheetProps, "tourId" | "hostTour" | "onClose" | "onTourChange">;

/** The drawer of the tour that the address names. */
export function SearchParamTourSheet(props: SearchParamTourSheetProps) {
  const { searchParams } = useDashboardLocation();
  const closeTour = useCloseTour();
  const [tour, setTour] = useState<Tour>();
  return (
    <TourSheet {...props} tourId={tourIdOf(searchParams)} hostTour={tour} onClose={closeTour} onTourChange={setTour} />
  );
}

/** Takes the tour out of the address; everything else in it stays. */
export function useCloseTour(): () => void {
  const { pathname, searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  return () => {
    const query = new URLSearchParams(searchParams);
    query.delete("tour");
    router.replace(query.size > 0 ? `${pathname}?${query}` : pathname, { scroll: false });
  };
}
