/*
 * Supplies a memoised function that turns a rejection into translated text, with minimum amounts
 * formatted as euros for the locale.
 */
import { useCallback } from "react";
import { formatMoney } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import type { VoucherRejection } from "../rules/voucher-rejection";

/** Says why a promo code does not count. */
export function useVoucherRejectionText(): (rejection: VoucherRejection) => string {
  const t = useTranslations("dashboardOrderConfirm.promoCodeRejection");
  const locale = useLocale();
  return useCallback(
    (rejection) => {
      switch (rejection.kind) {
        case "minimum_transport":
        case "minimum_booking":
          return t(rejection.kind, { amount: formatMoney(rejection.minimumCents, "EUR", locale, { digits: "auto" }) });
        case "account_type":
          return t("account_type", { accountType: rejection.accountType });
        default:
          // Here the kind itself is the message key, so a new kind without values needs only a
          // translation of the same name.
          return t(rejection.kind);
      }
    },
    [t, locale],
  );
}
