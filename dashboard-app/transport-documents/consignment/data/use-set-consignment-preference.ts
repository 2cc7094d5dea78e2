/*
 * Sends a new mode for the preference and puts the answer into the query cache under the key that
 * the preference query reads, so screens show it without another fetch.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useChange } from "#app/runtime/changes";
import type { ConsignmentFormat } from "#sdk/gen/documents/v1/consignments_pb";
import type { ConsignmentClient } from "./consignment-clients";
import { consignmentQueryKeys } from "./consignment-queries";

/** Says which notes a fleet's new orders get by themselves. */
export function useSetConsignmentPreference(client: ConsignmentClient, organizationId: string, userId: string) {
  const queryClient = useQueryClient();
  return useChange({
    send: (mode: ConsignmentFormat) => client.setConsignmentPreference({ mode }),
    // The preference read back counts as the answer if it holds the mode that was sent; any other
    // mode gives undefined.
    async ifUnanswered(mode) {
      const preference = await client.getConsignmentPreference({});
      return preference.mode === mode ? preference : undefined;
    },
    onSuccess: (answer) => queryClient.setQueryData(consignmentQueryKeys.preference(organizationId, userId), answer),
  });
}
