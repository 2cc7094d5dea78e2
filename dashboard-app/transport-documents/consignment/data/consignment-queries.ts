/*
 * Builds the cache keys and React Query options by which screens read lists of notes, single notes
 * and the preference for new orders. With an offline cache, lists and details start from the
 * stored copy, ask the server anyway, and then store the answer or, on an evicting failure, drop
 * the copy. The public keys serve reads that are named by a link or an id alone.
 */
import { queryOptions } from "@tanstack/react-query";
import type { ConsignmentListing, GetConsignmentResponse } from "#sdk/gen/documents/v1/consignments_pb";
import type { ConsignmentClient } from "./consignment-clients";

/**
 * Organization and user come first, so what one user has loaded is not shown to the next. React
 * Query matches keys by prefix, so these three parts alone address the lists, details and
 * preference together.
 */
const base = (organizationId: string, userId: string) => ["consignments", organizationId, userId] as const;

export const consignmentQueryKeys = {
  // The word before the id keeps an order and a note apart even if their ids were equal.
  list: (organizationId: string, userId: string, orderId: string) =>
    [...base(organizationId, userId), "order", orderId] as const,
  detail: (organizationId: string, userId: string, consignmentId: string) =>
    [...base(organizationId, userId), "note", consignmentId] as const,
  preference: (organizationId: string, userId: string) => [...base(organizationId, userId), "preference"] as const,
};

export const consignmentPublicQueryKeys = {
  inspection: (id: string) => ["consignment-inspection", id] as const,
  invitation: (id: string) => ["consignment-invitation", id] as const,
  review: (link: string, review: string) => ["consignment-review", link, review] as const,
  verification: (id: string) => ["consignment-verification", id] as const,
  deliveryDocumentVerification: (id: string) => ["public-delivery-document-verification", id] as const,
};

type Key = readonly string[];

/** Notes that a device keeps for the road. The desktop keeps none. */
export type ConsignmentOfflineCache = {
  list(key: Key): ConsignmentListing | undefined;
  saveList(key: Key, listing: ConsignmentListing): void;
  detail(key: Key): GetConsignmentResponse | undefined;
  saveDetail(key: Key, detail: GetConsignmentResponse): void;
  remove(key: Key): void;
  /** Whether a failure means that the note is no longer the reader's to see. */
  isEvicting(error: unknown): boolean;
};

/** The notes of an order, asked anew by every screen that shows them. */
export function consignmentQueries(
  client: ConsignmentClient,
  organizationId: string,
  userId: string,
  cache?: ConsignmentOfflineCache,
) {
  // Nothing is asked until both ids are there; otherwise the answer would be filed under a key
  // with an empty part.
  const isKnown = organizationId !== "" && userId !== "";
  const options = { refetchOnMount: "always", meta: { silent: true } } as const;

  // Runs a read and mirrors its outcome offline under the query's own key. The error is thrown on
  // in either case, so React Query still sees the failure; one that isn't evicting leaves the
  // stored copy in place.
  async function keep<Answer>(key: Key, read: () => Promise<Answer>, save?: (key: Key, answer: Answer) => void) {
    try {
      const answer = await read();
      save?.(key, answer);
      return answer;
    } catch (error) {
      if (cache?.isEvicting(error)) cache.remove(key);
      throw error;
    }
  }

  return {
    list: (orderId: string) => {
      const queryKey = consignmentQueryKeys.list(organizationId, userId, orderId);
      // The stored copy is dated 0, so it counts as long out of date: it can be shown at once, yet
      // is fetched again.
      return queryOptions({
        ...options,
        queryKey,
        // The save method is bound because keep calls it as a plain function, which would lose the
        // cache as its receiver.
        queryFn: ({ signal }) =>
          keep(queryKey, () => client.listConsignments({ orderId }, { signal }), cache?.saveList.bind(cache)),
        enabled: isKnown && orderId !== "",
        ...(cache && { initialData: () => cache.list(queryKey), initialDataUpdatedAt: 0 }),
      });
    },
    detail: (consignmentId: string) => {
      const queryKey = consignmentQueryKeys.detail(organizationId, userId, consignmentId);
      return queryOptions({
        ...options,
        queryKey,
        queryFn: ({ signal }) =>
          keep(queryKey, () => client.getConsignment({ consignmentId }, { signal }), cache?.saveDetail.bind(cache)),
        enabled: isKnown && consignmentId !== "",
        ...(cache && { initialData: () => cache.detail(queryKey), initialDataUpdatedAt: 0 }),
      });
    },
    preference: () =>
      queryOptions({
        ...options,
        queryKey: consignmentQueryKeys.preference(organizationId, userId),
        // Doesn't go through keep, as the offline cache holds lists and details but no preference.
        queryFn: ({ signal }) => client.getConsignmentPreference({}, { signal }),
        enabled: isKnown,
      }),
  };
}
