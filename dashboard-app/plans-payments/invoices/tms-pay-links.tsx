/*
 * Provides the two links of the pay page, one to the payment settings on the billing page and one
 * back to the invoices.
 */
import { ArrowLeft } from "lucide-react";
import { TMS_BILLING_INVOICES_PATH, tmsBillingInvoicesPath } from "#app/plans-payments/contract";
import { DashboardLink } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { buttonVariants } from "#ui/foundation";

/**
 * By default this is the quieter outline button beside the pay button. Set primary where it is the
 * only action left.
 */
export function TmsChangeMethodLink({ primary = false }: { primary?: boolean }) {
  const t = useTranslations("billingPage.tmsInvoices.payPage");
  return (
    <DashboardLink
      href={tmsBillingInvoicesPath({ payment: true })}
      className={buttonVariants({ variant: primary ? "default" : "outline", size: "sm" })}
    >
      {t("changeMethod")}
    </DashboardLink>
  );
}

export function TmsBackToInvoicesLink() {
  const t = useTranslations("billingPage.tmsInvoices.payPage");
  return (
    <DashboardLink href={TMS_BILLING_INVOICES_PATH} className={buttonVariants({ variant: "ghost", size: "chat" })}>
      <ArrowLeft aria-hidden="true" />
      {t("backToInvoices")}
    </DashboardLink>
  );
}
