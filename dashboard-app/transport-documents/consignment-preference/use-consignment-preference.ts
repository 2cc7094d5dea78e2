/*
 * Reads and stores one setting of the open fleet through React Query, translating between the
 * service's enum and the three words the interface uses. The read waits until both ids are known.
 * A change sends the enum value and puts the answer into the same cache entry, so readers see it
 * without a second request.
 */
import { createClient } from "@connectrpc/connect";
import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { createServiceTransport } from "#app/runtime";
import { ConsignmentFormat, ConsignmentService } from "#sdk/gen/documents/v1/consignments_pb";

const consignments = createClient(ConsignmentService, createServiceTransport("document", { withAuth: true }));

/** Which consignment notes a fleet's orders get by themselves. */
export const CONSIGNMENT_PREFERENCES = {
  off: ConsignmentFormat.UNSPECIFIED,
  paper: ConsignmentFormat.PAPER,
  electronic: ConsignmentFormat.ELECTRONIC,
} as const;

export type ConsignmentPreference = keyof typeof CONSIGNMENT_PREFERENCES;

/**
 * A mode that is neither paper nor electronic counts as "off", so a value added to the enum later
 * would also read as "off".
 */
const preferenceOf = (mode: ConsignmentFormat): ConsignmentPreference =>
  mode === ConsignmentFormat.PAPER ? "paper" : mode === ConsignmentFormat.ELECTRONIC ? "electronic" : "off";

/** The preference of the open fleet, and the way to change it. */
export function useConsignmentPreference(organizationId: string, userId: string) {
  const queryClient = useQueryClient();
  // Query and mutation share this key; if they drifted apart, a saved change would not reach the
  // screen.
  const queryKey = ["consignments", "preference", organizationId, userId];
  const query = useQuery({
    queryKey,
    queryFn: async ({ signal }) => preferenceOf((await consignments.getConsignmentPreference({}, { signal })).mode),
    enabled: organizationId !== "" && userId !== "",
    meta: { silent: true },
  });
  const change = useMutation({
    mutationFn: async (preference: ConsignmentPreference) =>
      preferenceOf((await consignments.setConsignmentPreference({ mode: CONSIGNMENT_PREFERENCES[preference] })).mode),
    // Stores what the service answered, not what was asked for.
    onSuccess: (preference) => queryClient.setQueryData(queryKey, preference),
    meta: { silent: true },
  });
  // Until the first read succeeds, preference is undefined, which is not "off". Callers of change
  // must handle its rejection, because mutateAsync passes failures on.
  return { preference: query.data, isLoading: query.isLoading, change: change.mutateAsync };
}
