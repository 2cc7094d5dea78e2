import { useMutation, useQueryClient } from "@tanstack/react-query";
import type { ConsignmentFormat } from "#sdk/gen/documents/v1/consignments_pb";
import type { ConsignmentClient } from "./consignment-clients";
import { consignmentQueryKeys } from "./consignment-queries";

/** Says which notes a fleet's new orders get by themselves. */
export function useSetConsignmentPreference(client: ConsignmentClient, organizationId: string, userId: string) {
  const queryClient = useQueryClient();
  return useMutation({
    mutationFn: (mode: ConsignmentFormat) => client.setConsignmentPreference({ mode }),
    onSuccess: (answer) => queryClient.setQueryData(consignmentQueryKeys.preference(organizationId, userId), answer),
    meta: { silent: true },
  });
}
