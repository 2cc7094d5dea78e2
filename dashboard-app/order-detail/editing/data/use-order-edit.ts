/*
 * Holds the state of a form that edits a placed order, and saves it as a chain of separate calls:
 * route, details, pickup time, then the time windows of stops. The stops live in the route
 * revision hook, the other values and the pickup time here; both are compared with the order to
 * tell which parts have changed. Each call starts from the order that the one before returned,
 * since its etag and stops may be newer. The chain is no transaction: when a later call fails,
 * what was stored before stays, and the order is synced.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useRef, useState } from "react";
import { useCustomerShortName } from "#app/order-creation/customer";
import { syncOrderAfterMutation } from "#app/orders";
import { DISPLAY_TIME_ZONE, formatZonedLocalDateTime, zonedLocalToUtc } from "#app/runtime";
import { unlessSilent } from "#app/runtime/changes";
import type { Order, OrderRouteProgress } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { buildOrderDetailsUpdate, orderEditErrorCode } from "../rules/order-details-update";
import { orderEditChanges } from "../rules/order-edit-changes";
import {
  contactFromStops,
  crmContextFromStops,
  type OrderEditValues,
  orderEditChangedPaths,
  orderEditValues,
  rebaseOrderEditValues,
  waypointDetailsFromStops,
  withPlatformIds,
} from "../rules/order-edit-values";
import { orderRouteStops } from "../rules/order-route-stops";
import { stopWindowUpdates, timeWindowErrorKey } from "../rules/stop-windows";
import { orderClient, useOrderChange } from "./use-order-change";
import { useRouteRevision } from "./use-route-revision";
import { useApplyWaypointTimeWindows } from "./use-waypoint-time-windows";

/** Besides the places, the form edits contacts and windows of the stops. */
const EDITABLE = { withStopDetails: true, timeWindowZone: DISPLAY_TIME_ZONE };

type OrderEditInput = {
  order: Order;
  routeProgress: OrderRouteProgress | undefined;
  stopActivitiesEnabled: boolean;
  onSaved: (order: Order) => void;
};

/**
 * An unreadable time becomes the empty string, the same as an empty field, so comparing it with
 * the input needs no special case.
 */
const plannedTime = ({ scheduledTime }: Order): string => {
  const planned = new Date(scheduledTime);
  return Number.isNaN(planned.getTime()) ? "" : formatZonedLocalDateTime(planned, DISPLAY_TIME_ZONE);
};

type DetailsChange = { order: Order; values: OrderEditValues; customerShortName: string };

const detailsChange = {
  send: async ({ order, values, customerShortName }: DetailsChange, requestId: string) => {
    const request = buildOrderDetailsUpdate(order, values, requestId, customerShortName);
    return request ? orderClient.updateOrderDetails(request) : { order };
  },
  // Looks just at the paths that this change touched, so what somebody else edited meanwhile does
  // not hide that ours arrived. If A and B were changed and the order read back differs from the
  // wanted values in B and C, the change counts as not made; if it differs in C alone, it was
  // made.
  isMade: (now: Order, { order, values }: DetailsChange) => {
    const missing = orderEditChangedPaths(now, withPlatformIds(values, now));
    return orderEditChangedPaths(order, values).every((path) => !missing.includes(path));
  },
};

type PickupTimeChange = { id: string; etag: string; scheduledTime: string };

const pickupTimeChange = {
  send: (request: PickupTimeChange) => orderClient.rescheduleOrder(request),
  isMade: (now: Order, { scheduledTime }: PickupTimeChange) =>
    Date.parse(now.scheduledTime) === Date.parse(scheduledTime),
};

