/*
 * Draws a monthly fee whose last word is tied to a popover button listing the items behind it. The
 * caller passes a ready breakdown in cents and the fee text as children; each amount is formatted
 * in the currency of the price list and the user's locale. The popover is built first and then
 * handed to withLastWordUnbroken as the trigger, so the two parts of the file meet in that one
 * call. A discount adds a row to the popover and a line below with the saving over twelve months.
 */
import { Children, type ReactNode } from "react";
import { formatTmsMoney, type TmsPriceList, tmsModuleDisplayName } from "#app/plans-payments/contract";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { PriceBreakdownPopover } from "#ui/overlays";
import type { TmsFeeBreakdownData } from "../rules/fee-breakdown";

const NO_BREAK_SPACE = "\u00a0";

/** Glues a button to the last word of a text, so that it never begins a line of its own. */
export function withLastWordUnbroken(children: ReactNode, trigger: ReactNode): ReactNode {
  // toArray flattens nested children and drops null, undefined and booleans, so the last entry is
  // one that really renders. If that entry is an element or a number, it stays whole in front and
  // only the trigger goes into the unbroken span.
  const parts = Children.toArray(children);
  const last = parts.at(-1);
  const text = typeof last === "string" ? last.trimEnd() : "";
  // Without a space lastIndexOf gives -1, so start is 0 and the whole text is kept together. For
  // "up to 49" the last space is at 5, start is 6, and "up to " may wrap while "49" stays with the
  // button.
  const start = text.lastIndexOf(" ") + 1;
  return (
    <>
      {typeof last === "string" ? parts.slice(0, -1) : parts}
      {text.slice(0, start)}
      <span className="whitespace-nowrap">
        {text.slice(start)}
        {NO_BREAK_SPACE}
        {trigger}
      </span>
    </>
  );
}

type TmsFeeBreakdownProps = {
  breakdown: TmsFeeBreakdownData;
  priceList: TmsPriceList;
  className?: string;
  /** The fee itself. */
  children: ReactNode;
};

/** A monthly fee with what it is made of. */
export function TmsFeeBreakdown({ breakdown, priceList, className, children }: TmsFeeBreakdownProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract");
  const locale = useLocale();
  const money = (cents: number) => formatTmsMoney(cents, priceList.currency, locale);
  const { disposition, lines, discountCents, freeMonthsPerYear, totalCents } = breakdown;
  // Takes the nullish value of disposition when there is none; it is read only in the row that
  // needs disposition.
  const tier = disposition && t("checkout.tierUpTo", { units: disposition.units.toLocaleString(locale) });
  const popover = (
    <PriceBreakdownPopover
      label={t("feeBreakdown")}
      size="sm"
      side="bottom"
      align="start"
      rows={[
        ...(disposition
          ? [
              {
                key: "disposition",
                label: joinFacts([t("checkout.lineDisposition"), tier]),
                value: money(disposition.cents),
              },
            ]
          : []),
        ...lines.map(({ moduleId, cents }) => ({
          key: moduleId,
          label: tmsModuleDisplayName(priceList, moduleId, locale),
          value: money(cents),
        })),
        ...(discountCents > 0
          ? [
              {
                key: "annual-discount",
                label: t("annualDiscount", { months: freeMonthsPerYear }),
                value: money(-discountCents),
                tone: "saving" as const,
              },
            ]
          : []),
      ]}
      total={{ label: disposition ? t("checkout.total") : t("feeBreakdownTotal"), value: money(totalCents) }}
    />
  );
  return (
    <div className={className}>
      {withLastWordUnbroken(children, popover)}
      {discountCents > 0 && (
        <p className="font-normal text-sm text-trovela-grey">
          {t("annualSaving", { amount: money(discountCents * 12) })}
        </p>
      )}
    </div>
  );
}
