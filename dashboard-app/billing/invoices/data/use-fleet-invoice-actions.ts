import { useState } from "react";
import { createFleetInvoiceActions, type FleetInvoiceActions } from "./fleet-invoice-actions";
import { fleetInvoicesClient } from "./fleet-invoice-clients";

/** One set of writes for the life of a screen, so that its retries are known as such. */
export function useFleetInvoiceActions(): FleetInvoiceActions {
  const [actions] = useState(() => createFleetInvoiceActions(fleetInvoicesClient(), () => crypto.randomUUID()));
  return actions;
}
