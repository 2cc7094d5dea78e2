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
    const withOrder = (id: string | null) => {
      const query = new URLSearchParams(searchParams);
      if (id) query.set("orderId", id);
      else query.delete("orderId");
      return query.size > 0 ? `${path}?${query}` : path;
    };
    return {
      openOrder: (id: string) => router.push(withOrder(id), { scroll: false }),
      closeOrder: () => router.replace(withOrder(null), { scroll: false }),
      openTour: (id: string) => {
        const query = new URLSearchParams(searchParams);
        query.set("tour", id);
        router.push(`${path}?${query}`, { scroll: false });
      },
    };
  }, [path, searchParams, router]);
  return { overlays, dispatch, ...address };
}
