/*
 * Works out the extra fee for priority on an order: the fee it already has, the amounts to
 * suggest, and whether a raised or typed amount is acceptable. Suggestions and checks both draw
 * their ceiling from normalizePriorityFeeConfig, so unusable settings fall back to the same
 * defaults. Amounts are in cents, shares in basis points.
 */
import { type ExtraLine, extraAmountCents, isPriorityFeeExtra, positiveCents } from "./order-extras";

/** What an extra fee may be: suggestions as shares of the fare, and a ceiling. */
export type PriorityFeeConfig = { presetBps: readonly number[]; maxFeeCents: number };

const DEFAULT_PRESET_BPS = [400, 800, 1200];
const PRESETS_WITHOUT_FARE_CENTS = [300, 500, 800];
const MAX_FEE_CENTS = 50_000;
const MIN_PRESET_CENTS = 100;
const STEP_CENTS = 50;

const sum = (amounts: readonly number[]) => amounts.reduce((total, amount) => total + amount, 0);
const ascending = (numbers: readonly number[]) => [...new Set(numbers)].sort((a, b) => a - b);

/** The fee that stands on an order. Old orders carry it only inside the total of their extras. */
export function currentPriorityFeeCents({
  extras,
  extrasTotalCents,
  inferFromAggregate = false,
}: {
  extras: readonly ExtraLine[];
  extrasTotalCents?: bigint | number;
  inferFromAggregate?: boolean;
}): number {
  const fee = sum(extras.filter(isPriorityFeeExtra).map(extraAmountCents));
  if (fee > 0 || !inferFromAggregate) return fee;
  const others = sum(extras.filter((extra) => !isPriorityFeeExtra(extra)).map(extraAmountCents));
  // Whatever the other extras do not explain is taken as the fee: a total of 1500 with 1000 in
  // other lines gives 500.
  return Math.max(0, positiveCents(extrasTotalCents) - others);
}

export function normalizePriorityFeeConfig(
  settings: { presetBps?: unknown; maxFeeCents?: bigint | number } | undefined,
): PriorityFeeConfig {
  const given = Array.isArray(settings?.presetBps) ? settings.presetBps.map((bps) => Math.round(Number(bps))) : [];
  // Exactly three distinct shares must remain, or all three defaults apply: 400, 400, 800 shrinks
  // to two and is replaced. Entries that are not numbers became NaN and fail the range check.
  const presetBps = ascending(given.filter((bps) => bps >= 50 && bps <= 5000));
  const maximum = Math.round(Number(settings?.maxFeeCents));
  return {
    presetBps: presetBps.length === 3 ? presetBps : DEFAULT_PRESET_BPS,
    maxFeeCents: maximum >= 1 && maximum <= MAX_FEE_CENTS ? maximum : MAX_FEE_CENTS,
  };
}

export function priorityFeePresets(
  fareCents: number,
  settings?: Parameters<typeof normalizePriorityFeeConfig>[0],
): number[] {
  const { presetBps, maxFeeCents } = normalizePriorityFeeConfig(settings);
  const capped = (cents: number) => Math.min(maxFeeCents, cents);
  if (!Number.isFinite(fareCents) || fareCents <= 0) return ascending(PRESETS_WITHOUT_FARE_CENTS.map(capped));
  const fees = presetBps.map((bps) => {
    // For a fare of 2000, the default shares give 80, 160 and 240, which become 100, 200 and 250
    // after the minimum and the rounding up to steps.
    const share = Math.max(MIN_PRESET_CENTS, capped(Math.round((fareCents * bps) / 10_000)));
    // Capped again, since the minimum or the rounding can lift a fee above the ceiling.
    return capped(Math.ceil(share / STEP_CENTS) * STEP_CENTS);
  });
  // Equal fees merge, so a low fare can yield fewer than three suggestions.
  return ascending(fees);
}

export type PriorityFeeAmount = { amountCents: number } | { error: "invalid" | "maxExceeded" };

function withinMaximum(amountCents: number, maxFeeCents: number | undefined): PriorityFeeAmount {
  // An amount equal to the maximum is accepted; without a usable maximum the default ceiling
  // applies.
  const isAbove = amountCents > normalizePriorityFeeConfig({ maxFeeCents }).maxFeeCents;
  return isAbove ? { error: "maxExceeded" } : { amountCents };
}

/** The new total of the fee; that is what the platform wants to hear. */
export function raisePriorityFee(currentCents: number, incrementCents: number, maxCents?: number): PriorityFeeAmount {
  const increment = Math.round(incrementCents);
  const total = Math.max(0, Math.round(currentCents)) + increment;
  return Number.isFinite(total) && increment > 0 ? withinMaximum(total, maxCents) : { error: "invalid" };
}

/** An amount as people type it: "12,5". */
export function parsePriorityFeeInput(text: string, maxCents?: number): PriorityFeeAmount {
  const amount = Number.parseFloat(text.trim().replace(",", "."));
  return amount > 0 && Number.isFinite(amount)
    ? withinMaximum(Math.round(amount * 100), maxCents)
    : { error: "invalid" };
}
