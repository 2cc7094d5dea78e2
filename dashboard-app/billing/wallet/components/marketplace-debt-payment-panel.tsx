/*
 * Shows an owing account the amount due and the bank details for paying it by transfer. The debt
 * query supplies both; the panel renders nothing while disabled, or if there is no positive debt
 * or no IBAN. The details become rows, some with a copy button, and one piece of state remembers
 * which row was copied last.
 */
import { useState } from "react";
import { formatMoney, useDashboardPlatform } from "#app/runtime";
import { NotRead } from "#app/runtime/reading";
import { useLocale, useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { useMarketplaceDebt } from "../data/use-ledger";

/** As people type it into their banking app. */
const grouped = (iban: string) => iban.replace(/\s+/g, "").replace(/(.{4})(?=.)/g, "$1 ");

/** What a carrier owes the platform, and the transfer that settles it. */
export function MarketplaceDebtPaymentPanel({ enabled }: { enabled: boolean }) {
  const t = useTranslations("earningsScreen");
  const locale = useLocale();
  const { clipboard } = useDashboardPlatform();
  // Holds a row's id, and the empty start value matches none. It changes only once the clipboard
  // has accepted the text, so after a refused write the labels stay as they were.
  const [copied, setCopied] = useState("");
  const query = useMarketplaceDebt({ enabled });
  // Stands below the hooks, because React needs them to run in the same order on every render;
  // enabled is passed to the query as well.
  if (!enabled) return null;
  if (!query.data) return <NotRead of={query} panel failed={t("debtPayFailed")} waiting={null} />;
  const { debt, bankTransfer } = query.data;
  // Amounts are bigint, hence 0n. Zero and negative amounts both count as nothing to pay.
  if (!debt || !bankTransfer?.iban || debt.amountOwedCents <= 0n) return null;

  const { payeeName, iban, paymentReference } = bankTransfer;
  // What is shown and what is copied can differ: an IBAN starting DE001234 reads "DE00 1234" on
  // screen but is copied as received. A row without a copy value, or with an empty one, gets no
  // button.
  const rows = [
    { id: "recipient", label: t("debtPayRecipient"), shown: payeeName },
    { id: "iban", label: t("debtPayIban"), shown: grouped(iban), copy: iban },
    { id: "reference", label: t("debtPayReference"), shown: paymentReference, copy: paymentReference },
  ];
  const amount = formatMoney(debt.amountOwedCents, debt.currency || "EUR", locale);
  return (
    <section className="rounded-2xl bg-white p-5">
      <h2 className="font-semibold text-base">{t("debtPayTitle")}</h2>
      <p className="mt-1 text-sm text-trovela-grey">{t("debtPayBody", { amount })}</p>
      <dl className="mt-3 flex max-w-lg flex-col text-sm [&>*+*]:border-trovela-creme [&>*+*]:border-t">
        {rows.map(({ id, label, shown, copy }) => (
          <div key={id} className="flex min-h-12 items-center gap-3 py-1.5">
            <dt className="w-36 shrink-0 text-trovela-grey">{label}</dt>
            <dd className="flex min-w-0 flex-1 items-center justify-between gap-3 font-medium tabular-nums">
              <span className="break-words">{shown}</span>
              {copy && (
                <Button
                  variant="outline"
                  size="chat"
                  aria-label={`${copied === id ? t("debtPayCopied") : t("debtPayCopy")}: ${label}`}
                  onClick={() =>
                    clipboard.writeText(copy).then(
                      () => setCopied(id),
                      () => undefined,
                    )
                  }
                >
                  {copied === id ? t("debtPayCopied") : t("debtPayCopy")}
                </Button>
              )}
            </dd>
          </div>
        ))}
      </dl>
    </section>
  );
}
