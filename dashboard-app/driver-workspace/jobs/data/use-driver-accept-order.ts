import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey } from "@connectrpc/connect-query";
import { useQueryClient } from "@tanstack/react-query";
import { invalidateOrderLists, invalidateOrderQueries, readOrderBack, scheduleOrderMutationSync } from "#app/orders";
import { buildCarrierOfferPayload } from "#app/orders/carriers";
import { orderTransport, useDashboardRouter, useSession } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { type ListAvailableOrdersResponse, type Order, OrderService } from "#sdk/gen/orders/v1/order_pb";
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
const availableOrders = createConnectQueryKey({
  schema: OrderService.method.listAvailableOrders,
  cardinality: undefined,
});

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

  /** The job is taken, or not for this driver. */
  const forget = (orderId: string) =>
    queryClient.setQueriesData({ queryKey: availableOrders }, (list: ListAvailableOrdersResponse | undefined) =>
      list?.richOrders ? { ...list, richOrders: list.richOrders.filter(({ order }) => order?.id !== orderId) } : list,
    );

  /** Where a driver on his own puts right what kept him from the job. */
  function wayOut(kind: DriverAcceptanceFailureKind) {
    if (kind === "debt_limit") return { text: tScreen("openWallet"), href: driverWalletHref("overview") };
    const needsOther = kind === "vehicle_switch_required" || kind === "vehicle_unsuitable";
    return needsOther ? { text: tVehicles("title"), href: "/driver/vehicles" } : undefined;
  }

  return useChange({
    send: async ({ order, driverVehicleId = "" }: Acceptance): Promise<{ order?: Order | undefined }> =>
      orders.driverAcceptOrder({ id: order.id, ...buildCarrierOfferPayload(order), driverVehicleId }),
    ifUnanswered: ({ order }) =>
      readOrderBack(order.id, ({ assignment }) => assignment !== undefined && assignment.driverUserId === userId),
    onSuccess({ order }, { order: { id } }) {
      // The list moves up now, while a second click is still known as one, and not once it is read anew.
      forget(id);
      scheduleOrderMutationSync({ queryClient, orderId: id.trim() || (order?.id ?? ""), ...(order && { order }) });
      toast.success(t(isFleet ? "acceptedFleet" : "accepted"));
    },
    onError(error, { order: { id } }) {
      const failure = classifyDriverAcceptanceError(error);
      if (id.trim() && isFinalDriverAcceptanceFailure(failure)) {
        forget(id);
        invalidateOrderQueries(queryClient, [id]).catch(() => {});
      }
      invalidateOrderLists(queryClient).catch(() => {});
      const way = isFleet ? undefined : wayOut(failure.kind);
      toast.error(t(messages[failure.kind]), {
        id: driverAcceptanceKey(id),
        ...(way && { actionProps: { children: way.text, onClick: () => router.push(way.href) } }),
      });
    },
  });
}
