/*
 * Splits the price of an order into parts that add up, and turns those into labelled rows.
 * quotePriceComposition checks the amounts and derives transport as the remainder;
 * priceBreakdownRows builds on that result, adds the priority fee and lays out the rows. Amounts
 * that are not exact cents, or that contradict each other, give undefined rather than a partial
 * price. Extras are itemised where their lines match their total and shown as one sum otherwise.
 */
import { formatMoney } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { type CatalogExtra, type ExtraLine, orderExtrasRows } from "./order-extras";

type Amount = bigint | number | undefined;

/** An amount that can be counted with exactly: whole cents, not below 0. */
export function exactCents(value: Amount): number | undefined {
  // Number(undefined) is NaN, so a missing amount fails the check below. A bigint too large for a
  // number may be rounded here, but it still lands outside the safe range and is refused.
  const cents = Number(value);
  return Number.isSafeInteger(cents) && cents >= 0 ? cents : undefined;
}

export type PriceAmounts = {
  /** What the customer pays, after the discount. */
  amountCents: Amount;
  customerFeeCents?: Amount;
  extrasTotalCents?: Amount;
  extraLines?: readonly ExtraLine[];
  discountCents?: Amount;
  cargoInsuranceCents?: Amount;
};

export type PriceComposition = {
  totalCents: number;
  transportCents: number;
  customerFeeCents: number;
  cargoInsuranceCents: number;
  extrasTotalCents: number;
  /** Only where they make up the total of the extras. */
  extraLines: readonly ExtraLine[];
  discountCents: number;
};

/** The parts of a price. They always make up its total; where they cannot, there are none. */
export function quotePriceComposition(amounts: PriceAmounts): PriceComposition | undefined {
  const totalCents = exactCents(amounts.amountCents);
  // An absent part counts as 0, while one that is present but not exact, such as -1 or 2.5, makes
  // the whole composition undefined. The total has no such default.
  const customerFeeCents = exactCents(amounts.customerFeeCents ?? 0);
  const cargoInsuranceCents = exactCents(amounts.cargoInsuranceCents ?? 0);
  const extrasTotalCents = exactCents(amounts.extrasTotalCents ?? 0);
  const discountCents = exactCents(amounts.discountCents ?? 0);
  if (
    totalCents === undefined ||
    customerFeeCents === undefined ||
    cargoInsuranceCents === undefined ||
    extrasTotalCents === undefined ||
    discountCents === undefined
  ) {
    return undefined;
  }
  // The total is what remains after the discount, so the discount is added back before the other
  // parts are taken off: 5000 paid, 500 discount, 300 fee, 200 insurance and 1000 extras leave
  // 5000 + 500 - 300 - 200 - 1000 = 4000 for transport. A negative remainder means that the parts
  // exceed the price.
  const transportCents = totalCents + discountCents - customerFeeCents - cargoInsuranceCents - extrasTotalCents;
  if (!Number.isSafeInteger(transportCents) || transportCents < 0) return undefined;
  const lines = amounts.extraLines ?? [];
  // One line without an exact amount turns the sum into NaN, which equals nothing, so the lines
  // are dropped below while the total of the extras stays.
  const linesTotal = lines.reduce((sum, line) => sum + (exactCents(line.totalPriceCents) ?? Number.NaN), 0);
  return {
    totalCents,
    transportCents,
    customerFeeCents,
    cargoInsuranceCents,
    extrasTotalCents,
    extraLines: linesTotal === extrasTotalCents ? lines : [],
    discountCents,
  };
}

const DISCOUNT_LABEL_KEYS = { welcome: "welcomeDiscount", voucher: "voucher", voucher_code: "voucherCode" } as const;

export type DiscountKind = keyof typeof DISCOUNT_LABEL_KEYS;
export type OrderDiscount = { amountCents: number; kind?: DiscountKind };
export type DiscountLabelKey = (typeof DISCOUNT_LABEL_KEYS)[DiscountKind] | "discount";

export function normalizeDiscountKind(text: string | undefined): DiscountKind | undefined {
  const kind = text?.trim().toLowerCase() ?? "";
  // Object.hasOwn ignores inherited names: "constructor" gives undefined, whereas " Voucher " is
  // trimmed and lowercased to a known kind.
  return Object.hasOwn(DISCOUNT_LABEL_KEYS, kind) ? (kind as DiscountKind) : undefined;
}

