/*
 * Shows the company, the recipients and, when needed, the invoice format, each with what is still
 * missing and a way to supply it. The missing codes come from the parent and are split over the
 * three rows. Company and recipients are edited in drawers, while the format is completed on
 * another page. Closing a drawer refreshes the company profile and tells the parent, whose newly
 * read data then comes back as props.
 */
import { useQueryClient } from "@tanstack/react-query";
import { TriangleAlert } from "lucide-react";
import { type ComponentType, type ReactNode, useState } from "react";
import { tmsBillingInvoicesPath } from "#app/plans-payments/contract";
import {
  FLEET_BUSINESS_PROFILE_KEY,
  organizationOverviewSettingsHref,
  TmsCompanySummary,
} from "#app/plans-payments/payment-method";
import { createLazyClientComponent, DashboardLink } from "#app/runtime";
import {
  canManageFleetBillingFromRoles,
  canManageFleetCompanyDetailsFromRoles,
  useActiveMemberRoles,
} from "#app/session";
import { TmsContactRole, type TmsInvoiceRecipient } from "#sdk/gen/payments/v1/tms_contract_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, buttonVariants } from "#ui/foundation";
import { type BillingDetailCode, splitBillingDetails } from "../rules/billing-details";

/** The drawer in which a fleet changes what it is as a company. */
export type CompanyEditor = ComponentType<{
  open: boolean;
  organizationId: string;
  /**
   * The details below react to `false` alone; being told that the drawer is open changes nothing.
   */
  onOpenChange: (open: boolean) => void;
}>;

/**
 * The dynamic import keeps the drawer out of this module's static imports, and it is rendered only
 * once its panel is opened.
 */
const InvoiceRecipientsDrawer = createLazyClientComponent(
  async () => (await import("#app/plans-payments/invoice-delivery")).InvoiceRecipientsDrawer,
);

type TmsCheckoutInvoiceDetailsProps = {
  CompanyEditor: CompanyEditor;
  organizationId: string;
  /**
   * Empty when nothing is lacking; no row then shows a warning, and the format row is absent.
   */
  missing: readonly BillingDetailCode[];
  recipients: readonly TmsInvoiceRecipient[];
  /** Something may have been entered. */
  onChanged: () => void;
};

/**
 * Shared by real buttons and by links dressed as buttons, so that the controls in all rows look
 * alike.
 */
const action = { variant: "outline", size: "chat" } as const;

