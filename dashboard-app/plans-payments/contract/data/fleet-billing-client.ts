import { createClient } from "@connectrpc/connect";
import { paymentsTransport } from "#app/runtime";
import { FleetBillingService } from "#sdk/gen/payments/v1/fleet_billing_pb";
import { mapTmsPriceList, type TmsPriceList } from "../rules/tms-price-list";

export const fleetBilling = createClient(FleetBillingService, paymentsTransport);

/** The published prices, or those of an older list; null when there are none. */
export async function getTmsPriceList({ version = 0 } = {}, signal?: AbortSignal): Promise<TmsPriceList | null> {
  const { priceList, offers } = await fleetBilling.getTmsPriceList(
    { version: BigInt(version) },
    signal ? { signal } : {},
  );
  return priceList ? mapTmsPriceList(priceList, offers) : null;
}
