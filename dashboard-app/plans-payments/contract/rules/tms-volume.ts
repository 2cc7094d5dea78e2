import { TmsOverageChoice } from "#sdk/gen/payments/v1/tms_contract_pb";
import type { TmsPriceList } from "./tms-price-list";

/** What happens to orders above the agreed volume: they go on, or none are taken. */
export type TmsOverage = "continue" | "stop";

export type TmsTierBreakdownRow = {
  /** The first order of the tier. */
  from: number;
  /** The last one; null where the tier is open. */
  to: number | null;
  flatAmountCents: number;
  unitAmountCents: number;
  /** How many of the orders fall into the tier. */
  units: number;
  amountCents: number;
};

/** A volume that a fleet can choose. */
export type TmsVolumeOption = {
  units: number;
  /** The price is agreed in person. */
  individual: boolean;
  /** Only where the price is fixed. */
  perWorkday?: number;
};

const WORKDAYS_IN_MONTH = 20;

/** How so many orders spread over the tiers; each tier prices only its own. */
export function tmsTierBreakdown({ disposition }: TmsPriceList, units: number): TmsTierBreakdownRow[] {
  let below = 0;
  return disposition.tiers.map(({ upToUnits, flatAmountCents, unitAmountCents }) => {
    const inTier = Math.max(0, Math.min(units, upToUnits || Number.POSITIVE_INFINITY) - below);
    const row = {
      from: below + 1,
      to: upToUnits || null,
      flatAmountCents,
      unitAmountCents,
      units: inTier,
      amountCents: inTier > 0 ? flatAmountCents + inTier * unitAmountCents : 0,
    };
    below = upToUnits;
    return row;
  });
}

export const tmsDispositionAmount = (priceList: TmsPriceList, units: number): number =>
  tmsTierBreakdown(priceList, units).reduce((sum, { amountCents }) => sum + amountCents, 0);

/** How many orders a month cost nothing. */
export function tmsFreeTierUnits({ disposition }: TmsPriceList): number {
  const [first] = disposition.tiers;
  return first && first.flatAmountCents === 0 && first.unitAmountCents === 0 ? first.upToUnits : 0;
}

/** The volumes to choose from; the last is for fleets so large that their price is agreed in person. */
export function tmsVolumeOptions(priceList: TmsPriceList): TmsVolumeOption[] {
  const { tiers, enterpriseFromUnits } = priceList.disposition;
  const free = tmsFreeTierUnits(priceList);
  return [
    ...tiers
      .filter(({ upToUnits }) => upToUnits > free && upToUnits < enterpriseFromUnits)
      .map(({ upToUnits: units }) => ({
        units,
        individual: false,
        perWorkday: Math.round(units / WORKDAYS_IN_MONTH),
      })),
    { units: enterpriseFromUnits, individual: true },
  ];
}

/** The volume that covers so many orders; where none does, the largest with a fixed price. */
export function tmsVolumeOptionFor(options: readonly TmsVolumeOption[], units: number): TmsVolumeOption | undefined {
  const count = Math.max(0, units);
  let below = -1;
  for (const option of options) {
    if (option.individual ? count >= option.units : below < count && count <= option.units) return option;
    below = option.units;
  }
  return options.filter(({ individual }) => !individual).at(-1);
}

/** For offers that mark a volume agreed for one fleet alone. @public */
export const isStandardTmsVolume = (priceList: TmsPriceList, units: number): boolean =>
  tmsVolumeOptions(priceList).some((option) => !option.individual && option.units === units);

/** What each order beyond a volume costs; null where the price list names no price for it. */
export function tmsUnitPriceAbove(priceList: TmsPriceList, units: number): number | null {
  const next = tmsTierBreakdown(priceList, 0).find(({ from }) => from === units + 1);
  return next && next.unitAmountCents > 0 ? next.unitAmountCents : null;
}

/** From how many orders on a fleet is told that its ceiling comes near. */
export const tmsCeilingNoticeThreshold = (units: number): number => Math.ceil((units * 4) / 5);

export const overageFromRenewalChoice = (choice: TmsOverageChoice): TmsOverage =>
  choice === TmsOverageChoice.STOP ? "stop" : "continue";

export const renewalChoiceFromOverage = (overage: TmsOverage): TmsOverageChoice =>
  overage === "stop" ? TmsOverageChoice.STOP : TmsOverageChoice.CONTINUE;