/** Whom the invoices name, who gets them, and what they still lack. */
export function TmsCheckoutInvoiceDetails({ organizationId, missing, ...props }: TmsCheckoutInvoiceDetailsProps) {
  const { recipients, onChanged, CompanyEditor } = props;
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.checkout");
  const tFields = useTranslations("dashboardOrderConfirm.billingReadiness.fields");
  const locale = useLocale();
  const { roles } = useActiveMemberRoles();
  const queryClient = useQueryClient();
  // One value for both drawers, so they cannot be open at the same time.
  const [panel, setPanel] = useState<"company" | "recipients" | null>(null);
  // Runs for either drawer and whether or not something was saved, since closing does not tell.
  // The profile is invalidated for the company summary, and `onChanged` lets the parent read again
  // what is missing.
  const close = (isOpen: boolean) => {
    if (isOpen) return;
    setPanel(null);
    void queryClient.invalidateQueries({ queryKey: FLEET_BUSINESS_PROFILE_KEY });
    onChanged();
  };
  // Each group feeds its own row, so a missing email is not listed among the company fields.
  const { company, isEmailMissing, format } = splitBillingDetails(missing);
  const companyLabel = company.length > 0 ? t("invoiceComplete") : t("companyEdit");
  // Joins by the rules of the locale: three names become "A, B and C" in British English. It
  // serves both the missing fields and the addresses.
  const list = (words: readonly string[]) => new Intl.ListFormat(locale, { type: "conjunction" }).format(words);
  // Returns undefined for an empty list, which is what makes the row leave out its warning.
  const problem = (codes: readonly BillingDetailCode[]) =>
    codes.length > 0 ? t("invoiceMissing", { fields: list(codes.map((code) => tFields(code))) }) : undefined;
  // Decides the wording of the button and the drawer's fallback address. If the main contact is
  // among the recipients, or there are none, the button offers to add an address; with other
  // recipients alone it offers to edit them.
  const mainContact = recipients.find(({ source }) => source === TmsContactRole.MAIN_CONTACT);

  // Rights decide the controls. Without the right to edit company details the row links to the
  // organization settings instead of opening the drawer; without billing rights the recipients row
  // has no control. The drawers are mounted only while open, so each opening starts with fresh
  // state.
  return (
    <>
      <dl
        id="tms-checkout-invoice"
        className="rounded-xl border border-trovela-creme bg-white px-4 [&>*+*]:border-trovela-creme [&>*+*]:border-t"
      >
        <TmsCheckoutDetailRow
          label={t("invoiceCompany")}
          problem={problem(company)}
          action={
            canManageFleetCompanyDetailsFromRoles(roles) ? (
              <Button {...action} onClick={() => setPanel("company")}>
                {companyLabel}
              </Button>
            ) : (
              <DashboardLink href={organizationOverviewSettingsHref} className={buttonVariants(action)}>
                {t("companyEdit")}
              </DashboardLink>
            )
          }
        >
          <TmsCompanySummary organizationId={organizationId} />
        </TmsCheckoutDetailRow>
        <TmsCheckoutDetailRow
          label={t("invoiceEmail")}
          problem={isEmailMissing ? t("invoiceEmailMissing") : undefined}
          action={
            canManageFleetBillingFromRoles(roles) && (
              <Button {...action} onClick={() => setPanel("recipients")}>
                {recipients.length > 0 && !mainContact ? t("companyEdit") : t("invoiceEmailAdd")}
              </Button>
            )
          }
        >
          {recipients.length > 0 ? list(recipients.map(({ email }) => email)) : t("invoiceEmailNone")}
        </TmsCheckoutDetailRow>
        {format.length > 0 && (
          <TmsCheckoutDetailRow
            label={t("invoiceFormat")}
            problem={problem(format)}
            action={
              <DashboardLink
                href={tmsBillingInvoicesPath({ intent: "invoice-format" })}
                className={buttonVariants(action)}
              >
                {t("invoiceComplete")}
              </DashboardLink>
            }
          />
        )}
      </dl>
      {panel === "company" && <CompanyEditor open organizationId={organizationId} onOpenChange={close} />}
      {panel === "recipients" && (
        <InvoiceRecipientsDrawer
          open
          organizationId={organizationId}
          fallbackAddress={mainContact?.email ?? null}
          onOpenChange={close}
        />
      )}
    </>
  );
}

/**
 * Everything but the label may be absent: the format row, for instance, has a problem and an
 * action but no value.
 */
type TmsCheckoutDetailRowProps = {
  label: string;
  problem?: string | undefined;
  action?: ReactNode;
  children?: ReactNode;
};

/**
 * `action` is renamed because the module already has a constant of that name for the button look.
 */
function TmsCheckoutDetailRow({ label, problem, action: control, children }: TmsCheckoutDetailRowProps) {
  // Label, value and problem stack in the first column, and the control spans up to three rows of
  // the second, so it stays centred however many of them are shown.
  return (
    <div className="grid grid-cols-[minmax(0,1fr)_auto] gap-x-4 py-3 text-sm">
      <dt className="text-trovela-grey">{label}</dt>
      {children && <dd className="col-start-1 break-words">{children}</dd>}
      {problem && (
        <dd className="col-start-1 mt-1 flex items-start gap-1.5 text-destructive">
          <TriangleAlert aria-hidden="true" className="mt-0.5 size-4 shrink-0" />
          {problem}
        </dd>
      )}
      {control && <dd className="col-start-2 row-span-3 row-start-1 self-center">{control}</dd>}
    </div>
  );
}
