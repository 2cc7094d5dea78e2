/*
 * Sends moves and resizes of orders to the server, reports how they went and offers to undo them.
 * Each change takes a snapshot first, locks the order through whilePending, sends the order's etag
 * along, and ends in a toast. An undo takes the same lock and works from the snapshot and the
 * order that the server returned, not from ordersById, which may be out of step by then. The ids
 * of locked orders are also handed out, so that the views can hold back their blocks.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { useQueryClient } from "@tanstack/react-query";
import { useRef, useState } from "react";
import { useCompanyRulesBlockToast } from "#app/fleet/company-rules";
import type { FleetDriver } from "#app/fleet/drivers";
import { formatLatenessDuration, hasOrderAssignee, syncOrderAfterMutation } from "#app/orders";
import { useDispatchUnassignOrder } from "#app/orders/unassigning";
import { dateFormats } from "#app/runtime";
import { useInternalOrderScheduleAssignMutation, useInternalOrderScheduleMutation } from "#app/tours";
import { DriverUnassignReason, type Order } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { isMovableOrder, orderReferenceLabel } from "../rules/scheduled-order";
import {
  buildSchedulerAssignment,
  canUndoChange,
  type OrderSnapshot,
  restoredDuration,
  snapshotOrder,
} from "../rules/scheduler-changes";

/** So long a change can be taken back with one press. */
export const SCHEDULER_UNDO_TOAST_MS = 8000;

type SchedulerChangesInput = {
  organizationId: string;
  ordersById: ReadonlyMap<string, Order>;
  timeZone: string;
  refetch: () => void;
};

export type OrderMove = {
  /** Nothing takes the order off the schedule. */
  instant?: Date | undefined;
  /** Nothing leaves the driver as he is. */
  driver?: FleetDriver | undefined;
  /** Minutes; nothing keeps the duration. */
  duration?: number | undefined;
};

