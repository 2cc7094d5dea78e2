/*
 * Renders one line on an order shared between two companies. The viewer's role picks the wording:
 * a carrier reads from whom the order came, the other side reads the carrier's name and the state.
 */
import { carrierEngagementViewerRole } from "#app/orders";
import { carrierEngagementState, isOpenEngagementState } from "#app/orders/carriers";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";

/** With whom the viewer's company shares an order, and where that stands. */
export function CarrierEngagementLine({ order, organizationId }: { order: Order; organizationId: string }) {
  const t = useTranslations("carrierEngagement");
  const { carrierEngagement: engagement, assignment } = order;
  const role = carrierEngagementViewerRole(order, organizationId);
  const state = carrierEngagementState(engagement);
  if (!engagement || !role || !state) return null;
  // An engagement no longer open is hidden from the contractor once the order has an assignment;
  // without one, its state stays visible.
  if (role === "contractor" && !isOpenEngagementState(state) && assignment) return null;
  return (
    <p className="truncate text-trovela-grey text-xs">
      {role === "carrier"
        ? t("from", { name: engagement.contractorName })
        : `${engagement.carrierName} · ${t(`status.${state}`)}`}
    </p>
  );
}
