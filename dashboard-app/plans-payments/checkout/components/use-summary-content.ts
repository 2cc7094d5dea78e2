/*
 * Turns a checkout selection and its quote into the texts and amounts that the summary draws.
 * Three conditions steer nearly all of it: a proof-only contract has no lines, total or perks, an
 * individual volume hides the figures, and free days left put the start of billing later. Nothing
 * is stored; the result is worked out anew on each render from the arguments, the locale and the
 * present time.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import {
  findTmsModule,
  formatTmsDate,
  formatTmsMoney,
  type TmsPlanQuote,
  type TmsPriceList,
  tmsDateOf,
  tmsDaysLeft,
  tmsModuleDisplayName,
} from "#app/plans-payments/contract";
import { useNow } from "#app/runtime";
import type { TmsContract } from "#sdk/gen/payments/v1/tms_contract_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { firstInvoiceDay } from "../rules/first-invoice-day";
import type { useCheckoutSelection } from "../use-checkout-selection";
import type { TmsCheckoutSummaryProps } from "./tms-checkout-summary";

type SummaryInput = {
  contract: TmsContract;
  priceList: TmsPriceList;
  /**
   * Taken from the hook's own return type, so a change there shows up here in type checking.
   */
  selection: ReturnType<typeof useCheckoutSelection>;
  quote: TmsPlanQuote;
};

/** Puts the selection into the words of the summary. */
export function useSummaryContent({
  contract,
  priceList,
  selection,
  quote,
}: SummaryInput): Omit<TmsCheckoutSummaryProps, "action" | "legal" | "error"> {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.checkout");
  const tContract = useTranslations("billingPage.fleetSubscription.tmsContract");
  const tPlan = useTranslations("fleetPlan.checkout");
  const tHeader = useTranslations("fleetPlan.header");
  const locale = useLocale();
  const now = useNow();
  const { isProofOnly, volume, keptIds, annual } = selection;
  const { currency } = priceList;
  const money = (cents: number) => formatTmsMoney(cents, currency, locale);
  const longDate = (day: Date) => formatTmsDate(day, locale, "long");
  // The comparison also makes a missing volume a plain `false`.
  const isIndividual = volume?.individual === true;
  const freeDays = tmsDaysLeft(contract.trialEndsAt, now);

  // Proof-only is tested first, since such a contract is priced per proof and not by the quote.
  const price = () => {
    if (isProofOnly) return tHeader("perProof", { amount: money(priceList.proofOnly.unitAmountCents) });
    return isIndividual ? tPlan("individualPrice") : tPlan("atMost", { amount: money(quote.totalCents) });
  };
  // Follows the order of the kept modules. One that is not in the price list, or has no usage
  // prices, adds nothing; one with two meters adds two notes.
  const usageNotes = keptIds
    .flatMap((id) => findTmsModule(priceList, id)?.usage ?? [])
    .map(({ meter, includedUnits, amountCents, perUnits }) => {
      // Every meter other than `ai_request` gets the eCMR wording, so a new meter needs a case of
      // its own.
      const values = {
        meter: tContract(meter === "ai_request" ? "month.meterAiRequest" : "month.meterEcmr"),
        amount: money(amountCents),
        units: perUnits.toLocaleString(locale),
      };
      // An allowance of 0 is not mentioned; with 100 included units the note names them.
      return includedUnits > 0
        ? tPlan("usageNoteIncluded", { ...values, included: includedUnits.toLocaleString(locale) })
        : tPlan("usageNote", values);
    });

  // Picked out here because the discount has its own row; the loop over the lines below drops it.
  const discount = quote.lines.find(({ kind }) => kind === "annual_discount");
  // Billing counts from the end of the trial while free days are left, and otherwise from now.
  const billedFrom = contract.trialEndsAt && freeDays > 0 ? timestampDate(contract.trialEndsAt) : new Date(now);
  const freeEnd = freeDays > 0 ? tmsDateOf(contract.trialEndsAt) : undefined;
  // May give no day, in which case the timeline goes without its invoice entry.
  const invoiceDay = firstInvoiceDay(billedFrom);
  // The discount's sign is flipped here and once more when drawn, so a quote line of -2000 is
  // passed on as 2000 and shown as minus 2000 cents.
  return {
    currency,
    freeDays,
    headline: freeDays > 0 ? tPlan("then", { price: price() }) : price(),
    lines: isProofOnly
      ? []
      : quote.lines.flatMap(({ kind, amountCents, moduleId = "" }) => {
          // For an individual volume the units are a lower bound ("from") and the amount is null;
          // otherwise they are an upper bound with a price.
          if (kind === "disposition") {
            const units = (volume?.units ?? 0).toLocaleString(locale);
            const sub = isIndividual ? t("tierFrom", { units }) : t("tierUpTo", { units });
            return { key: kind, label: t("lineDisposition"), sub, cents: isIndividual ? null : amountCents };
          }
          // An empty array makes `flatMap` leave the line out, whereas a returned object counts as
          // one entry.
          if (kind !== "module") return [];
          return { key: moduleId, label: tmsModuleDisplayName(priceList, moduleId, locale), cents: amountCents };
        }),
    discount:
      discount && !isIndividual
        ? {
            label: tContract("annualDiscount", { months: annual?.freeMonthsPerYear ?? 0 }),
            cents: -discount.amountCents,
          }
        : undefined,
    total: isProofOnly
      ? undefined
      : { label: t("total"), sub: tPlan("net"), cents: isIndividual ? null : quote.totalCents },
    usageNotes,
    timeline: [
      { key: "today", label: tPlan("today"), text: tPlan("todayText") },
      ...(freeEnd ? [{ key: "free", label: longDate(freeEnd), text: tPlan("freeEndsText") }] : []),
      ...(invoiceDay ? [{ key: "invoice", label: longDate(invoiceDay), text: tPlan("firstInvoiceText") }] : []),
    ],
    perks: isProofOnly ? [] : [tPlan("perkPrices"), tPlan("perkModules"), tPlan("perkNotice")],
  };
}
