import type { ServiceImpl } from "@connectrpc/connect";
import type { FleetBillingService } from "#sdk/gen/payments/v1/fleet_billing_pb";
import type { Backend } from "../backend";
import { callerWith } from "../rpc/caller-context";
import { notFound } from "../rpc/refusal";
import { TMS_OFFERS, TMS_PRICE_LIST } from "./tms-price-list";

/** What fleets pay the platform for: the published prices, and the contract of each. */
export function fleetBillingMethods({ store }: Backend): Partial<ServiceImpl<typeof FleetBillingService>> {
  return {
    getTmsPriceList: ({ version }) => {
      if (version && version !== TMS_PRICE_LIST.version) throw notFound("price list");
      return { priceList: TMS_PRICE_LIST, offers: TMS_OFFERS };
    },

    getTmsContract: ({ organizationId }, context) => ({
      contract: store.tmsContracts.get(callerWith(context, "fleetBilling", organizationId).organizationId),
    }),
  };
}
