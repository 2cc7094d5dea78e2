/*
 * Creates the client for the Cloud4Log service and describes the two reads that the components
 * share: an organization's connection and an order's notes. Both use the same options, so a failed
 * read is reported at once instead of being retried.
 */
import { type Client, createClient } from "@connectrpc/connect";
import { queryOptions } from "@tanstack/react-query";
import { documentTransport } from "#app/runtime";
import { Cloud4LogService } from "#sdk/gen/documents/v1/cloud4log_pb";

export type Cloud4LogClient = Client<typeof Cloud4LogService>;

export const createCloud4LogClient = (): Cloud4LogClient => createClient(Cloud4LogService, documentTransport);

/** What Cloud4Log says, asked anew whenever somebody looks. */
export function cloud4logQueries(client: Cloud4LogClient, organizationId: string, userId: string) {
  // Organization and user lead each key, so a change of either never shows the answers cached for
  // the other.
  const base = ["cloud4log", organizationId, userId] as const;
  const isKnown = organizationId !== "" && userId !== "";
  const options = {
    staleTime: 0,
    refetchOnMount: "always",
    refetchOnWindowFocus: "always",
    refetchOnReconnect: "always",
    retry: false,
    meta: { silent: true },
  } as const;
  return {
    connection: () =>
      queryOptions({
        ...options,
        queryKey: [...base, "connection"],
        queryFn: ({ signal }) => client.getCloud4LogConnection({ organizationId }, { signal }),
        enabled: isKnown,
      }),
    notes: (orderId: string) =>
      queryOptions({
        ...options,
        queryKey: [...base, "order", orderId],
        // Unwraps the response, so the cache holds the plain list. The signal lets a cancelled
        // query abort its request.
        queryFn: async ({ signal }) =>
          (await client.listCloud4LogDeliveryNotes({ organizationId, orderId }, { signal })).notes,
        enabled: isKnown && orderId !== "",
      }),
  };
}
