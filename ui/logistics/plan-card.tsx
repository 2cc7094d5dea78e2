/*
 * Shows one plan as a card, from name and price down to its highlights. `planPrice` turns the plan
 * and the chosen billing into the amounts, `money` formats them in the plan's currency, and
 * `fillAmount` puts them into the translated messages. The card holds no state and does nothing
 * itself: buttons come in as `action` and `headerAction`. Optional parts are left out when empty,
 * while the bands for tagline, price and yearly note keep their height even without text.
 */
import { Check, Package } from "lucide-react";
import type { ReactNode } from "react";
import { cn } from "#ui/foundation";
import { type PlanBilling, planPrice } from "./plan-price";

export type PlanCardPlan = {
  id: string;
  name: string;
  tagline: string;
  /**
   * In hundredths of the currency, as the card divides by 100 before formatting.
   */
  monthlyAmountCents: number;
  /** For a whole year. */
  annualAmountCents: number | bigint;
  /**
   * Has to be a three-letter currency code such as `USD`; `Intl.NumberFormat` throws on a
   * malformed one, and the card would not render.
   */
  currency: string;
  /** By the month; 0 for none or any number. */
  includedOrders: number;
  /**
   * Each text is also the React key of its line, so no two in one plan may be alike.
   */
  highlights: readonly string[];
  overageNote?: string | undefined;
  /**
   * Gives the card a stronger border and shadow; the badge appears only if `mostPopular` has a
   * text as well.
   */
  popular: boolean;
  /** Stands in place of a price. */
  customPriceLabel?: string | undefined;
};

export type PlanCardLabels = {
  mostPopular?: string;
  perMonth: string;
  includedOrdersSuffix: string;
  /**
   * Stands in the row when `includedOrders` is 0. If it is missing too, the row stays empty but
   * keeps its height.
   */
  includedOrdersUnlimited?: string;
  /** Unformatted messages with one place for an amount. */
  annualSaving: string;
  /**
   * Used when there is no saving to tell of and the yearly amount is above zero, so the two
   * messages never show together.
   */
  annualBilling: string;
};

export type PlanCardProps = {
  plan: PlanCardPlan;
  billing: PlanBilling;
  labels: PlanCardLabels;
  locale?: string;
  action?: ReactNode;
  headerAction?: ReactNode;
  /**
   * The label is the React key of its row, so labels must differ within one card.
   */
  metaRows?: readonly { label: string; value: ReactNode }[];
  accent?: { value: ReactNode; label: ReactNode; delta?: ReactNode };
  fitNote?: ReactNode;
  /**
   * False hides the row of orders only; the section around it stays as long as a note or a meta
   * row needs it.
   */
  showIncludedOrders?: boolean;
  className?: string;
};

