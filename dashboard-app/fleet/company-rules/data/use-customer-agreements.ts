/*
 * Keeps the agreements of a fleet as one cached list and offers saving and removing on top of it.
 * A save writes its answer into that list, while a failed save and any removal have it loaded
 * again. When a request gets no answer, both look the record up on the server to learn whether the
 * change arrived. Versions travel with both changes.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { encodePathSegment, QUERY_GC_TIMES, QUERY_STALE_TIMES, requestDashboardJson } from "#app/runtime";
import { shows, useChange } from "#app/runtime/changes";
import {
  type CustomerAgreementRecord,
  type CustomerAgreementWrite,
  customerAgreementRecordSchema,
  customerAgreementsResponseSchema,
  customerAgreementWriteSchema,
} from "#sdk/forms";

const PATH = "/api/fleet/customer-agreements";
/**
 * Lets any answer through, for a removal whose content nobody reads.
 */
const anything = { parse: (value: unknown) => value };
/**
 * The identifier is encoded, so that a slash in it cannot change the path.
 */
const pathOf = (crmAccountId: string) => `${PATH}/${encodePathSegment(crmAccountId, "customer identifier")}`;

async function listAgreements(signal?: AbortSignal): Promise<CustomerAgreementRecord[]> {
  const request = { method: "GET", path: PATH, responseSchema: customerAgreementsResponseSchema, signal } as const;
  return (await requestDashboardJson(request)).agreements;
}

/**
 * Searches a freshly requested list and not the cache, which cannot tell whether an unanswered
 * change took effect.
 */
async function readAgreement(id: string): Promise<CustomerAgreementRecord | undefined> {
  return (await listAgreements()).find(({ crmAccountId }) => crmAccountId === id);
}

type SaveAgreement = { crmAccountId: string; write: CustomerAgreementWrite };
type RemoveAgreement = { crmAccountId: string; expectedVersion: number };

/** What a fleet has agreed with its customers, one record for each. */
export function useCustomerAgreements(organizationId: string | null | undefined) {
  const queryClient = useQueryClient();
  const queryKey = ["fleet-customer-agreements", organizationId || "none"];
  const query = useQuery({
    queryKey,
    queryFn: ({ signal }) => listAgreements(signal),
    enabled: Boolean(organizationId),
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    gcTime: QUERY_GC_TIMES.DYNAMIC,
    meta: { silent: true },
  });
  const reload = () => queryClient.invalidateQueries({ queryKey });
  const save = useChange({
    send: ({ crmAccountId, write }: SaveAgreement) =>
      requestDashboardJson({
        method: "PUT",
        path: pathOf(crmAccountId),
        body: write,
        requestSchema: customerAgreementWriteSchema,
        responseSchema: customerAgreementRecordSchema,
      }),
    // Compares the content and not mere existence, because an older agreement may have been there
    // before. Undefined means that the change cannot be found.
    ifUnanswered: async ({ crmAccountId, write }) => {
      const now = await readAgreement(crmAccountId);
      return now && shows(now.agreement, write.agreement) ? now : undefined;
    },
    // The old record is taken out before the new one goes in, so each customer keeps one entry.
    // Sorting follows German rules by name: "Adler" and "Zander" with a saved "Österreicher" put
    // it in the middle. An empty cache starts from an empty list.
    onSuccess: (saved) =>
      queryClient.setQueryData<CustomerAgreementRecord[]>(queryKey, (known = []) =>
        [...known.filter(({ crmAccountId }) => crmAccountId !== saved.crmAccountId), saved].sort((one, other) =>
          one.customerName.localeCompare(other.customerName, "de"),
        ),
      ),
    onError: reload,
  });
  const remove = useChange({
    send: ({ crmAccountId, expectedVersion }: RemoveAgreement) =>
      requestDashboardJson({
        method: "DELETE",
        path: `${pathOf(crmAccountId)}?expectedVersion=${expectedVersion}`,
        responseSchema: anything,
      }),
    // Here a missing record is the proof of success, and one that still exists gives undefined.
    ifUnanswered: async ({ crmAccountId }) => ((await readAgreement(crmAccountId)) ? undefined : "removed"),
    onSettled: reload,
  });
  // One flag covers both changes, so a dialog is busy during either of them.
  return { ...query, save: save.mutateAsync, remove: remove.mutateAsync, isSaving: save.isPending || remove.isPending };
}
