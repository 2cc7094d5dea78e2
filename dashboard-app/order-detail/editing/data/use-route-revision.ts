/*
 * Keeps an edited copy of an order's stops, has it priced and applies the priced revision. An edit
 * gives a key; once that has stayed the same for a pause it starts a preview query, and the
 * preview's id goes into the request that applies the route. A price counts just for the key it
 * was asked for, so further editing withdraws it and blocks applying until the next one arrives. A
 * newer order is taken into the running edit, and an aborted call schedules the sync that can
 * bring one.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import {
  CASH_COLLECTION_STOP_REQUIRED,
  cashCollectionStopIndex,
  cashStopOptions,
  isCashCollectionRequired,
  type OrderStop,
  useOrderMemory,
} from "#app/order-creation";
import { hasLoadingStopActivity, isFleetInternalOrder, scheduleOrderMutationSync } from "#app/orders";
import { refusedFor } from "#app/runtime";
import { type Order, type OrderRouteProgress, OrderVisibility, RouteRevisionActor } from "#sdk/gen/orders/v1/order_pb";
import {
  isStopComplete,
  orderRouteStops,
  type RouteStopOptions,
  routeContextFingerprint,
  routeFingerprint,
} from "../rules/order-route-stops";
import {
  beginRouteEdit,
  lockedThroughIndex,
  revisedStopContexts,
  routeEditKey,
  routeRevisionRequest,
  takeInOrder,
} from "../rules/route-edit";
import { orderClient, useOrderChange } from "./use-order-change";

/** Typing an address costs at most one price for each pause. */
const PREVIEW_DELAY_MS = 450;

const NOTHING_MORE: RouteStopOptions = {};

type RouteRevisionInput = {
  order: Order;
  actor?: RouteRevisionActor;
  routeProgress: OrderRouteProgress | undefined;
  /** The fleet lets stops on the way load as well as unload. */
  stopActivitiesEnabled?: boolean;
  reason?: string;
  /** What else is edited with the stops; has to be the same object each time. */
  editable?: RouteStopOptions;
  /** The route is only shown. */
  routeLocked?: boolean;
};

