import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { encodePathSegment, QUERY_GC_TIMES, QUERY_STALE_TIMES, requestDashboardJson } from "#app/runtime";
import {
  type CustomerAgreementRecord,
  type CustomerAgreementWrite,
  customerAgreementRecordSchema,
  customerAgreementsResponseSchema,
  customerAgreementWriteSchema,
} from "#sdk/forms";

const PATH = "/api/fleet/customer-agreements";
const anything = { parse: (value: unknown) => value };
const pathOf = (crmAccountId: string) => `${PATH}/${encodePathSegment(crmAccountId, "customer identifier")}`;

type SaveAgreement = { crmAccountId: string; write: CustomerAgreementWrite };
type RemoveAgreement = { crmAccountId: string; expectedVersion: number };

/** What a fleet has agreed with its customers, one record for each. */
export function useCustomerAgreements(organizationId: string | null | undefined) {
  const queryClient = useQueryClient();
  const queryKey = ["fleet-customer-agreements", organizationId || "none"];
  const query = useQuery({
    queryKey,
    queryFn: async ({ signal }) => {
      const request = { method: "GET", path: PATH, responseSchema: customerAgreementsResponseSchema, signal } as const;
      return (await requestDashboardJson(request)).agreements;
    },
    enabled: Boolean(organizationId),
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    gcTime: QUERY_GC_TIMES.DYNAMIC,
    meta: { silent: true },
  });
  const reload = () => queryClient.invalidateQueries({ queryKey });
  const save = useMutation({
    mutationFn: ({ crmAccountId, write }: SaveAgreement) =>
      requestDashboardJson({
        method: "PUT",
        path: pathOf(crmAccountId),
        body: write,
        requestSchema: customerAgreementWriteSchema,
        responseSchema: customerAgreementRecordSchema,
      }),
    onSuccess: (saved) =>
      queryClient.setQueryData<CustomerAgreementRecord[]>(queryKey, (known = []) =>
        [...known.filter(({ crmAccountId }) => crmAccountId !== saved.crmAccountId), saved].sort((one, other) =>
          one.customerName.localeCompare(other.customerName, "de"),
        ),
      ),
    onError: reload,
    meta: { silent: true },
  });
  const remove = useMutation({
    mutationFn: ({ crmAccountId, expectedVersion }: RemoveAgreement) =>
      requestDashboardJson({
        method: "DELETE",
        path: `${pathOf(crmAccountId)}?expectedVersion=${expectedVersion}`,
        responseSchema: anything,
      }),
    onSettled: reload,
    meta: { silent: true },
  });
  return { ...query, save: save.mutateAsync, remove: remove.mutateAsync, isSaving: save.isPending || remove.isPending };
}
