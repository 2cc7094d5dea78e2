import { createConnectQueryKey } from "@connectrpc/connect-query";
import type { QueryClient } from "@tanstack/react-query";
import { CrmService } from "#sdk/gen/crm/v1/crm_pb";

const accountLists = createConnectQueryKey({ schema: CrmService.method.listAccounts, cardinality: undefined });

/** Reads the lists of business partners anew, wherever they show. */
export const invalidateCrmAccounts = (queryClient: QueryClient): Promise<void> =>
  queryClient.invalidateQueries({ queryKey: accountLists });
