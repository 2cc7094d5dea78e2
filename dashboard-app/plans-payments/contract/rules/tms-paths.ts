import { findTmsModuleForEntitlement, type TmsPriceList } from "./tms-price-list";

export const TMS_BILLING_PLANS_PATH = "/fleet/billing/plans";

/** The page of the plans, with one module brought forward or the payment open. */
export function tmsPlansPath({ module, payment }: { module?: string | undefined; payment?: boolean } = {}): string {
  const query = new URLSearchParams();
  if (module) query.set("module", module);
  if (payment) query.set("payment", "change");
  return query.size > 0 ? `${TMS_BILLING_PLANS_PATH}?${query}` : TMS_BILLING_PLANS_PATH;
}

/** Where a fleet with a contract adds what its plan lacks. */
export const tmsPlansPathForEntitlement = (priceList: TmsPriceList | null | undefined, entitlement: string): string =>
  tmsPlansPath({ module: priceList ? findTmsModuleForEntitlement(priceList, entitlement)?.id : undefined });
