import type { MessageInitShape } from "@bufbuild/protobuf";
import { useQueryClient } from "@tanstack/react-query";
import { readOrderBack, scheduleOrderMutationSync } from "#app/orders";
import { orderTransport as transport } from "#app/runtime";
import { callOf, useChange } from "#app/runtime/changes";
import { type Order, type OrderAssignmentSchema, OrderService } from "#sdk/gen/orders/v1/order_pb";

type Move = {
  id: string;
  etag: string;
  /** Empty to take the order off the schedule. */
  scheduledTime?: string;
  estimatedDurationMin: number;
  assignment?: MessageInitShape<typeof OrderAssignmentSchema>;
};

const { method } = OrderService;
const schedule = callOf(method.updateInternalOrderSchedule, transport);
const scheduleAndAssign = callOf(method.updateInternalOrderScheduleAssignment, transport);

const instantOf = (time: string) => Date.parse(time) || 0;

/** Whether an order is where a move would have it. What the move leaves out stays as it is. */
function isMoved(order: Order, { etag, scheduledTime, estimatedDurationMin, assignment }: Move): boolean {
  const { driverUserId, fleetVehicleId } = order.assignment ?? {};
  return (
    order.etag !== etag &&
    (scheduledTime === undefined || instantOf(order.scheduledTime) === instantOf(scheduledTime)) &&
    order.estimatedDurationMin === estimatedDurationMin &&
    (!assignment ||
      (driverUserId === assignment.driverUserId && (fleetVehicleId || "") === (assignment.fleetVehicleId || "")))
  );
}

function useMove(send: (move: Move) => Promise<{ order?: Order | undefined }>) {
  const queryClient = useQueryClient();
  return useChange({
    send,
    ifUnanswered: (move) => readOrderBack(move.id, (order) => isMoved(order, move)),
    onSuccess: ({ order }) => scheduleOrderMutationSync({ queryClient, order }),
  });
}

/** Moves a fleet's own order to another time. */
export const useInternalOrderScheduleMutation = () => useMove(schedule);

/** Moves it to another time and another driver at once. */
export const useInternalOrderScheduleAssignMutation = () => useMove(scheduleAndAssign);
