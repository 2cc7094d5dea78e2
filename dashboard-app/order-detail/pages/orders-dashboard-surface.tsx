import {
  closedOrderAddress,
  type OrderStatusFilter,
  type OrdersView,
  orderDetailContextFromPath,
} from "#app/order-detail";
import { useDashboardRouter, useSearchParams } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { LazyOrderDetailContent, OrderDrawer } from "../components/drawer/order-drawer";
import { OrdersList } from "../components/list/orders-list";

export type OrdersDashboardSurfaceProps = {
  /** What the address says. */
  view: OrdersView;
  /** The page's own path; whatever opens here is added to it. */
  detailBase: string;
  /** Where a closed drawer leads back to. */
  closePath: string;
  orderQueryScope?: "customer" | "driver";
  defaultStatus?: OrderStatusFilter;
  showPrice?: boolean;
  newOrderHref?: string;
};

/** The orders page of every workspace: the list, and the order that is open beside it. */
export function OrdersDashboardSurface({
  view,
  detailBase,
  closePath,
  orderQueryScope = "customer",
  defaultStatus,
  showPrice,
  newOrderHref,
}: OrdersDashboardSurfaceProps) {
  const t = useTranslations("dashboardHeader");
  const router = useDashboardRouter();
  const search = useSearchParams();
  const { orderId } = view;
  const context = orderDetailContextFromPath(detailBase);
  const close = () => router.replace(closedOrderAddress(closePath, search), { scroll: false });

  return (
    <section
      aria-label={t("tabs.orders")}
      className="flex min-h-full min-w-0 flex-col gap-3 px-2 pt-4 sm:px-6 lg:h-full lg:overflow-hidden"
    >
      <OrdersList
        view={view}
        detailBase={detailBase}
        context={context}
        scope={orderQueryScope}
        defaultStatus={defaultStatus}
        showPrice={showPrice}
        newOrderHref={newOrderHref}
      />
      <OrderDrawer open={orderId !== undefined} onOpenChange={(isOpen) => !isOpen && close()}>
        {orderId && <LazyOrderDetailContent key={orderId} orderId={orderId} onClose={close} context={context} />}
      </OrderDrawer>
    </section>
  );
}
