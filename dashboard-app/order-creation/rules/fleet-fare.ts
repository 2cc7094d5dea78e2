/*
 * Turns a stored tariff fare into plain numbers and then into labelled, formatted rows for
 * display. `toFleetFareBreakdown` converts the amounts, and `fleetFareRows` lists base fare,
 * distances, the supplement up to the minimum fare and finally the extras. Texts, currency and
 * locale come from the caller.
 */
import { type ExtraLine, orderExtrasRows } from "#app/orders";
import { formatMoney, withSign } from "#app/runtime";
import type { FleetFareBreakdown as StoredFareBreakdown } from "#sdk/gen/pricing/v1/pricing_pb";

/** How a fare came about from the fleet's tariff. */
export type FleetFareBreakdown = {
  baseFareCents: number;
  distanceLines: { distanceMeters: number; pricePerKmCents: number; amountCents: number }[];
  minFareCents: number;
  minFareApplied: boolean;
};

export function toFleetFareBreakdown(fare: StoredFareBreakdown | undefined): FleetFareBreakdown | null {
  // A missing fare gives null, which differs from a fare whose amounts are all zero.
  if (!fare) return null;
  return {
    baseFareCents: Number(fare.baseFareCents),
    distanceLines: fare.distanceLines.map(({ distanceMeters, pricePerKmCents, amountCents }) => ({
      distanceMeters,
      pricePerKmCents: Number(pricePerKmCents),
      amountCents: Number(amountCents),
    })),
    minFareCents: Number(fare.minFareCents),
    minFareApplied: fare.minFareApplied,
  };
}

export type FleetFareLabels = {
  baseFare: string;
  distance: (values: { km: string; price: string }) => string;
  minimumFare: string;
  extra: string;
  priorityFee: string;
};

export type FleetFareRowOptions = {
  currency: string;
  locale: string;
  labels: FleetFareLabels;
  extras?: readonly ExtraLine[];
};

export type FleetFareRow = { key: string; label: string; amount: string };

/** A tariff price line by line. */
export function fleetFareRows(
  fare: FleetFareBreakdown,
  { currency, locale, labels, extras = [] }: FleetFareRowOptions,
): FleetFareRow[] {
  const money = (cents: number) => formatMoney(cents, currency, locale);
  // Only the label is rounded, for example 1500 metres to 1.5 in English; the amount of the row
  // comes from `amountCents` and is not recalculated from it.
  const kilometres = (metres: number) => (metres / 1000).toLocaleString(locale, { maximumFractionDigits: 2 });
  const rows: FleetFareRow[] = [];
  if (fare.baseFareCents > 0) rows.push({ key: "base", label: labels.baseFare, amount: money(fare.baseFareCents) });
  fare.distanceLines.forEach(({ distanceMeters, pricePerKmCents, amountCents }, index) => {
    const label = labels.distance({ km: kilometres(distanceMeters), price: money(pricePerKmCents) });
    // The index keeps keys apart when two distance lines have the same length and price.
    rows.push({ key: `distance-${index}`, label, amount: money(amountCents) });
  });
  // The sum starts with the base fare and leaves extras out, so they do not count towards the
  // minimum fare.
  const routeCents = fare.distanceLines.reduce((sum, line) => sum + line.amountCents, fare.baseFareCents);
  // The row shows only the difference: a base of 500 and distances of 1200 make 1700 cents, so a
  // minimum of 2500 adds a row of +800. Without a positive difference there is no row, even when
  // the flag is set.
  if (fare.minFareApplied && fare.minFareCents > routeCents) {
    rows.push({
      key: "minimum",
      label: labels.minimumFare,
      amount: withSign("+", money(fare.minFareCents - routeCents)),
    });
  }
  const extraRows = orderExtrasRows(extras, {
    showPrices: true,
    currency,
    locale,
    includePriorityFee: true,
    priorityFeeLabel: labels.priorityFee,
    fallbackLabel: labels.extra,
  });
  // Extras for which no amount label comes back are dropped, because a row needs an amount.
  return [
    ...rows,
    ...extraRows.flatMap(({ key, label, amountLabel }) => (amountLabel ? { key, label, amount: amountLabel } : [])),
  ];
}
