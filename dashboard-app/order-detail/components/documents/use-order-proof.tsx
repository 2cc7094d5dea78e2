/*
 * Fetches the proof of delivery of an order and turns it into a review, with settings below it for
 * those who may edit a running order. The same record answers whether a single stop is proven, so
 * both hooks read one cached query. Waiving a checkpoint goes through the server, after which the
 * record is fetched again and the order's other data is scheduled for a sync.
 */
import { createClient } from "@connectrpc/connect";
import { useQuery } from "@connectrpc/connect-query";
import { useQueryClient } from "@tanstack/react-query";
import { isOpenOrderStatus, type OrderDetailViewerPolicy, routeStops, scheduleOrderMutationSync } from "#app/orders";
import { createLazyClientComponent, orderTransport as transport } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { hasFailedToLoad } from "#app/runtime/queries";
import type { WaiveCheckpoint } from "#app/transport-documents/proof";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  type Order,
  OrderService,
  OrderTrackingStage,
  ProofOfDeliveryCheckpointStatus,
  type ProofOfDeliveryRecord,
} from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { LoadFailure } from "#ui/tables";
import { useTimestampFormat } from "../drawer/use-timestamp-format";

/**
 * The component is a named export of its module, so it is picked out here; the settings below are
 * a default export and need no such step.
 */
const LazyMediaReview = createLazyClientComponent(async () => {
  const { ProofOfDeliveryMediaReview } = await import("#app/transport-documents/proof");
  return ProofOfDeliveryMediaReview;
});

const LazyProofSettings = createLazyClientComponent(() => import("./order-proof-settings"));

const orders = createClient(OrderService, transport);
const { IN_PROGRESS, MISSING, WAIVED } = ProofOfDeliveryCheckpointStatus;

/** Addresses of files are good for some minutes; younger ones fail for another reason. */
const FRESH_MS = 60_000;

/**
 * Without an assignment the query stays off, and its data stays undefined.
 */
const useProofRecord = ({ id: orderId, assignment }: Order) =>
  useQuery(
    OrderService.method.getOrderProofOfDelivery,
    { orderId },
    { transport, meta: { silent: true }, enabled: assignment !== undefined },
  );

/** Whether nothing is left to prove at a stop: it wants no proof, has it, or somebody has waived it. */
export function useIsProven(order: Order, waypointId: string | undefined): boolean {
  const record = useProofRecord(order).data?.proofOfDelivery;
  const lacking = record?.checkpoints.filter(({ status }) => status === MISSING || status === IN_PROGRESS);
  // While no record is loaded the answer is false, not proven. Once loaded, a stop that has no
  // checkpoint counts as proven, because none that is missing or in progress names it.
  return lacking?.every((checkpoint) => checkpoint.waypointId !== waypointId) ?? false;
}

const useWaiver = (orderId: string) =>
  useChange({
    // The orderId comes last, so it wins over one that the waiver might carry.
    send: async (waiver: Parameters<WaiveCheckpoint>[0]): Promise<unknown> =>
      orders.waiveProofOfDeliveryCheckpoint({ ...waiver, orderId }),
    // Looks up whether the checkpoint with the same waypointIndex is now waived; if not, the
    // result is undefined.
    ifUnanswered: async (waiver) => {
      const { proofOfDelivery: now } = await orders.getOrderProofOfDelivery({ orderId });
      return now?.checkpoints.find(
        ({ waypointIndex, status }) => waypointIndex === waiver.waypointIndex && status === WAIVED,
      );
    },
  });

/** The proof of an order as a section of its papers; nothing until the driver has come to its first stop. */
export function useOrderProof(order: Order, policy: OrderDetailViewerPolicy) {
  const queryClient = useQueryClient();
  const formatTimestamp = useTimestampFormat();
  const record = useProofRecord(order);
  const { data, dataUpdatedAt, refetch } = record;
  const t = useTranslations();
  const { mutateAsync: waiveCheckpoint } = useWaiver(order.id);
  const detail = data?.proofOfDelivery;
  // Has to come before the check for missing detail, which would otherwise hide a failed load as
  // an empty section. Both returns stand below the hooks, whose order must not change between
  // renders.
  if (hasFailedToLoad(record)) {
    return <LoadFailure inline message={t("proofReview.loadFailed")} onRetry={refetch} />;
  }
  if (!detail || !hasBegun(order, detail)) return undefined;

  // Reports a refused waiver as a result instead of throwing, with the error sorted into a failure
  // kind.
  const waive: WaiveCheckpoint = async (waiver) => {
    try {
      await waiveCheckpoint(waiver);
    } catch (error) {
      const { classifyWaiverFailure } = await import("#app/transport-documents/proof");
      return { ok: false, failure: classifyWaiverFailure(error) };
    }
    // The new record is awaited first, so the review can already show the waiver when it learns of
    // the success.
    await refetch();
    scheduleOrderMutationSync({ queryClient, orderId: order.id });
    return { ok: true };
  };
  // A broken preview fetches new file addresses just when the record is older than a minute: at 90
  // seconds it refetches, at 20 it does not, which also keeps a file that stays broken from
  // causing a rapid loop.
  const review = (
    <LazyMediaReview
      detail={detail}
      summary={order.proofOfDelivery}
      onWaiveCheckpoint={policy.canWaiveProofOfDelivery ? waive : undefined}
      formatTimestamp={formatTimestamp}
      resolveWaypointAddress={(index) => routeStops(order)[index]?.location?.address || undefined}
      // biome-ignore lint/plugin: the cache notes its ages by this clock
      onPreviewError={() => Date.now() - dataUpdatedAt > FRESH_MS && refetch()}
    />
  );
  // The settings need a stored policy to start from, besides the right to edit and an order that
  // is still open.
  if (!policy.canEditDetails || !isOpenOrderStatus(order.status) || !detail.policy) return review;
  return (
    <>
      {review}
      <LazyProofSettings orderId={order.id} policy={detail.policy} />
    </>
  );
}

function hasBegun({ status, trackingStage }: Order, { checkpoints, pickup, dropoff }: ProofOfDeliveryRecord): boolean {
  if (status === OrderStatus.IN_TRANSIT || status === OrderStatus.COMPLETED) return true;
  if (trackingStage === OrderTrackingStage.AT_PICKUP) return true;
  // A waiver counts like submitted proof, so the section can appear before the driver arrives. The
  // pickup and dropoff records may be unset, hence the optional access.
  return [pickup, dropoff, ...checkpoints].some((checkpoint) => checkpoint?.submittedAt || checkpoint?.waiver);
}