export function orderDiscount(order: Pick<Order, "pricingSnapshot">): OrderDiscount | undefined {
  const amountCents = exactCents(order.pricingSnapshot?.discountTotal?.amountCents);
  // A discount of 0 is treated like a missing one.
  return amountCents ? { amountCents, kind: normalizeDiscountKind(order.pricingSnapshot?.discountKind) } : undefined;
}

export const discountLabelKey = ({ kind }: { kind?: DiscountKind }): DiscountLabelKey =>
  kind ? DISCOUNT_LABEL_KEYS[kind] : "discount";

export type PriceRowKind = "transport" | "extra" | "serviceFee" | "cargoInsurance" | "priorityFee" | "discount";

/** Texts that the caller gives to the rows. */
export type PriceRowLabel = Exclude<PriceRowKind, "extra"> | "extras" | DiscountLabelKey;

/** One line of a price. The discount is a saving: its amount counts against the others. */
export type PriceRow = {
  key: string;
  kind: PriceRowKind;
  label: string;
  title: string;
  detail?: string;
  amountCents: number;
  value: string;
  tone?: "saving";
};

export type PriceBreakdown = { rows: PriceRow[]; totalCents: number; total: string; discount?: PriceRow };

/** A price line by line: transport first, the discount last. */
export function priceBreakdownRows(
  amounts: PriceAmounts & { priorityFeeCents?: Amount; discountKind?: string },
  {
    catalogExtras,
    currency = "EUR",
    label,
    locale,
  }: {
    catalogExtras?: readonly CatalogExtra[];
    currency?: string;
    label: (key: PriceRowLabel) => string;
    locale: string;
  },
): PriceBreakdown | undefined {
  const parts = quotePriceComposition(amounts);
  const priorityFeeCents = exactCents(amounts.priorityFeeCents ?? 0);
  if (!parts || priorityFeeCents === undefined) return undefined;

  const money = (cents: number) => formatMoney(cents, currency, locale);
  // The key follows the label unless it is given. The discount passes a fixed key, because its
  // label changes with its kind.
  const row = (kind: PriceRowKind, amountCents: number, labelKey: PriceRowLabel, key: string = labelKey): PriceRow => {
    const text = label(labelKey);
    return { key, kind, label: text, title: text, amountCents, value: money(amountCents) };
  };

  const extras = orderExtrasRows(parts.extraLines, {
    catalogExtras,
    currency,
    locale,
    showPrices: true,
    fallbackLabel: label("extras"),
  }).map(
    ({ key, title, detail, label: text, amountCents, amountLabel = "" }): PriceRow => ({
      key: `extra-${key}`,
      kind: "extra",
      label: text,
      title,
      detail,
      amountCents,
      value: amountLabel,
    }),
  );
  // Lines that leave something out would not make up the total.
  const hasLines = extras.reduce((sum, { amountCents }) => sum + amountCents, 0) === parts.extrasTotalCents;
  // amountCents stays positive and just the formatted value carries the minus, so whoever adds up
  // the rows has to subtract this one.
  const discount: PriceRow | undefined =
    parts.discountCents > 0
      ? {
          ...row(
            "discount",
            parts.discountCents,
            discountLabelKey({ kind: normalizeDiscountKind(amounts.discountKind) }),
            "discount",
          ),
          value: money(-parts.discountCents),
          tone: "saving",
        }
      : undefined;
  // Rows of 0 are left out here, whereas the transport row is shown even at 0. The single extras
  // row steps in when the itemised lines are not used.
  const others = [
    hasLines ? undefined : row("extra", parts.extrasTotalCents, "extras"),
    row("serviceFee", parts.customerFeeCents, "serviceFee"),
    row("cargoInsurance", parts.cargoInsuranceCents, "cargoInsurance"),
    row("priorityFee", priorityFeeCents, "priorityFee"),
  ].filter((entry) => entry !== undefined && entry.amountCents > 0) as PriceRow[];

  // The priority fee comes on top of the composed total and is not taken out of transport: 5000
  // with a fee of 400 gives 5400.
  const totalCents = parts.totalCents + priorityFeeCents;
  return {
    rows: [
      row("transport", parts.transportCents, "transport"),
      ...(hasLines ? extras : []),
      ...others,
      ...(discount ? [discount] : []),
    ],
    totalCents,
    total: money(totalCents),
    discount,
  };
}
