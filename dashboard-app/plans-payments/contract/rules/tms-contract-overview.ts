import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import type { GetTmsUsageResponse } from "#sdk/gen/payments/v1/fleet_billing_pb";
import {
  TmsCommitmentState,
  type TmsContract,
  TmsInvoiceStatus,
  TmsProductScope,
  TmsSubscriptionState,
} from "#sdk/gen/payments/v1/tms_contract_pb";
import { TmsBillingTerm } from "#sdk/gen/payments/v1/tms_price_list_pb";
import { tmsDateOf } from "./tms-format";
import { findTmsContractTerm, tmsQuoteTotal } from "./tms-plan-quote";
import {
  findTmsModule,
  type TmsContractTerm,
  type TmsModulePrice,
  type TmsPriceList,
  type TmsUsageMeterName,
  type TmsUsagePrice,
} from "./tms-price-list";
import { overageFromRenewalChoice, type TmsOverage, tmsVolumeOptionFor, tmsVolumeOptions } from "./tms-volume";

const { FREE_START, UNCOMMITTED, COMMITTED, CANCELLING, ENDED } = TmsCommitmentState;
const DAY_MS = 86_400_000;

export const tmsTermName = (term: TmsBillingTerm): TmsContractTerm | undefined =>
  term === TmsBillingTerm.ANNUAL ? "annual" : term === TmsBillingTerm.MONTHLY ? "monthly" : undefined;

export const isTmsProofOnly = ({ path }: Pick<TmsContract, "path">): boolean => path === TmsProductScope.PROOF_ONLY;

/** Whether the contract can still be concluded. */
export const isTmsCheckoutOpen = (state: TmsCommitmentState): boolean => state === FREE_START || state === UNCOMMITTED;

export type TmsCommitmentStatus =
  | { kind: "free_start" | "cancelling"; until: Date | undefined }
  | { kind: "ended"; on: Date | undefined }
  | { kind: "uncommitted" | "committed" | "unknown" };

/** How firmly a fleet is bound, and until when. */
export function tmsCommitmentStatus({ state, trialEndsAt, endsAt }: TmsContract): TmsCommitmentStatus {
  if (state === FREE_START) return { kind: "free_start", until: tmsDateOf(trialEndsAt) };
  if (state === UNCOMMITTED) return { kind: "uncommitted" };
  if (state === COMMITTED) return { kind: "committed" };
  if (state === CANCELLING) return { kind: "cancelling", until: tmsDateOf(endsAt) };
  if (state === ENDED) return { kind: "ended", on: tmsDateOf(endsAt) };
  return { kind: "unknown" };
}

/** Days that are left, the day that runs not counted. */
export const tmsDaysLeft = (end: Timestamp | undefined, now: number): number =>
  end ? Math.max(0, Math.floor((timestampDate(end).getTime() - now) / DAY_MS)) : 0;

export type TmsModuleStatus =
  { kind: "trial" | "ending"; until: Date | undefined } | { kind: "active" | "paused" | "none" };

export function tmsModuleStatusOf({ modules }: Pick<TmsContract, "modules">, moduleId: string): TmsModuleStatus {
  const module = modules.find((one) => one.moduleId === moduleId);
  if (module?.state === TmsSubscriptionState.TRIAL) return { kind: "trial", until: tmsDateOf(module.until) };
  if (module?.state === TmsSubscriptionState.ENDING) return { kind: "ending", until: tmsDateOf(module.until) };
  if (module?.state === TmsSubscriptionState.ACTIVE) return { kind: "active" };
  return { kind: module?.state === TmsSubscriptionState.PAUSED ? "paused" : "none" };
}

export type TmsModuleWithStatus = { module: TmsModulePrice; status: TmsModuleStatus };

/** The modules on the contract, and those that the price list offers beside them. */
export function tmsModuleStatuses(contract: TmsContract, modules: readonly TmsModulePrice[]) {
  const all = modules.map((module) => ({ module, status: tmsModuleStatusOf(contract, module.id) }));
  return {
    own: all.filter(({ status }) => status.kind !== "none"),
    // What is meant for loading sites is no offer to a fleet.
    available: all.filter(({ module, status }) => status.kind === "none" && module.audience === "fleet"),
  };
}

