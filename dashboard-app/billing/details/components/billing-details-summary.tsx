/*
 * Shows in one line to whom invoices go, and opens the dialog that changes it. The recipient is
 * worked out from the metadata on each render and not kept in state, so a saved change shows up
 * here once the parent passes in new metadata. The only state is whether the dialog is open, which
 * the button sets and the dialog can set back.
 */
import { useState } from "react";
import { getCountryName, normalizeCountryCode } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { AdministrationSurface } from "#ui/tables";
import { invoiceRecipient } from "../rules/billing-details";
import { BillingDetailsDialog, type BillingDetailsDialogProps } from "./billing-details-dialog";

type BillingDetailsSummaryProps = Pick<BillingDetailsDialogProps, "onSaved"> & {
  className?: string;
  /** The organization's free data. */
  metadata: unknown;
  workspaceName: string;
  disabled: boolean;
};

/** To whom invoices are addressed, and the way to change it. */
export function BillingDetailsSummary({
  className,
  metadata,
  workspaceName,
  disabled,
  onSaved,
}: BillingDetailsSummaryProps) {
  const t = useTranslations("settingsPage.billingDetails");
  const locale = useLocale();
  const [isOpen, setOpen] = useState(false);
  // Null when no details are stored and the organization's own address is incomplete; the text
  // then says so and the button offers to add instead of edit.
  const details = invoiceRecipient(metadata, workspaceName);
  const country = normalizeCountryCode(details?.country);
  // Joined on its own so that a space, not a comma, parts the two: "Ring 1, 50667 Köln".
  const town = [details?.postalCode, details?.city].filter(Boolean).join(" ");
  const line = [details?.name, details?.street, town, country && getCountryName(country, locale)];
  return (
    <AdministrationSurface className={className}>
      <div className="flex flex-wrap items-center justify-between gap-4 text-sm">
        <div className="min-w-60 flex-1">
          <h3 className="font-semibold text-lg">{t("title")}</h3>
          <p className="text-trovela-grey">{details ? line.filter(Boolean).join(", ") : t("empty")}</p>
        </div>
        <Button variant="outline" size="chat" disabled={disabled} onClick={() => setOpen(true)}>
          {t(details ? "edit" : "add")}
        </Button>
      </div>
      <BillingDetailsDialog open={isOpen} onOpenChange={setOpen} onSaved={onSaved} />
    </AdministrationSurface>
  );
}
