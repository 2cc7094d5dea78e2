import { useQueryClient } from "@tanstack/react-query";
import { invalidateFleetCrmQueries, useFleetCrmMutations } from "#app/fleet/partners";
import { useChange } from "#app/runtime/changes";
import type { CrmSectionRecord } from "../rules/crm-records";

/** Puts a record away. */
export function useArchiveCrmRecord(organizationId: string) {
  const crm = useFleetCrmMutations();
  const queryClient = useQueryClient();
  return useChange({
    // The records' own changes know already.
    ifUnanswered: "again",
    send: async ({ section, value }: CrmSectionRecord): Promise<void> => {
      if (!value) return;
      const { id, etag } = value;
      if (section === "accounts") await crm.archiveAccount.mutateAsync({ organizationId, accountId: id, etag });
      else if (section === "contacts") await crm.archiveContact.mutateAsync({ organizationId, contactId: id, etag });
      else if (section === "places") await crm.archivePlace.mutateAsync({ organizationId, placeId: id, etag });
      else await crm.archiveAddress.mutateAsync({ organizationId, addressId: id, etag });
    },
    // Somebody else may have changed the record: then the list shows its newest state for the next try.
    onSettled: () => invalidateFleetCrmQueries(queryClient, organizationId),
  });
}
