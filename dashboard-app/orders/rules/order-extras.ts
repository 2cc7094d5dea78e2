/*
 * Turns the extras of an order or quote into labelled rows with amounts in cents.
 * `orderExtrasRows` drops or renames priority fees, looks the other extras up in today's catalog
 * and joins title and detail into one label. Kinds of extras are recognised by their ids, with a
 * name or option id as further marks for the priority fee. The functions keep no state and do not
 * change their input.
 */
import { formatMoney } from "#app/runtime";
import type { OrderExtra } from "#sdk/gen/orders/v1/order_pb";
import { joinFacts } from "#sdk/locale";
import { formatMinutes } from "./durations";

/** An extra service as an order or a quote carries it. */
export type ExtraLine = Omit<OrderExtra, "$typeName" | "$unknown" | "requiredEquipmentIds">;

/** An extra as it is offered today; its name may be newer than the one in the order. */
export type CatalogExtra = {
  id: string;
  slug: string;
  name: string;
  options: readonly { id: string; name: string }[];
};

export const PRIORITY_FEE_NAME = "Priority Fee";

/**
 * One of the three marks is enough. The pattern takes "priority-fee" and "priority-fee-3" but not
 * "priority-feed".
 */
export const isPriorityFeeExtra = ({ name, extraId, optionId }: ExtraLine): boolean =>
  name.trim() === PRIORITY_FEE_NAME ||
  /^priority-fee(-.+)?$/.test(extraId.trim()) ||
  optionId.trim() === "priority_fee";

export const isWaitingFeeExtra = ({ extraId }: ExtraLine): boolean => extraId.trim().startsWith("waiting-fee-");

export const isNeutralDeliveryExtra = ({ extraId }: ExtraLine): boolean => extraId.trim() === "neutral_delivery";

/** Cents that can be counted with: whole, above 0 and exact. */
export function positiveCents(value: bigint | number | undefined): number {
  // NaN fails the comparison with 0, so unreadable amounts end as 0 just like missing and negative
  // ones.
  const cents = Math.trunc(Number(value ?? 0));
  return cents > 0 && Number.isFinite(cents) ? cents : 0;
}

export function extraAmountCents({ totalPriceCents, unitPriceCents, quantity }: ExtraLine): number {
  // `||` rather than `??`, because an unset protobuf number is 0 and has to fall through: no
  // total, a unit price of 250 and a quantity of 0 give 250.
  return positiveCents(totalPriceCents) || positiveCents(unitPriceCents) * (positiveCents(quantity) || 1);
}

export const findCatalogExtra = <Extra extends CatalogExtra>(
  catalog: readonly Extra[],
  id: string,
): Extra | undefined => catalog.find((extra) => extra.id === id || extra.slug === id);

/**
 * Skips blank texts, yet returns the chosen one untrimmed.
 */
const firstOf = (...texts: (string | undefined)[]) => texts.find((text) => text?.trim()) ?? "";

export type ExtraText = { title: string; detail?: string };

/** How an extra is called: its name with time or number, and the chosen option beside it. */
export function extraTitleAndDetail(
  extra: ExtraLine,
  fallbackLabel: string,
  catalogExtra?: CatalogExtra,
  locale = "en",
): ExtraText {
  // Returns before the names are looked at, so a stored name or option of a waiting fee is not
  // shown.
  if (isWaitingFeeExtra(extra)) return { title: locale.startsWith("de") ? "Wartezeit" : "Waiting time" };
  const name = firstOf(catalogExtra?.name, extra.name, extra.extraId, fallbackLabel);
  const option = catalogExtra?.options.find(({ id }) => id === extra.optionId);
  // The id of the option is the last resort, so a choice stays visible even when nobody supplies a
  // name for it.
  const optionName = firstOf(option?.name, extra.optionName, extra.optionId);
  return {
    title: `${name}${amountOf(extra, locale)}`,
    detail: optionName && optionName !== name ? optionName : undefined,
  };
}

function amountOf({ loadingMinutesPerUnit, quantity }: ExtraLine, locale: string): string {
  // Units of loading time are told as time, not as a number: 2 units of 15 minutes give " · 30
  // min" and no "×2".
  if (loadingMinutesPerUnit > 0) return ` · ${formatMinutes(loadingMinutesPerUnit * quantity, locale)}`;
  return quantity > 1 ? ` ×${quantity}` : "";
}

const joined = ({ title, detail }: ExtraText) => joinFacts([title, detail]);

export function extraLabel(...extra: Parameters<typeof extraTitleAndDetail>): string {
  return joined(extraTitleAndDetail(...extra));
}

export type OrderExtraRow = ExtraText & {
  key: string;
  extraId: string;
  label: string;
  amountCents: number;
  amountLabel?: string;
};

export type OrderExtrasOptions = {
  catalogExtras?: readonly CatalogExtra[];
  showPrices?: boolean;
  currency?: string;
  locale?: string;
  includePriorityFee?: boolean;
  priorityFeeLabel?: string;
  fallbackLabel?: string;
};

/** An order's extras as lines to read. */
export function orderExtrasRows(
  extras: readonly ExtraLine[] | undefined,
  {
    catalogExtras = [],
    showPrices = false,
    currency = "EUR",
    locale,
    includePriorityFee = false,
    priorityFeeLabel = "",
    fallbackLabel = "",
  }: OrderExtrasOptions = {},
): OrderExtraRow[] {
  // Filtering comes first, so `position` counts the extras that remain, not their places in the
  // order.
  return (extras ?? [])
    .filter((extra) => includePriorityFee || !isPriorityFeeExtra(extra))
    .map((extra, position) => {
      const text: ExtraText = isPriorityFeeExtra(extra)
        ? { title: priorityFeeLabel || extra.name }
        : extraTitleAndDetail(extra, fallbackLabel, findCatalogExtra(catalogExtras, extra.extraId), locale);
      const amountCents = positiveCents(extra.totalPriceCents);
      return {
        ...text,
        key: extraKey(extra, position),
        extraId: extra.extraId,
        label: joined(text),
        amountCents,
        amountLabel: showPrices && amountCents > 0 ? formatMoney(amountCents, currency, locale) : undefined,
      };
    })
    .filter(({ label }) => label.trim());
}

/**
 * The position stands in for a missing option and keeps two such lines of one extra apart: "lift"
 * in third place becomes "lift-2".
 */
export const extraKey = ({ extraId, optionId }: ExtraLine, position: number): string =>
  `${extraId || "extra"}-${optionId || position}`;
