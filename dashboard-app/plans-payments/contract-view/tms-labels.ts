/*
 * Turns invoice periods and payment methods into translated text. Both hooks return a plain
 * function, so a component calls the hook once and can then label many rows. The payment label
 * first asks whether the saved method is the one that the collection setting means, and only then
 * names its last digits; otherwise it names the kind of payment alone.
 */
import type { Timestamp } from "@bufbuild/protobuf/wkt";
import { formatTmsMonth, TMS_TIME_ZONE, tmsPeriodKind } from "#app/plans-payments/contract";
import { resolvePaymentMethodBadge } from "#app/plans-payments/payment-badges";
import { type TmsPaymentMethod, TmsPaymentMethodType } from "#sdk/gen/payments/v1/tms_contract_pb";
import { useLocale, useTranslations } from "#ui/environment";

const { UNSPECIFIED, SEPA_DEBIT, CARD, BANK_TRANSFER } = TmsPaymentMethodType;

/** Names the period of an invoice, and nothing when it has none. */
export function useTmsPeriodLabel() {
  const t = useTranslations("billingPage.tmsInvoices.period");
  const locale = useLocale();
  return (start: Timestamp | undefined, end: Timestamp | undefined): string => {
    const period = tmsPeriodKind(start, end);
    if (!period) return "";
    if (period.kind === "range") {
      // The fixed time zone keeps the first and last day the same wherever the browser runs.
      const format = new Intl.DateTimeFormat(locale, { dateStyle: "medium", timeZone: TMS_TIME_ZONE });
      return format.formatRange(period.first, period.last);
    }
    const month = formatTmsMonth(period.month, locale);
    // Kinds other than "month" double as translation keys, so a new kind needs a text under the
    // same name.
    return period.kind === "month" ? month : t(period.kind, { month, day: period.day });
  };
}

/** The saved account or card, if it is the one from which invoices are collected. */
export function matchingTmsPaymentMethod(
  collection: TmsPaymentMethodType,
  method: TmsPaymentMethod | undefined,
): TmsPaymentMethod | undefined {
  // Without a stated collection method the saved one counts if it is active. With one, only the
  // type is compared: CARD with a saved SEPA debit gives undefined.
  const isMeant = collection === UNSPECIFIED ? method?.active : method?.method === collection;
  return isMeant ? method : undefined;
}

/** Names how invoices are paid. */
export function useTmsPaymentLabel() {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.payment");
  return (collection: TmsPaymentMethodType, method: TmsPaymentMethod | undefined): string => {
    const matching = matchingTmsPaymentMethod(collection, method);
    if (matching?.method === SEPA_DEBIT) return t("sepaWith", { last4: matching.last4 });
    if (matching) {
      const { brand, displayName } = resolvePaymentMethodBadge("card", matching.brand);
      return t("cardWith", { brand: brand === "generic-card" ? t("card") : displayName, last4: matching.last4 });
    }
    // From here nothing saved matches, so no digits are shown: CARD with a saved SEPA debit reads
    // as the plain card text, and UNSPECIFIED without an active method as "none".
    if (collection === SEPA_DEBIT) return t("sepa");
    if (collection === CARD) return t("card");
    return collection === BANK_TRANSFER ? t("bankTransfer") : t("none");
  };
}
