import { useEffect, useState } from "react";
import { type OrdersView, reportedOrderAddress } from "#app/order-detail";
import { useDashboardRouter, useSearchParams } from "#app/runtime";

/** What a link wants of the order that it opens. It is done once, so it leaves the address at once. */
export function useSupportAction({ orderId, support }: OrdersView, path: string): OrdersView["support"] {
  const router = useDashboardRouter();
  const search = useSearchParams();
  const [wanted, setWanted] = useState<{ orderId: string; action: OrdersView["support"] }>();
  const isNew = orderId !== undefined && support !== undefined;
  if (isNew && wanted?.orderId !== orderId) setWanted({ orderId, action: support });
  if (wanted && wanted.orderId !== orderId) setWanted(undefined);

  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each link.
  useEffect(() => {
    if (isNew) router.replace(reportedOrderAddress(path, search), { scroll: false });
  }, [isNew, orderId]);
  return wanted?.action;
}
