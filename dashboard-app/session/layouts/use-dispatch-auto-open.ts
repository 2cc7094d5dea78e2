import { useEffect, useRef } from "react";
import { useDashboardLocation, useDashboardRouter } from "#app/runtime";
import { buildCreateOrderPanelHref } from "../fleet-panels/create-order-address";
import { useDispatchPanelStore } from "../fleet-panels/dispatch-panel-store";

type AutoOpenConditions = {
  isDispatch: boolean;
  /** The window has room for the panel beside the page. */
  isDesktop: boolean;
  /** It is not yet known whether the panel may open. */
  isLoading: boolean;
  isAllowed: boolean;
};

/**
 * Opens the panel for a new order when somebody comes to the dispatch page. Tells whether the panel is about to open, so that
 * the page waits instead of jumping aside.
 */
export function useDispatchAutoOpen({ isDispatch, isDesktop, isLoading, isAllowed }: AutoOpenConditions): boolean {
  const { localizedPathname: path, searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  /** Where it has been decided already, until the user leaves the dispatch page. */
  const decidedPath = useRef<string | null>(null);
  const view = searchParams.get("view");
  const isPending =
    isDesktop &&
    isDispatch &&
    decidedPath.current !== path &&
    !searchParams.has("panel") &&
    !searchParams.has("orderId") &&
    !searchParams.has("tour") &&
    !searchParams.has("driver") &&
    (view === null || view === "workspace") &&
    useDispatchPanelStore.getState().leftPanel === null;

  useEffect(() => {
    if (!isDispatch) decidedPath.current = null;
    else if (isLoading) return;
    else if (isPending && isAllowed) {
      router.replace(buildCreateOrderPanelHref(path, searchParams), { scroll: false });
    } else decidedPath.current = path;
  }, [isDispatch, isLoading, isPending, isAllowed, path, searchParams, router]);

  return isPending && (isLoading || isAllowed);
}
