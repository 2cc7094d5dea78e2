import { ExtraType } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { emptyPlaceOrderExtras, type PlaceOrderExtras, type SelectedPlaceOrderExtra } from "./place-order-extras";

type ExtraOption = { id: string; name: string; priceDeltaCents: number; sortOrder: number };

/** A service that comes with a vehicle type, as the form offers it. */
export type OfferedExtra = {
  id: string;
  slug: string;
  name: string;
  description: string;
  type: ExtraType;
  basePriceCents: number;
  /** The price for this vehicle type; 0 while the base price applies. */
  priceOverrideCents: number;
  required: boolean;
  defaultSelected: boolean;
  /** 0 for no limit. */
  maxQuantity: number;
  sortOrder: number;
  options: ExtraOption[];
};

const extraTypes = new Map<string, ExtraType>([
  ["select_one", ExtraType.SELECT_ONE],
  ["select_many", ExtraType.SELECT_MANY],
  ["quantity", ExtraType.QUANTITY],
  ["loading_time", ExtraType.LOADING_TIME],
]);

/** The type of an extra in a fleet's catalogue, which names it. What is unknown is a plain yes or no. */
export const toExtraType = (name: string): ExtraType => extraTypes.get(name.trim().toLowerCase()) ?? ExtraType.BOOLEAN;

type ExtraKind = Pick<OfferedExtra, "type" | "options">;

/** Loading time is one of its options or, without any, a number of steps. */
export const isCountedExtra = ({ type, options }: ExtraKind): boolean =>
  type === ExtraType.QUANTITY || (type === ExtraType.LOADING_TIME && options.length === 0);

export const takesOneOption = ({ type, options }: ExtraKind): boolean =>
  type === ExtraType.SELECT_ONE || (type === ExtraType.LOADING_TIME && options.length > 0);

const hasOptions = (extra: ExtraKind): boolean => takesOneOption(extra) || extra.type === ExtraType.SELECT_MANY;

/** An extra as chosen, within what its catalogue entry allows; null when nothing of it is chosen. */
function chooseExtra(
  extra: OfferedExtra,
  { optionIds = [], quantity = 1 }: { optionIds?: readonly string[]; quantity?: number },
): SelectedPlaceOrderExtra | null {
  const known = extra.options.filter(({ id }) => optionIds.includes(id));
  const options = hasOptions(extra) ? known.slice(0, takesOneOption(extra) ? 1 : undefined) : [];
  // An extra that has to be taken stays, even when the fleet offers nothing to choose of it.
  const isBare = extra.required && extra.options.length === 0;
  if ((hasOptions(extra) && options.length === 0 && !isBare) || quantity < 1) return null;
  return {
    extraId: extra.id,
    slug: extra.slug,
    name: extra.name,
    type: extra.type,
    optionIds: options.map(({ id }) => id),
    optionNames: options.map(({ name }) => name),
    ...(isCountedExtra(extra) && { quantity: Math.min(Math.trunc(quantity), extra.maxQuantity || quantity) }),
  };
}

/** The option that stands for an extra about which nothing was said. */
const firstOptionIds = ({ options }: OfferedExtra): string[] =>
  options
    .toSorted((a, b) => a.sortOrder - b.sortOrder)
    .slice(0, 1)
    .map(({ id }) => id);

const firstChoice = (extra: OfferedExtra) => chooseExtra(extra, { optionIds: firstOptionIds(extra) });

/**
 * Changes one extra: `false` takes it out, options and quantity say what of it is wanted. A required extra stays with its
 * first choice.
 */
export function setExtra(
  extras: PlaceOrderExtras,
  extra: OfferedExtra,
  choice: boolean | { optionIds?: readonly string[]; quantity?: number },
): PlaceOrderExtras {
  const wanted = choice === true ? firstChoice(extra) : choice && chooseExtra(extra, choice);
  const chosen = wanted || (extra.required ? firstChoice(extra) : null);
  const { [extra.id]: _, ...others } = extras.selected;
  return { ...extras, selected: chosen ? { ...others, [extra.id]: chosen } : others };
}

/**
 * Fits a selection to what a vehicle type offers. `adjusted` tells that something the user had chosen is gone. With a new
 * vehicle type, extras that usually belong to it are chosen too.
 */
export function fitExtrasToCatalog(
  extras: PlaceOrderExtras,
  offered: readonly OfferedExtra[],
  { withDefaults = false }: { withDefaults?: boolean } = {},
): { extras: PlaceOrderExtras; adjusted: boolean } {
  let fitted: PlaceOrderExtras = { ...emptyPlaceOrderExtras(), tipAmount: extras.tipAmount, notes: extras.notes };
  for (const extra of offered) {
    const chosen = extras.selected[extra.id];
    // Whoever wants one of several still wants one when his is no longer there.
    const isGone = takesOneOption(extra) && !extra.options.some(({ id }) => chosen?.optionIds.includes(id));
    if (chosen) fitted = setExtra(fitted, extra, isGone ? { ...chosen, optionIds: firstOptionIds(extra) } : chosen);
    else if (extra.required || (withDefaults && extra.defaultSelected)) fitted = setExtra(fitted, extra, true);
  }
  const isKept = ({ extraId, optionIds, quantity = 0 }: SelectedPlaceOrderExtra) => {
    const kept = fitted.selected[extraId];
    return kept && optionIds.every((id) => kept.optionIds.includes(id)) && (kept.quantity ?? quantity) >= quantity;
  };
  return { extras: fitted, adjusted: !Object.values(extras.selected).every(isKept) };
}

/** The extras as requests carry them: each chosen option is a line of its own. */
export function selectedExtraLines(
  extras: Pick<PlaceOrderExtras, "selected">,
): { extraId: string; optionId: string; quantity: number }[] {
  return Object.values(extras.selected).flatMap(({ extraId, optionIds, quantity = 1 }) =>
    (optionIds.length > 0 ? optionIds : [""]).map((optionId) => ({ extraId, optionId, quantity })),
  );
}

export function selectedExtrasTotalCents(
  extras: Pick<PlaceOrderExtras, "selected">,
  offered: readonly OfferedExtra[],
): number {
  return selectedExtraLines(extras).reduce((total, { extraId, optionId, quantity }) => {
    const extra = offered.find(({ id }) => id === extraId);
    if (!extra) return total;
    const option = extra.options.find(({ id }) => id === optionId);
    const unitCents = (extra.priceOverrideCents || extra.basePriceCents) + (option?.priceDeltaCents ?? 0);
    return total + unitCents * quantity;
  }, 0);
}