/** Changes the route of a placed order. Each change is priced first, and applied as it was priced. */
export function useRouteRevision({
  order,
  actor = RouteRevisionActor.DISPATCHER,
  routeProgress,
  stopActivitiesEnabled = false,
  reason = "",
  editable = NOTHING_MORE,
  routeLocked = false,
}: RouteRevisionInput) {
  const queryClient = useQueryClient();
  const isInternal = isFleetInternalOrder(order);
  const memory = useOrderMemory(isInternal ? "internal" : "platform");
  const [kept, setEdit] = useState(() => beginRouteEdit(order, editable));
  const edit = kept.order === order ? kept : takeInOrder(kept, order, editable);
  if (edit !== kept) setEdit(edit);
  const { stops } = edit;

  // Contexts of stops are compared apart from the route, because the preview may report an
  // unchanged route when just these differ; this flag lets canApply accept them.
  const hasNewContext = routeContextFingerprint(stops) !== routeContextFingerprint(orderRouteStops(order));
  const routeDirty = !hasRoute(order, stops);
  const isValid = stops.length > 1 && stops.every(isStopComplete);
  // The empty key stands for nothing to price. An incomplete route gets it here, and an edit whose
  // key equals that of a fresh one ends up with it in wantedKey.
  const editKey = isValid ? routeEditKey(edit, actor) : "";
  const hasRouteEdits = editKey !== "" && editKey !== routeEditKey(beginRouteEdit(order, NOTHING_MORE), actor);

  // Found by id, so the choice follows its stop when stops are moved. Once that stop is removed
  // the index is -1, and an order that requires cash collection can be neither priced nor applied
  // until another is chosen.
  const cashStopIndex = stops.findIndex(({ id }) => id === edit.cashStopId);
  const isCashStopMissing = isCashCollectionRequired(order) && cashStopIndex < 0;

  const wantedKey = hasRouteEdits && !isCashStopMissing ? editKey : "";
  const settledKey = useSettled(wantedKey);
  const preview = useQuery({
    queryKey: ["order-route-preview", settledKey],
    // Sends the edit of the current render, not one stored with the key. That is why the query is
    // enabled just while the settled key is the wanted one: the price could otherwise be filed
    // under the key of other stops.
    queryFn: ({ signal }) =>
      orderClient.previewOrderRouteRevision(routeRevisionRequest(edit, { actor, reason }), { signal }),
    enabled: settledKey !== "" && settledKey === wantedKey,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
    retry: false,
    meta: { silent: true },
  });
  const priced = settledKey === wantedKey ? preview.data : undefined;

  const change = useOrderChange(order.id, {
    send: (revision: Parameters<typeof orderClient.applyOrderRouteRevision>[0], requestId) =>
      orderClient.applyOrderRouteRevision({ ...revision, requestId }),
    // With a cash stop chosen, its position has to match too, as the route alone could be right
    // while the cash is still collected elsewhere. An index of -1 leaves that check out.
    isMade: (now) => hasRoute(now, stops) && (cashStopIndex < 0 || cashCollectionStopIndex(now) === cashStopIndex),
  });
  const pricingError = settledKey === wantedKey ? preview.error : null;
  const error = pricingError ?? change.error ?? undefined;

  // Whoever works on an old state gets the new one, and sees what became of his changes.
  const isStale = error !== undefined && ConnectError.from(error).code === Code.Aborted;
  // Depends on the boolean rather than the error object, so rendering again in the same stale
  // state schedules no further sync.
  useEffect(() => {
    if (isStale) scheduleOrderMutationSync({ queryClient, orderId: order.id });
  }, [isStale, queryClient, order.id]);

  const lastLocked = routeLocked ? stops.length - 1 : lockedThroughIndex(order, routeProgress);
  // With five stops and a last locked index of 1 this gives 0 and 1; a route that is just shown
  // has 4 and so locks them all.
  const lockedIndices = stops.flatMap((_stop, index) => (index <= lastLocked ? index : []));
  const canApply =
    priced?.preview !== undefined && !isCashStopMissing && (priced.preview.routeChanged || hasNewContext);

  async function apply(): Promise<Order | undefined> {
    if (!isValid || !priced?.preview || isCashStopMissing) return undefined;
    return change.mutateAsync({
      ...routeRevisionRequest(edit, { actor, reason }),
      previewId: priced.preview.previewId,
      crmStopContexts: revisedStopContexts(stops),
    });
  }

  return {
    stops,
    changeStops(changed: OrderStop[]) {
      // Clears the error of the last attempt to apply, which would otherwise stay beside stops
      // that it no longer concerns.
      change.reset();
      setEdit({ ...edit, stops: changed, wasOvertaken: false });
    },
    lockedIndices,
    showStopActivities:
      isInternal &&
      order.visibility !== OrderVisibility.MARKETPLACE &&
      (stopActivitiesEnabled || hasLoadingStopActivity(order)),
    savedPlaces: memory.savedPlaces,
    recentPlaces: memory.recentPlaces,
    isValid,
    hasRouteEdits,
    routeDirty,
    wasOvertaken: edit.wasOvertaken,
    preview: priced?.preview,
    isPricing: wantedKey !== "" && !priced && (!pricingError || preview.isFetching),
    /** Asks for the price once more after that has failed. */
    retryPricing: pricingError && !preview.isFetching ? () => void preview.refetch() : undefined,
    canApply,
    isApplying: change.isPending,
    error,
    apply,
    cashStop: {
      show:
        isCashCollectionRequired(order) &&
        (isCashStopMissing || refusedFor(error, CASH_COLLECTION_STOP_REQUIRED) !== undefined),
      missing: isCashStopMissing,
      index: cashStopIndex,
      options: cashStopOptions(stops, lockedIndices),
      choose: (index: number) => setEdit({ ...edit, cashStopId: stops[index]?.id }),
      amount: order.cashCollection?.expectedAmount,
    },
  };
}

export type RouteRevision = ReturnType<typeof useRouteRevision>;

function hasRoute(order: Order, stops: readonly OrderStop[]): boolean {
  const known = orderRouteStops(order);
  return (
    routeFingerprint(stops) === routeFingerprint(known) &&
    routeContextFingerprint(stops) === routeContextFingerprint(known)
  );
}

/** The value once it has stayed the same for a moment. */
function useSettled(value: string): string {
  const [settled, setSettled] = useState("");
  useEffect(() => {
    // A change within the pause clears this timer and starts another: with values arriving at 0,
    // 200 and 400 ms, just the last one settles, at 850 ms.
    const timer = setTimeout(() => setSettled(value), PREVIEW_DELAY_MS);
    return () => clearTimeout(timer);
  }, [value]);
  return settled;
}
