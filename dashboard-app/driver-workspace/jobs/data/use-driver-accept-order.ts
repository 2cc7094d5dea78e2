/*
 * Sends a driver's acceptance of a job and brings the cached orders into line with the outcome.
 * After a success the job leaves the available ones and a sync of the order is scheduled. After a
 * failure the error is classified, and its kind decides the message, whether the job is dropped
 * and whether the toast offers a way out.
 */
import { createClient } from "@connectrpc/connect";
import { useQueryClient } from "@tanstack/react-query";
import {
  dropAvailableOrder,
  invalidateOrderLists,
  invalidateOrderQueries,
  readOrderBack,
  scheduleOrderMutationSync,
} from "#app/orders";
import { buildCarrierOfferPayload } from "#app/orders/carriers";
import { orderTransport, useDashboardRouter, useSession } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { type Order, OrderService } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import {
  classifyDriverAcceptanceError,
  type DriverAcceptanceFailureKind,
  driverAcceptanceKey,
  isFinalDriverAcceptanceFailure,
} from "../rules/driver-acceptance";
import { driverWalletHref } from "../rules/driver-wallet-routing";

const orders = createClient(OrderService, orderTransport);

/**
 * `satisfies` turns a failure kind without a message into a type error, while `as const` keeps the
 * keys as literals. Two kinds share "acceptStateChanged".
 */
const messages = {
  terminal_availability: "acceptUnavailable",
  permission: "acceptNotPermitted",
  debt_limit: "acceptDebtLimit",
  vehicle_switch_required: "acceptVehicleSwitchRequired",
  vehicle_switch_after_tour: "acceptVehicleSwitchAfterTour",
  vehicle_unsuitable: "acceptVehicleUnsuitable",
  state_conflict: "acceptStateChanged",
  stale_version: "acceptStateChanged",
  retryable: "acceptError",
} as const satisfies Record<DriverAcceptanceFailureKind, string>;

type Acceptance = { order: Order; driverVehicleId?: string };

/** Takes a job for the driver himself, at the pay that he has seen. */
export function useDriverAcceptOrder({ isFleet }: { isFleet: boolean }) {
  const t = useTranslations("driverJobs.toast");
  const tScreen = useTranslations("driverJobsScreen");
  const tVehicles = useTranslations("driverVehicles");
  const queryClient = useQueryClient();
  const router = useDashboardRouter();
  const userId = useSession().data?.user?.id;

  /** Where a driver on his own puts right what kept him from the job. */
  function wayOut(kind: DriverAcceptanceFailureKind) {
    // Kinds not handled here, `vehicle_switch_after_tour` among them, yield undefined, and their
    // toast has no button.
    if (kind === "debt_limit") return { text: tScreen("openWallet"), href: driverWalletHref("overview") };
    const needsOther = kind === "vehicle_switch_required" || kind === "vehicle_unsuitable";
    return needsOther ? { text: tVehicles("title"), href: "/driver/vehicles" } : undefined;
  }

  return useChange({
    // The payload is built from the order that was passed in, not from a fresh reading, so the
    // acceptance carries the terms of that copy.
    send: async ({ order, driverVehicleId = "" }: Acceptance): Promise<{ order?: Order | undefined }> =>
      orders.driverAcceptOrder({ id: order.id, ...buildCarrierOfferPayload(order), driverVehicleId }),
    // A request without an answer may still have gone through. It counts as accepted only if the
    // order is now assigned to this user; an assignment to another driver does not count.
    ifUnanswered: ({ order }) =>
      readOrderBack(order.id, ({ assignment }) => assignment !== undefined && assignment.driverUserId === userId),
    movesList: ({ order }) => order.id,
    // The first `order` is the server's and may be absent; the second is the one that was sent.
    // The sync receives the server's copy only if there is one.
    onSuccess({ order }, { order: { id } }) {
      dropAvailableOrder(queryClient, id);
      scheduleOrderMutationSync({ queryClient, orderId: id.trim() || (order?.id ?? ""), ...(order && { order }) });
      toast.success(t(isFleet ? "acceptedFleet" : "accepted"));
    },
    onError(error, { order: { id } }) {
      const failure = classifyDriverAcceptanceError(error);
      // Only a final failure removes the job. After any other it stays available, so the driver
      // can try again.
      if (id.trim() && isFinalDriverAcceptanceFailure(failure)) {
        dropAvailableOrder(queryClient, id);
        invalidateOrderQueries(queryClient, [id]).catch(() => {});
      }
      // Runs after final and passing failures alike. A failed refresh is swallowed, since the
      // toast already reports the error that matters.
      invalidateOrderLists(queryClient).catch(() => {});
      // Fleet drivers get the message without a button, because the ways out are meant for drivers
      // on their own.
      const way = isFleet ? undefined : wayOut(failure.kind);
      toast.error(t(messages[failure.kind]), {
        id: driverAcceptanceKey(id),
        ...(way && { actionProps: { children: way.text, onClick: () => router.push(way.href) } }),
      });
    },
  });
}
