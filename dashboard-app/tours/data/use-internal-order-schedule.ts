import { useMutation } from "@connectrpc/connect-query";
import { useQueryClient } from "@tanstack/react-query";
import { scheduleOrderMutationSync } from "#app/orders";
import { orderTransport as transport } from "#app/runtime";
import { type Order, OrderService } from "#sdk/gen/orders/v1/order_pb";

const meta = { silent: true };

function useOrderSync() {
  const queryClient = useQueryClient();
  return ({ order }: { order?: Order | undefined }) => scheduleOrderMutationSync({ queryClient, order });
}

/** Moves a fleet's own order to another time. */
export function useInternalOrderScheduleMutation() {
  return useMutation(OrderService.method.updateInternalOrderSchedule, { transport, meta, onSuccess: useOrderSync() });
}

/** Moves it to another time and another driver at once. */
export function useInternalOrderScheduleAssignMutation() {
  const method = OrderService.method.updateInternalOrderScheduleAssignment;
  return useMutation(method, { transport, meta, onSuccess: useOrderSync() });
}