/** Everything that a fleet changes of its own order in one go. */
export function useOrderEdit({ order, routeProgress, stopActivitiesEnabled, onSaved }: OrderEditInput) {
  const t = useTranslations("orderEdit.errors");
  const tWindow = useTranslations("timeWindows");
  const queryClient = useQueryClient();
  const route = useRouteRevision({ order, routeProgress, stopActivitiesEnabled, editable: EDITABLE });
  const applyWindows = useApplyWaypointTimeWindows(order.id);
  const { mutateAsync: storeDetails } = useOrderChange(order.id, detailsChange);
  const { mutateAsync: reschedule } = useOrderChange(order.id, pickupTimeChange);

  const [kept, setEdit] = useState(() => ({ order, values: orderEditValues(order) }));
  // A new order object under an open form has the user's values carried over to it instead of
  // dropping them. Setting the state while rendering makes React render again at once, and by then
  // kept.order is order, so this does not loop.
  const edit = kept.order === order ? kept : { order, values: rebaseOrderEditValues(kept.order, order, kept.values) };
  if (edit !== kept) setEdit(edit);
  const { values } = edit;
  const customerShortName = useCustomerShortName(order.organizationId, values.crmContext.crmAccountId);
  /** Only once the user has touched it. */
  const [pickupTime, setPickupTime] = useState<string>();
  const [problem, setProblem] = useState<string>();
  const [isSaving, setSaving] = useState(false);
  const inFlight = useRef(false);

  const changes = orderEditChanges({
    routeDirty: route.routeDirty,
    pickupTimeChanged: pickupTime !== undefined && pickupTime !== plannedTime(order),
    stops: route.stops,
    knownStops: orderRouteStops(order, EDITABLE),
    paths: orderEditChangedPaths(order, values),
  });
  const pickupWindow = changes.includes("timeWindows") ? route.stops[0]?.timeWindow : undefined;
  // An edited window of the first stop decides before the pickup time. The || passes over an empty
  // start to the end, while ?? keeps a pickup time that the user has cleared.
  const nextPickup = pickupWindow?.start || pickupWindow?.end || (pickupTime ?? plannedTime(order));
  const isPickupTimeComplete = !changes.includes("pickupTime") || pickupTime !== "";
  const canSave =
    changes.length > 0 && route.isValid && isPickupTimeComplete && (!route.routeDirty || route.canApply) && !isSaving;

  /** Each step goes on from the order that the one before has left. */
  async function store(): Promise<Order | undefined> {
    const { stops, routeDirty } = route;
    let current = order;
    const fail = async (error: unknown, text: string | undefined, isReloaded: boolean) => {
      setProblem(text);
      // A step that stored something has usually replaced current, so this also syncs when the
      // failing step itself changed nothing.
      if (isReloaded || current !== order) {
        await unlessSilent(error, syncOrderAfterMutation({ queryClient, orderId: order.id }));
      }
      return undefined;
    };

    if (routeDirty) {
      try {
        current = (await route.apply()) ?? current;
      } catch (error) {
        // The route says itself what is wrong with it.
        return fail(error, undefined, true);
      }
    }
    // The route step may have returned a newer order, so the values are carried over to it first.
    // Otherwise fields that came with that order would look like edits and be written back to
    // their old state.
    const details = rebaseOrderEditValues(order, current, values);
    const wanted = {
      ...details,
      contact: contactFromStops(details.contact, stops, orderRouteStops(order, EDITABLE)),
      waypointDetails: waypointDetailsFromStops(stops, current),
      crmContext: crmContextFromStops(details.crmContext, stops),
    };
    try {
      if (orderEditChangedPaths(current, wanted).length > 0) {
        current = (await storeDetails({ order: current, values: wanted, customerShortName })) ?? current;
      }
      const scheduledTime = changes.includes("pickupTime") && zonedLocalToUtc(pickupTime ?? "", DISPLAY_TIME_ZONE);
      if (scheduledTime) {
        // The etag is taken from current because storing the details may have outdated the one
        // that saving began with.
        const { id, etag } = current;
        current = (await reschedule({ id, etag, scheduledTime: scheduledTime.toISOString() })) ?? current;
      }
    } catch (error) {
      const code = orderEditErrorCode(error);
      return fail(error, t(code), code === "stale");
    }
    const updates = stopWindowUpdates(current, stops, DISPLAY_TIME_ZONE);
    try {
      if (updates.length > 0) current = (await applyWindows(current, updates)) ?? current;
    } catch (error) {
      // Windows are stored one at a time and a failure returns no order, so current cannot show
      // that some went through. Hence the order is synced in any case.
      return fail(error, tWindow(timeWindowErrorKey(error)), true);
    }
    return current;
  }

  async function save(): Promise<void> {
    // The ref changes at once, whereas isSaving reaches canSave with the next render: without the
    // ref, two clicks within one render would both pass.
    if (!canSave || inFlight.current) return;
    inFlight.current = true;
    setProblem(undefined);
    setSaving(true);
    try {
      const saved = await store();
      if (!saved) return;
      onSaved(saved);
      await syncOrderAfterMutation({ queryClient, order: saved });
    } finally {
      inFlight.current = false;
      setSaving(false);
    }
  }

  return {
    route,
    values,
    change: (changed: Partial<OrderEditValues>) => setEdit({ order, values: { ...values, ...changed } }),
    pickupTime: pickupTime ?? plannedTime(order),
    setPickupTime,
    /** When the goods are to be fetched once this is saved. */
    pickupAt: zonedLocalToUtc(nextPickup, DISPLAY_TIME_ZONE),
    changes,
    // Perhaps it was stored after all, as the order shows by now.
    problem: changes.length > 0 ? problem : undefined,
    canSave,
    isSaving,
    save,
  };
}

export type OrderEdit = ReturnType<typeof useOrderEdit>;
