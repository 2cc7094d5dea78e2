import { useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { createGatewayConfig, reloadQueries, watchGatewayInvalidations } from "#app/runtime";
import { buildFleetInvoiceSettingsTopic, buildFleetInvoicesTopic } from "#sdk/gateway";
import { fleetInvoiceKeys } from "./fleet-invoice-queries";

/** Reads a fleet's invoices anew whenever somebody changes one of them, or how they are written. */
export function useInvoiceRealtimeInvalidation(organizationId: string): void {
  const queryClient = useQueryClient();
  useEffect(() => {
    if (!organizationId) return;
    const reload = () => reloadQueries(queryClient, { queryKey: fleetInvoiceKeys.all(organizationId) });
    const stops = [buildFleetInvoicesTopic, buildFleetInvoiceSettingsTopic].map((topic) =>
      watch(topic(organizationId), reload),
    );
    return () => {
      for (const stop of stops) stop();
    };
  }, [organizationId, queryClient]);
}

function watch(topic: string, reload: () => Promise<void>): () => void {
  try {
    return watchGatewayInvalidations(createGatewayConfig(), topic, reload);
  } catch {
    // Without a gateway the invoices still load; they only do not follow.
    return () => {};
  }
}
