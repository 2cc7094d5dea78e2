/*
 * Lays out the cost of a selection: headline, amounts, what is due today, a timeline, the
 * concluding button and the help line. It decides no prices; amounts arrive in cents and are put
 * into words or money here, in one currency. The error, the action and the legal text are handed
 * in ready made, so the component knows nothing of how a contract is concluded. All amount lines,
 * whether part, discount or total, go through the same row.
 */
import { Check, Phone } from "lucide-react";
import type { ReactNode } from "react";
import { formatTmsMoney } from "#app/plans-payments/contract";
import { DashboardLink } from "#app/runtime";
import { formatPhoneNumber } from "#app/runtime/phones";
import { SUPPORT_PHONE } from "#sdk/addresses";
import { useLocale, useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { TmsUsageNotesPopover } from "./tms-usage-notes-popover";

/** An amount of null is agreed in person. */
type SummaryLine = { label: string; sub?: string | undefined; cents: number | null };

export type TmsCheckoutSummaryProps = {
  currency: string;
  /**
   * Above zero, the free days become the large line and the headline shrinks beneath them. With 14
   * the reader sees the free time first; with 0 the headline itself is large.
   */
  freeDays: number;
  headline: string;
  /**
   * `key` tells the lines apart for React, so it must be unique within the list.
   */
  lines: (SummaryLine & { key: string })[];
  /**
   * Given as a positive number and negated when drawn: 2000 here is shown as minus 2000 cents.
   */
  discount?: { label: string; sub?: string; cents: number } | undefined;
  /**
   * Left out when there is no sum to show. The usage notes hang on this row, so without a total
   * they are not shown either.
   */
  total?: SummaryLine | undefined;
  usageNotes: readonly string[];
  /**
   * Kept in the order given; the first entry gets the filled dot.
   */
  timeline: readonly { key: string; label: string; text: string }[];
  action: ReactNode;
  legal?: ReactNode;
  error?: ReactNode;
  /**
   * The text is also the React key, so no perk may appear twice.
   */
  perks: readonly string[];
};

/** What the fleet has chosen, what it will cost and when, and the button that concludes it. */
export function TmsCheckoutSummary({ currency, freeDays, headline, ...props }: TmsCheckoutSummaryProps) {
  const { lines, discount, total, usageNotes, timeline, perks } = props;
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.checkout");
  const locale = useLocale();
  // Null and 0 are different things here: null is worded as an individual price, while 0 is
  // formatted as money. A truthiness check would turn a free line into one that has to be
  // negotiated.
  const money = (cents: number | null) =>
    cents === null ? t("tierIndividual") : formatTmsMoney(cents, currency, locale);
  // On large screens the card is limited in height and scrolls by itself. The negative margins and
  // offset of the button area cancel the card's padding, so that the white strip covers the full
  // width and no text shows through below it. The amount due today is a fixed zero, independent of
  // the lines above.
  return (
    <aside
      aria-label={t("summaryTitle")}
      className="thin-scrollbar rounded-2xl bg-white p-6 text-sm shadow-xs lg:max-h-[calc(100dvh-8rem)] lg:overflow-y-auto"
    >
      <p className="text-trovela-grey">{t("summaryTitle")}</p>
      {freeDays > 0 && <p className="mt-1 font-semibold text-2xl">{t("summaryFree", { days: freeDays })}</p>}
      <p className={cn("mt-1", freeDays > 0 ? "text-trovela-grey" : "font-semibold text-2xl")}>{headline}</p>

      <dl className="mt-5 flex flex-col gap-2">
        {lines.map(({ key, label, sub, cents }) => (
          <AmountRow key={key} label={label} sub={sub} amount={money(cents)} />
        ))}
        {discount && (
          <AmountRow
            label={discount.label}
            sub={discount.sub}
            amount={money(-discount.cents)}
            className="text-green-text"
          />
        )}
        {total && (
          <AmountRow
            label={total.label}
            sub={total.sub}
            amount={money(total.cents)}
            note={usageNotes.length > 0 && <TmsUsageNotesPopover label={t("usageInfo")} notes={usageNotes} />}
            className="mt-2 border-trovela-navy border-t-2 pt-3 [&_dd]:font-semibold [&_dd]:text-xl"
          />
        )}
      </dl>
      <dl className="mt-4 rounded-lg border border-trovela-creme p-3">
        <AmountRow label={t("todayDue")} amount={money(0)} className="font-semibold" />
      </dl>

      {timeline.length > 0 && (
        <ol className="mt-5 flex flex-col gap-4">
          {timeline.map(({ key, label, text }, index) => (
            <li key={key} className="flex gap-3">
              <span
                aria-hidden="true"
                className={cn(
                  "mt-1 size-3 shrink-0 rounded-full border-2 border-trovela-navy",
                  index === 0 && "bg-trovela-navy",
                )}
              />
              <span>
                <span className="block font-medium">{label}</span>
                <span className="text-trovela-grey">{text}</span>
              </span>
            </li>
          ))}
        </ol>
      )}
      {/* In low windows the button stays in sight while the selection scrolls. */}
      <div className="-mx-6 -bottom-6 mt-3 flex flex-col gap-3 bg-white px-6 py-3 lg:sticky">
        {props.error}
        {props.action}
        {props.legal && <p className="text-center text-trovela-grey text-xs">{props.legal}</p>}
      </div>
      <ul className="mt-2 flex flex-col gap-2">
        {perks.map((perk) => (
          <li key={perk} className="flex gap-2">
            <Check aria-hidden="true" className="mt-0.5 size-4 shrink-0 text-green-text" />
            {perk}
          </li>
        ))}
      </ul>
      <p className="mt-5 flex gap-2 border-trovela-creme border-t pt-4">
        <Phone aria-hidden="true" className="mt-0.5 size-4 shrink-0" />
        <span>
          {t.rich("help", {
            // The number is dialled in its raw form but shown formatted. `dir="ltr"` keeps its
            // digits in order within text that runs from right to left.
            phone: (text) => (
              <DashboardLink href={`tel:${SUPPORT_PHONE}`} className="underline">
                {text} <span dir="ltr">{formatPhoneNumber(SUPPORT_PHONE)}</span>
              </DashboardLink>
            ),
          })}
        </span>
      </p>
    </aside>
  );
}

/**
 * `amount` is already text, so the row has no need to know about currency or null.
 */
type AmountRowProps = { label: string; sub?: string | undefined; amount: string; note?: ReactNode; className?: string };

/**
 * `note` may arrive as `false` from a condition in the caller. The small second line is then drawn
 * only if there is a `sub`, and no empty element is left under the label.
 */
function AmountRow({ label, sub, amount, note, className }: AmountRowProps) {
  // `tabular-nums` gives digits equal width, so amounts line up from row to row.
  return (
    <div className={cn("flex items-start justify-between gap-4", className)}>
      <dt>
        {label}
        {(sub || note) && (
          <span className="flex items-center font-normal text-trovela-grey text-xs">
            {sub}
            {note}
          </span>
        )}
      </dt>
      <dd className="shrink-0 tabular-nums">{amount}</dd>
    </div>
  );
}
