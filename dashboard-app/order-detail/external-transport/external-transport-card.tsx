import { useQuery } from "@connectrpc/connect-query";
import { QUERY_STALE_TIMES, communicationsTransport as transport } from "#app/runtime";
import { ExternalTransportService } from "#sdk/gen/communications/v1/external_transport_services_pb";
import type { ExternalAssignee } from "#sdk/gen/orders/v1/order_pb";
import { ClaimedTransportCard, ExternalAssigneeCard } from "./external-assignee-card";
import { externalStatusKey } from "./external-status";

type ExternalTransportCardProps = {
  organizationId: string;
  orderId: string;
  assignee: ExternalAssignee;
  onReassign?: (() => void) | undefined;
  canReassign: boolean;
  /** Opens the form that sends him a link to the order. */
  onSendProofLink?: (() => void) | undefined;
  proofLinkSent?: boolean;
};

/** Who drives an order from outside the platform, as far as he has told. */
export function ExternalTransportCard({ organizationId, orderId, assignee, ...actions }: ExternalTransportCardProps) {
  const query = useQuery(
    ExternalTransportService.method.getExternalTransportExecution,
    { organizationId, orderId },
    { transport, staleTime: QUERY_STALE_TIMES.REALTIME, refetchOnWindowFocus: true, meta: { silent: true } },
  );
  const execution = query.data?.execution;
  if (externalStatusKey(execution) === "claimed") return <ClaimedTransportCard assignee={assignee} />;
  return (
    <ExternalAssigneeCard
      {...actions}
      assignee={assignee}
      execution={execution}
      loading={query.isFetching}
      loadFailed={query.isError}
      onRefresh={() => query.refetch()}
    />
  );
}
