/*
 * Loads the execution of an order driven from outside and picks the card for it: a claimed
 * transport gets its own card, any other state the assignee card with what was loaded. The
 * parent's callbacks pass through unchanged, while refreshing and asking for the proof over
 * WhatsApp are wired up here. That request takes its stop and recipient from the order and goes
 * out through the shared order-link mutation.
 */
import { useQuery } from "@connectrpc/connect-query";
import { defaultProofInvite, useSendOrderLink } from "#app/order-detail/editing";
import { QUERY_STALE_TIMES, communicationsTransport as transport } from "#app/runtime";
import { formatPhoneNumber } from "#app/runtime/phones";
import { ExternalTransportService } from "#sdk/gen/communications/v1/external_transport_services_pb";
import type { ExternalAssignee, Order } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { ClaimedTransportCard, ExternalAssigneeCard } from "./external-assignee-card";
import { externalStatusKey } from "./external-status";

type ExternalTransportCardProps = {
  organizationId: string;
  order: Order;
  assignee: ExternalAssignee;
  /** The goods are delivered, but nobody has shown it yet. */
  lacksProof: boolean;
  onReassign?: (() => void) | undefined;
  canReassign: boolean;
  /** Opens the form that sends him a link to the order. */
  onSendProofLink?: (() => void) | undefined;
  proofLinkSent?: boolean;
};

/** Who drives an order from outside the platform, as far as he has told. */
export function ExternalTransportCard({
  organizationId,
  order,
  assignee,
  lacksProof,
  ...actions
}: ExternalTransportCardProps) {
  const orderId = order.id;
  // Stays above the early return for claimed transports, because hooks must run in the same order
  // on each render.
  const requestProof = useRequestProof(order);
  const query = useQuery(
    ExternalTransportService.method.getExternalTransportExecution,
    { organizationId, orderId },
    { transport, staleTime: QUERY_STALE_TIMES.REALTIME, refetchOnWindowFocus: true, meta: { silent: true } },
  );
  const execution = query.data?.execution;
  if (externalStatusKey(execution) === "claimed") return <ClaimedTransportCard assignee={assignee} />;
  // `loading` follows `isFetching`, so it is also true during a refetch on focus. Without a
  // lacking proof the request callback is undefined.
  return (
    <ExternalAssigneeCard
      {...actions}
      assignee={assignee}
      execution={execution}
      loading={query.isFetching}
      loadFailed={query.error !== null}
      onRefresh={() => query.refetch()}
      requestingWhatsAppProof={requestProof.isPending}
      onRequestWhatsAppProof={lacksProof ? requestProof.request : undefined}
    />
  );
}

/** Sends an outside driver the link with which he hands in the proof of the last stop. */
function useRequestProof(order: Order) {
  const t = useTranslations("fleetInternalOrders.podShare");
  const locale = useLocale();
  const { waypointId, recipientName, recipientPhone } = defaultProofInvite(order);
  // Found by id, not by position; without a matching waypoint the index stays undefined.
  const waypointIndex = order.routeWaypoints.find((waypoint) => waypoint.waypointId === waypointId)?.index;
  const { mutate, isPending } = useSendOrderLink(() =>
    toast.success(t("deliveryRecipient", { recipient: formatPhoneNumber(recipientPhone) })),
  );
  const request = () =>
    mutate({
      ...{ orderId: order.id, waypointId, waypointIndex, locale, recipientName, recipientPhone },
      deliveryMethods: ["link", "whatsapp"],
    });
  return { request, isPending };
}
