import { useQueries } from "@tanstack/react-query";
import { arrivalNoticeChoice, isLoadingStop, routeStops } from "#app/order-detail";
import {
  type ArrivalNoticeRule,
  arrivalNoticeRuleFor,
  notificationProfileQuery,
  type StopArrivalNoticeState,
  stopArrivalNoticeState,
} from "#app/support-chat/shipment-notifications";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

export type StopNoticePlans = ReadonlyMap<number, StopArrivalNoticeState>;

const NONE: StopNoticePlans = new Map();

/** The customer whose settings count at a stop: its own, else that of the whole order. */
const accountAt = ({ crmContext }: Order, index: number) =>
  crmContext?.stopContexts.find(({ waypointIndex }) => waypointIndex === index)?.crmAccountId ||
  crmContext?.crmAccountId ||
  "";

/** What the people at the stops of a fleet's own order will hear, by the stop's index. */
export function useNoticePlans(order: Order, organizationId: string, enabled: boolean): StopNoticePlans {
  const stops = routeStops(order);
  const accounts = [...new Set(stops.map(({ waypointIndex }) => accountAt(order, waypointIndex)))];
  const rules = useQueries({
    queries: accounts.map((id) => ({
      ...notificationProfileQuery(organizationId, id),
      enabled: enabled && organizationId !== "",
    })),
    combine: (answers) =>
      new Map(
        answers.flatMap(({ data }, index): [string, ArrivalNoticeRule][] => {
          const crmAccountId = accounts[index] ?? "";
          return data ? [[crmAccountId, arrivalNoticeRuleFor(data, { crmAccountId }, "fleet")]] : [];
        }),
      ),
  });
  if (!enabled) return NONE;
  return new Map(
    stops.flatMap(({ waypointIndex }): [number, StopArrivalNoticeState][] => {
      const rule = rules.get(accountAt(order, waypointIndex));
      if (!rule) return [];
      const details = order.waypointDetails.find((entry) => entry.waypointIndex === waypointIndex);
      const mode = details ? arrivalNoticeChoice(details.arrivalNotice) : "rule";
      const kind = isLoadingStop(order, waypointIndex) ? "pickup" : "delivery";
      const plan = stopArrivalNoticeState(rule, mode, details?.contact ?? {}, order.bookerContact ?? {}, kind);
      return [[waypointIndex, plan]];
    }),
  );
}
