import { useEffect, useMemo, useReducer } from "react";
import { useDashboardLocation, useDashboardRouter } from "#app/runtime";
import { dispatchOverlayReducer, NO_OVERLAYS } from "../rules/overlays";

/** What lies over the board. The address names the order that is open, so that links lead to it and "back" closes it. */
export function useDispatchOverlays() {
  const { localizedPathname: path, searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  const [overlays, dispatch] = useReducer(dispatchOverlayReducer, NO_OVERLAYS);
  const orderId = searchParams.get("orderId");

  useEffect(() => {
    dispatch(orderId ? { type: "openOrderDetail", orderId } : { type: "closeDetail" });
  }, [orderId]);

  const address = useMemo(() => {
    // One record at a time: what opens takes the other's place.
    const showing = (record: { orderId?: string; tour?: string }) => {
      const query = new URLSearchParams(searchParams);
      for (const name of ["orderId", "tour"]) query.delete(name);
      for (const [name, id] of Object.entries(record)) query.set(name, id);
      return query.size > 0 ? `${path}?${query}` : path;
    };
    const stay = { scroll: false };
    return {
      openOrder: (id: string) => router.push(showing({ orderId: id }), stay),
      openTour: (id: string) => void router.replace(showing({ tour: id }), stay),
      closeOrder: () => router.replace(showing({}), stay),
    };
  }, [path, searchParams, router]);
  return { overlays, dispatch, isTourOpen: searchParams.has("tour"), ...address };
}