/** One subscription plan. Each band has a least height, so that cards side by side line up. */
export function PlanCard({
  plan,
  billing,
  labels,
  locale = "en-US",
  action,
  headerAction,
  metaRows = [],
  accent,
  fitNote,
  showIncludedOrders = true,
  className,
}: PlanCardProps) {
  // The large figure is a price per month under either billing; the line below it prefers
  // `annualSavingCents` and falls back to `annualCents`.
  const price = planPrice(plan, billing);
  // For example, 4900 cents in USD become `$49.00` under `en-US`. The locale decides only the
  // notation, not the currency.
  const money = (cents: number) =>
    new Intl.NumberFormat(locale, { style: "currency", currency: plan.currency }).format(cents / 100);

  // The least heights hold only as long as the content fits: the tagline is cut after three lines
  // for that reason, and a long name is truncated. The list of highlights takes up the room that
  // is left.
  return (
    <article
      className={cn(
        "flex min-h-132 flex-col rounded-lg border bg-white p-6",
        plan.popular ? "border-trovela-navy/25 shadow-md" : "border-trovela-creme/80 shadow-sm",
        className,
      )}
    >
      <div className="flex min-h-7 flex-wrap items-center gap-x-2 gap-y-1">
        <h3 className="max-w-full truncate font-bold text-trovela-navy text-xl">{plan.name}</h3>
        {plan.popular && labels.mostPopular && (
          <span className="shrink-0 rounded-md bg-trovela-blue/10 px-2 py-1 font-semibold text-[11px] text-trovela-blue uppercase leading-none">
            {labels.mostPopular}
          </span>
        )}
        {headerAction && <div className="ms-auto shrink-0">{headerAction}</div>}
      </div>
      <p className="min-h-18 text-sm text-trovela-grey leading-6">
        <span className="line-clamp-3">{plan.tagline}</span>
      </p>
      <div className="flex min-h-20 flex-wrap items-end gap-x-2">
        <span className="font-bold text-[2.35rem] text-trovela-navy leading-tight">
          {plan.customPriceLabel || money(price.perMonthCents)}
        </span>
        {!plan.customPriceLabel && (
          <span className="pb-1.5 font-medium text-sm text-trovela-grey">{labels.perMonth}</span>
        )}
      </div>
      <div className="min-h-10 pt-1 text-sm">
        {price.annualSavingCents > 0 ? (
          <p className="font-semibold text-green-text">
            {fillAmount(labels.annualSaving, money(price.annualSavingCents))}
          </p>
        ) : (
          price.annualCents > 0 && (
            <p className="text-trovela-grey">{fillAmount(labels.annualBilling, money(price.annualCents))}</p>
          )
        )}
      </div>
      {accent && (
        <div className="mb-4 flex min-h-14 items-center justify-between gap-3 rounded-lg border border-trovela-blue/15 bg-trovela-blue/5 px-3 py-2">
          <div className="min-w-0">
            <p className="font-semibold text-sm text-trovela-navy">{accent.value}</p>
            <p className="text-trovela-grey text-xs">{accent.label}</p>
          </div>
          {accent.delta && (
            <span className="shrink-0 rounded-md bg-white px-2 py-1 font-semibold text-[11px] text-green-text">
              {accent.delta}
            </span>
          )}
        </div>
      )}
      {(showIncludedOrders || plan.overageNote || metaRows.length > 0 || fitNote) && (
        <div className="mb-4 flex flex-col gap-2 border-trovela-creme border-t pt-3">
          {showIncludedOrders && <IncludedOrders plan={plan} labels={labels} locale={locale} />}
          {plan.overageNote && <p className="text-trovela-grey text-xs">{plan.overageNote}</p>}
          {metaRows.map((row) => (
            <div key={row.label} className="flex justify-between gap-3 text-sm">
              <span className="text-trovela-grey">{row.label}</span>
              <span className="text-end font-semibold text-trovela-navy">{row.value}</span>
            </div>
          ))}
          {fitNote && <p className="min-h-8 text-trovela-grey text-xs">{fitNote}</p>}
        </div>
      )}
      {action && <div className="min-h-13">{action}</div>}
      <ul className="mt-4 flex flex-1 flex-col gap-2">
        {plan.highlights.map((highlight) => (
          <li key={highlight} className="flex gap-2 text-sm text-trovela-700">
            <Check aria-hidden="true" className="mt-0.5 size-4 shrink-0 text-trovela-blue" />
            {highlight}
          </li>
        ))}
      </ul>
    </article>
  );
}

/**
 * Tells how many orders a plan includes, with a number and its suffix or with the wording for no
 * limit.
 */
function IncludedOrders({ plan, labels, locale }: Pick<PlanCardProps, "plan" | "labels"> & { locale: string }) {
  // 1500 becomes `1,500` under `en-US`. Zero gives undefined, not "0", and so leads to the other
  // text.
  const count = plan.includedOrders > 0 ? new Intl.NumberFormat(locale).format(plan.includedOrders) : undefined;
  const text = count ? labels.includedOrdersSuffix : labels.includedOrdersUnlimited;
  // The paragraph is rendered even without a text, so that the rows below start at the same height
  // as in the card beside it.
  return (
    <p className="flex min-h-10 items-center gap-2 font-medium text-sm text-trovela-navy">
      {text && (
        <>
          <Package aria-hidden="true" className="size-4 shrink-0 text-trovela-blue" />
          <span>
            {count && <b className="font-semibold">{count} </b>}
            {text}
          </span>
        </>
      )}
    </p>
  );
}

/**
 * Puts the amount in place of the first pair of braces, whatever name stands in them: `Save
 * {amount} a year` with `$98.00` gives `Save $98.00 a year`. A message without braces comes back
 * unchanged.
 */
function fillAmount(message: string, amount: string): string {
  // The amount is returned from a function because `replace` would read sequences such as `$&` in
  // a plain string as patterns, and a formatted amount may well hold a dollar sign.
  return message.replace(/\{[^{}]*\}/, () => amount);
}
