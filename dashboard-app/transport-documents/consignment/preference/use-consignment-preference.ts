/*
 * Translates between the format stored for a fleet and the three words off, paper and electronic.
 * The hook reads the stored mode through a query and writes a new one through the shared change,
 * so its caller never handles the enum.
 */
import { useQuery } from "@tanstack/react-query";
import { useState } from "react";
import { ConsignmentFormat } from "#sdk/gen/documents/v1/consignments_pb";
import { createConsignmentClient } from "../data/consignment-clients";
import { consignmentQueries } from "../data/consignment-queries";
import { useSetConsignmentPreference } from "../data/use-set-consignment-preference";

/** Which consignment notes a fleet's orders get by themselves. */
export const CONSIGNMENT_PREFERENCES = {
  off: ConsignmentFormat.UNSPECIFIED,
  paper: ConsignmentFormat.PAPER,
  electronic: ConsignmentFormat.ELECTRONIC,
} as const;

export type ConsignmentPreference = keyof typeof CONSIGNMENT_PREFERENCES;

/**
 * The inverse of the table above. A mode that is neither paper nor electronic reads as off.
 */
const preferenceOf = (mode: ConsignmentFormat): ConsignmentPreference =>
  mode === ConsignmentFormat.PAPER ? "paper" : mode === ConsignmentFormat.ELECTRONIC ? "electronic" : "off";

/** The preference of the open fleet, and the way to change it. */
export function useConsignmentPreference(organizationId: string, userId: string) {
  const [client] = useState(() => createConsignmentClient());
  const query = useQuery(consignmentQueries(client, organizationId, userId).preference());
  const change = useSetConsignmentPreference(client, organizationId, userId);
  // The preference is undefined until the query has data, which keeps not loaded apart from off.
  return {
    preference: query.data && preferenceOf(query.data.mode),
    isLoading: query.isLoading,
    // Returns the promise of the change, which rejects on failure, so the caller has to handle
    // that.
    change: (preference: ConsignmentPreference) => change.mutateAsync(CONSIGNMENT_PREFERENCES[preference]),
  };
}