/** The modules that the monthly fee is made of. Those on trial are still free, those that end are paid to their end. */
export const tmsBilledModuleIds = (modules: TmsContract["modules"]): string[] =>
  modules.filter(({ state }) => state === TmsSubscriptionState.ACTIVE).map(({ moduleId }) => moduleId);

/** The term by which the price list prices a contract. */
export const tmsPricingTerm = ({ term }: Pick<TmsContract, "term">, priceList: TmsPriceList): TmsContractTerm =>
  term === TmsBillingTerm.ANNUAL && findTmsContractTerm(priceList, "annual") ? "annual" : "monthly";

const feeOf = (priceList: TmsPriceList, contract: TmsContract, moduleIds: readonly string[]) => {
  const known = moduleIds.filter((id) => findTmsModule(priceList, id));
  return tmsQuoteTotal(priceList, Number(contract.volumeCeilingUnits), tmsPricingTerm(contract, priceList), known);
};

/** So many orders that the price is agreed in person; the price list says nothing about it. */
const isIndividuallyPriced = ({ volumeCeilingUnits }: TmsContract, { disposition }: TmsPriceList): boolean =>
  Number(volumeCeilingUnits) >= disposition.enterpriseFromUnits;

/** What a month costs before and after a change of one module. */
export function tmsModuleFeeChange(
  contract: TmsContract,
  preview: { contract?: TmsContract | undefined; effectiveAt?: Timestamp | undefined },
  priceList: TmsPriceList,
  moduleId: string,
) {
  const changed = preview.contract ?? contract;
  const ifKept = tmsModuleStatusOf(changed, moduleId).kind === "trial";
  const billed = tmsBilledModuleIds(changed.modules);
  return {
    /** What the orders cost is agreed in person, so that only the module has a price here. */
    isIndividual: isIndividuallyPriced(contract, priceList),
    beforeCents: feeOf(priceList, contract, tmsBilledModuleIds(contract.modules)),
    afterCents: feeOf(priceList, changed, ifKept ? [...billed, moduleId] : billed),
    /** The new fee only comes about when the fleet keeps the module after its trial. */
    ifKept,
    from: preview.effectiveAt,
  };
}

export type TmsContractSelection = {
  /** No firm ceiling is agreed. */
  estimated: boolean;
  /** So many orders that the price is agreed in person; the price list says nothing about it. */
  individual: boolean;
  units: number;
  cents: number;
  stops: boolean;
  moduleIds: string[];
};

/** What the fleet has chosen, and what it costs in a month at most. */
export function tmsContractSelection(
  contract: TmsContract,
  priceList: TmsPriceList,
  usage: Pick<GetTmsUsageResponse, "recentUnits"> | undefined,
): TmsContractSelection | undefined {
  if (isTmsProofOnly(contract)) return undefined;
  const agreed = Number(contract.volumeCeilingUnits);
  const recent = usage?.recentUnits === undefined ? undefined : Number(usage.recentUnits);
  const options = tmsVolumeOptions(priceList).filter(({ individual }) => !individual);
  const units = agreed || (recent ? tmsVolumeOptionFor(options, recent)?.units : undefined) || 0;
  const moduleIds = tmsBilledModuleIds(contract.modules).filter((id) => findTmsModule(priceList, id));
  const individual = isIndividuallyPriced(contract, priceList);
  const overage: TmsOverage = overageFromRenewalChoice(contract.volumeCeilingOverage);
  return {
    estimated: agreed === 0 || individual,
    individual,
    units,
    cents: tmsQuoteTotal(priceList, units, tmsPricingTerm(contract, priceList), moduleIds),
    stops: agreed > 0 && overage === "stop",
    moduleIds,
  };
}

/** What a meter costs: the price of the first module that has one. */
export const tmsMeterPrice = (
  modules: readonly TmsModulePrice[],
  meter: TmsUsageMeterName,
): TmsUsagePrice | undefined => modules.flatMap(({ usage }) => usage).find((price) => price.meter === meter);

export const tmsGaugePercent = ({ units, limit }: { units: number; limit: number }): number =>
  limit > 0 ? Math.min(100, Math.max(0, (units / limit) * 100)) : 0;

/** Invoices that wait for the fleet to do something. */
export const isTmsInvoiceToPay = (status: TmsInvoiceStatus): boolean =>
  [TmsInvoiceStatus.ACTION_REQUIRED, TmsInvoiceStatus.FAILED, TmsInvoiceStatus.OVERDUE].includes(status);