/** Moves orders on the schedule, changes how long they take, and takes both back. */
export function useSchedulerChanges({ organizationId, ordersById, timeZone, refetch }: SchedulerChangesInput) {
  const t = useTranslations("fleetScheduler");
  const locale = useLocale();
  const queryClient = useQueryClient();
  const { mutateAsync: schedule } = useInternalOrderScheduleMutation();
  const { mutateAsync: scheduleAndAssign } = useInternalOrderScheduleAssignMutation();
  // The undo reports its own failure, so the hook's toast is switched off to avoid two messages
  // for one error.
  const { mutateAsync: unassign } = useDispatchUnassignOrder({ errorToast: false });
  const showBlock = useCompanyRulesBlockToast();
  const [pendingOrderIds, setPendingOrderIds] = useState<ReadonlySet<string>>(new Set());
  // The lock itself is this ref, because it changes at once. The state above changes with the next
  // render, and two calls before that would both find the order free.
  const underWay = useRef(new Set<string>());

  /** One change of an order at a time. */
  async function whilePending(orderId: string, work: () => Promise<void>): Promise<void> {
    // A second change is dropped without a message, not queued: it was built on an etag that the
    // first one is about to outdate.
    if (underWay.current.has(orderId)) return;
    underWay.current.add(orderId);
    // React compares by identity, so it needs a new set each time; the one in the ref stays the
    // same object.
    setPendingOrderIds(new Set(underWay.current));
    try {
      await work();
    } finally {
      // Runs after a failure too, otherwise the order would stay locked until the page is loaded
      // again.
      underWay.current.delete(orderId);
      setPendingOrderIds(new Set(underWay.current));
    }
  }

  function reportFailure(orderId: string, failure: unknown): void {
    // Aborted is taken to mean that the etag no longer matches. The order is then fetched anew,
    // and a failure of that fetch is swallowed because the toast below already tells of the
    // trouble. When showBlock has dealt with the failure itself, the general toast is left out.
    const isStale = ConnectError.from(failure).code === Code.Aborted;
    // Without the order's new version the next try would be refused as well.
    if (isStale) syncOrderAfterMutation({ queryClient, orderId }).catch(() => {});
    if (!showBlock(failure)) toast.error(t(isStale ? "messages.stale" : "messages.changeFailed"));
  }

  // The id of the toast joins the kind of change with the order, so a move and a resize of one
  // order have separate toasts. The undo button needs the order as the server returned it, since
  // its etag is where the undo starts.
  function reportChange(toastId: string, message: string, before: OrderSnapshot, after: Order | undefined): void {
    toast.success(message, {
      id: toastId,
      duration: SCHEDULER_UNDO_TOAST_MS,
      actionProps: canUndoChange(before, after)
        ? {
            children: t("actions.undo"),
            onClick: () => {
              toast.dismiss(toastId);
              undoSchedulerChange(before, after);
            },
          }
        : undefined,
    });
  }

  function moveScheduledOrder(orderId: string, { instant, driver, duration }: OrderMove): void {
    const order = ordersById.get(orderId);
    if (!order || !isMovableOrder(order, organizationId)) return;
    const before = snapshotOrder(order);
    const reference = orderReferenceLabel(order);
    // An empty scheduledTime takes the order off the schedule. A missing duration, or one of 0,
    // falls back to the old one: a 45-minute order moved without a duration is sent with 45.
    const change = {
      id: order.id,
      scheduledTime: instant?.toISOString() ?? "",
      estimatedDurationMin: duration || before.estimatedDurationMin,
      etag: order.etag,
    };
    whilePending(order.id, async () => {
      try {
        // With a driver, time and assignment go in one request, so neither can succeed without the
        // other being asked for. Without one, the assignment is not mentioned and stays as it is.
        const { order: after } = driver
          ? await scheduleAndAssign({ ...change, assignment: buildSchedulerAssignment(order, driver, organizationId) })
          : await schedule(change);
        const time = instant && dateFormats(locale, timeZone).moment(instant);
        // Whoever drives for the fleet without being on its list keeps the order.
        const target = driver?.name || before.assignment?.snapshotName || t("lanes.scheduledUnassigned");
        const message = time
          ? t("messages.moved", { reference, target, time })
          : t("messages.unscheduled", { reference });
        reportChange(`scheduler-move-${order.id}`, message, before, after);
      } catch (failure) {
        reportFailure(order.id, failure);
      }
    });
  }

  function resizeScheduledOrder(order: Order, minutes: number): void {
    if (!isMovableOrder(order, organizationId)) return;
    const before = snapshotOrder(order);
    whilePending(order.id, async () => {
      try {
        // The scheduledTime is left out here, not sent empty, because an empty one is how a move
        // takes the order off the schedule.
        const { order: after } = await schedule({ id: order.id, estimatedDurationMin: minutes, etag: order.etag });
        const duration = formatLatenessDuration(minutes, locale);
        const message = t("messages.resized", { reference: orderReferenceLabel(order), duration });
        reportChange(`scheduler-resize-${order.id}`, message, before, after);
      } catch (failure) {
        reportFailure(order.id, failure);
      }
    });
  }

  // Brings back time, duration and driver as the snapshot has them. An order that had a driver
  // gets everything back in one request; one that had none may need two, first the unassigning and
  // then the schedule.
  function undoSchedulerChange(before: OrderSnapshot, changed: Order): void {
    const { id, scheduledTime, assignment } = before;
    // Another change of the order is on its way; the undo would meet an order that it does not know.
    if (underWay.current.has(id)) {
      toast.error(t("messages.undoFailed"));
      return;
    }
    whilePending(id, async () => {
      try {
        // Each request needs the newest etag, and unassigning yields a new version of the order.
        // That is why change is a function: it reads current when called, not when defined.
        let current = changed;
        const change = () => ({
          id,
          scheduledTime,
          estimatedDurationMin: restoredDuration(before, current),
          etag: current.etag,
        });
        if (assignment) {
          const holder = assignment.organizationId || organizationId;
          await scheduleAndAssign({ ...change(), assignment: { ...assignment, organizationId: holder } });
        } else {
          if (hasOrderAssignee(current)) {
            const { order } = await unassign({
              orderId: id,
              organizationId: current.organizationId || organizationId,
              reason: DriverUnassignReason.DISPATCHER_REASSIGN,
            });
            current = order ?? current;
          }
          // A second request is spared when nothing is left to restore. If the move had changed
          // just the driver, time and duration already match after the unassigning.
          const isBack =
            current.scheduledTime === scheduledTime && current.estimatedDurationMin === before.estimatedDurationMin;
          if (!isBack) await schedule(change());
        }
        toast.info(t("messages.undone"));
      } catch {
        // The unassigning may have gone through before the schedule failed, so everything is read
        // again to show where the order really stands.
        toast.error(t("messages.undoFailed"));
        refetch();
      }
    });
  }

  return { pendingOrderIds, moveScheduledOrder, resizeScheduledOrder };
}
