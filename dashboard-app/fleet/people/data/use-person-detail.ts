import { useQuery } from "@connectrpc/connect-query";
import { useQuery as usePlainQuery } from "@tanstack/react-query";
import type { FleetDriver } from "#app/fleet/drivers";
import { orderTransport, QUERY_STALE_TIMES } from "#app/runtime";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
import { type KnownPerson, placeholderPerson } from "../rules/known-person";
import type { PersonSubjectKind } from "../rules/person-detail";
import { resolveOrderPerson } from "./resolve-order-person";

type PersonDetailOptions = {
  enabled?: boolean;
  /** Where the person is known from, when he is no colleague. */
  orderId?: string | null | undefined;
  /** What the caller knows already. */
  subject?: KnownPerson | FleetDriver | null | undefined;
  subjectKind?: PersonSubjectKind;
};

/** Everything about a person that the viewer may know. Until it is there, what the caller knew before. */
export function usePersonDetail(
  personId: string | null | undefined,
  { enabled = true, orderId, subject, subjectKind = "driver" }: PersonDetailOptions = {},
) {
  return usePlainQuery({
    queryKey: ["fleet-person-detail", personId || "none", orderId || null],
    queryFn: ({ signal }) => resolveOrderPerson(personId ?? "", orderId, signal),
    enabled: enabled && Boolean(personId),
    staleTime: QUERY_STALE_TIMES.REALTIME,
    meta: { silent: true },
    placeholderData: () =>
      subject && personId ? placeholderPerson(subject, { personId, orderId, subjectKind }) : undefined,
  });
}

/** How customers rate these drivers, by membership. */
export function useDriverRatings(memberIds: readonly (string | null | undefined)[], enabled = true) {
  const driverIds = memberIds.flatMap((id) => id?.trim() || []);
  return useQuery(
    OrderService.method.listDriverRatingAggregates,
    { driverIds },
    {
      transport: orderTransport,
      enabled: enabled && driverIds.length > 0,
      staleTime: QUERY_STALE_TIMES.DYNAMIC,
      meta: { silent: true },
    },
  );
}
