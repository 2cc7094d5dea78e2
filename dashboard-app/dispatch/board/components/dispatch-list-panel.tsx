/*
 * Puts the orders list or the drivers list in a panel, or in a bottom sheet over the map. Both
 * take the same props for the two lists, and the panel store decides whether the sheet is open and
 * with which list.
 */
import { useDispatchPanelStore } from "#app/session";
import { useSomeTranslations } from "#ui/environment";
import { useLateCode } from "#ui/foundation";
import { loadBottomSheet } from "#ui/overlays";
import { DispatchDriversList, type DispatchDriversListProps } from "./dispatch-drivers-list";
import { DispatchOrdersList, type DispatchOrdersListProps } from "./dispatch-orders-list";

export type DispatchLists = { orders: DispatchOrdersListProps; drivers: DispatchDriversListProps };

type DispatchListPanelContentProps = DispatchLists & { view: "orders" | "drivers" };

/** One of the lists beside the map. */
export function DispatchListPanelContent({ view, orders, drivers }: DispatchListPanelContentProps) {
  return view === "orders" ? <DispatchOrdersList {...orders} /> : <DispatchDriversList {...drivers} />;
}

/** The same list over the map, where a window has no room beside it. */
export function DispatchMobilePanelSheet(lists: DispatchLists) {
  const t = useSomeTranslations("fleetDispatch", "drivers", "orders");
  const { leftPanel, closeLeftPanel } = useDispatchPanelStore();
  // The store may hold another panel or none; for the sheet, both mean closed.
  const view = leftPanel === "orders" || leftPanel === "drivers" ? leftPanel : undefined;
  // The sheet's code is loaded late. The second argument is true while a list is wanted and
  // otherwise undefined, never false. Until the code is there, nothing is rendered.
  const late = useLateCode(loadBottomSheet, view !== undefined || undefined);
  if (!late) return null;
  return (
    <late.BottomSheet
      open={view !== undefined}
      onOpenChange={(isOpen) => !isOpen && closeLeftPanel()}
      title={<span className="sr-only">{view && t(view)}</span>}
      className="h-[82dvh]"
    >
      {view && <DispatchListPanelContent view={view} {...lists} />}
    </late.BottomSheet>
  );
}
