import type { ServiceImpl } from "@connectrpc/connect";
import type { FleetBillingService } from "#sdk/gen/payments/v1/fleet_billing_pb";
import type { Backend } from "../backend";
import { tmsContractMethods } from "../tms/tms-contract-service";
import { tmsInvoiceMethods } from "../tms/tms-invoices";
import { fleetPlanMethods } from "./fleet-plans";

/** What fleets pay the platform for: a contract for transport management, or a fixed plan. */
export const fleetBillingMethods = (backend: Backend): Partial<ServiceImpl<typeof FleetBillingService>> => ({
  ...tmsContractMethods(backend),
  ...tmsInvoiceMethods(backend),
  ...fleetPlanMethods(backend),
});
