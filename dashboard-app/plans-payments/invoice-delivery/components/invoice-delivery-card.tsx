/*
 * Shows who receives an organization's invoices and in which format, and opens a drawer to change
 * either. The member's roles decide whether the edit buttons and drawers exist; the format is
 * shown to other members as well. One panel state controls both drawers, so at most one is open,
 * and it is set by a button or by an intent in the address. Each row has its own loading and
 * failure text, so one failed query does not hide the other row.
 */
import { type ReactNode, useEffect, useEffectEvent, useState } from "react";
import { hasFailedToLoad, useDashboardLocation, useDashboardRouter } from "#app/runtime";
import { FleetTabHeader } from "#app/runtime/records";
import { useSearchValues } from "#app/runtime/search";
import { billingSearch, canManageFleetBillingFromRoles, useActiveMemberRoles } from "#app/session";
import { FleetCompanyDetailRow } from "#app/verification/legal-forms";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { useEInvoicePreferences } from "../data/use-e-invoice-preferences";
import { useInvoiceRecipients } from "../data/use-invoice-recipients";
import { deliveredFormat, eInvoiceFormFromPreferences } from "../rules/e-invoice-form";
import { type InvoiceDeliveryPanel, invoiceDeliveryIntentPanel } from "../rules/invoice-delivery";
import { EInvoiceFormatDrawer } from "./e-invoice-format-drawer";
import { InvoiceRecipientsDrawer } from "./invoice-recipients-drawer";

type InvoiceDeliveryCardProps = {
  organizationId: string;
  organizationSettingsHref: string;
  appearance?: "card" | "section";
};

/** To whom the platform's invoices go and in which format. A link may ask for one of the two at once. */
export function InvoiceDeliveryCard({
  organizationId,
  organizationSettingsHref,
  appearance = "card",
}: InvoiceDeliveryCardProps) {
  const t = useTranslations("settingsPage.invoiceDeliveryCard");
  const { roles, isLoading } = useActiveMemberRoles();
  const canManage = canManageFleetBillingFromRoles(roles);
  const preferences = useEInvoicePreferences(organizationId);
  const recipients = useInvoiceRecipients(organizationId, canManage);
  // An intent can set this before the roles or preferences have loaded. The drawer it names is
  // then rendered open as soon as its conditions below are met.
  const [panel, setPanel] = useState<InvoiceDeliveryPanel | null>(null);
  useIntent(setPanel);

  // Undefined until the preferences arrive, which formatText shows as loading.
  const form = preferences.data && eInvoiceFormFromPreferences(preferences.data);
  const action = { variant: "outline", size: "chat" } as const;

  const recipientsText = () => {
    // Must come first: until the roles are known, canManage may be false for someone who does have
    // the right, and the text for other members would appear too early.
    if (isLoading) return t("status.loading");
    if (!canManage) return t("status.managedByAdmins");
    if (hasFailedToLoad(recipients)) return t("status.recipientsUnavailable");
    if (!recipients.data) return t("status.loading");
    // With no recipients the join yields an empty string, which is falsy, so the primary contact
    // is named instead.
    return recipients.data.map(({ maskedAddress }) => maskedAddress).join(", ") || t("status.primaryContact");
  };
  const formatText = (): ReactNode => {
    // The failure is checked before the missing form; otherwise a failed first load would look
    // like endless loading. The row then offers a retry in place of the edit button.
    if (hasFailedToLoad(preferences)) return <span role="alert">{t("status.loadFailed")}</span>;
    if (!form) return t("status.loading");
    const format = deliveredFormat(form) === "xrechnung_xml" ? t("formats.xrechnung") : t("formats.zugferd");
    return joinFacts([format, form.publicSector && t("formats.leitwegId", { id: form.leitwegId })]);
  };

  return (
    <section aria-label={t("title")}>
      {appearance === "card" ? (
        <FleetTabHeader title={t("title")} description={t("description")} />
      ) : (
        <h2 className="mb-3 font-semibold text-lg">{t("title")}</h2>
      )}
      <dl className="rounded-2xl border border-trovela-creme bg-white px-4 [&>*+*]:border-trovela-creme [&>*+*]:border-t">
        <FleetCompanyDetailRow
          label={t("recipientsLabel")}
          action={
            canManage && (
              <Button {...action} onClick={() => setPanel("recipients")}>
                {t("actions.manageRecipients")}
              </Button>
            )
          }
        >
          {recipientsText()}
        </FleetCompanyDetailRow>
        <FleetCompanyDetailRow
          label={t("formatLabel")}
          action={
            hasFailedToLoad(preferences) ? (
              <Button {...action} disabled={preferences.isFetching} onClick={() => preferences.refetch()}>
                {t("actions.retry")}
              </Button>
            ) : (
              canManage && (
                <Button {...action} disabled={!preferences.data} onClick={() => setPanel("format")}>
                  {t("actions.changeFormat")}
                </Button>
              )
            )
          }
        >
          {formatText()}
        </FleetCompanyDetailRow>
      </dl>
      {!isLoading && !canManage && <p className="mt-3 text-sm text-trovela-grey">{t("restricted")}</p>}
      {canManage && (
        <InvoiceRecipientsDrawer
          open={panel === "recipients"}
          onOpenChange={(isOpen) => !isOpen && setPanel(null)}
          organizationId={organizationId}
        />
      )}
      {canManage && preferences.data && (
        <EInvoiceFormatDrawer
          open={panel === "format"}
          onOpenChange={(isOpen) => !isOpen && setPanel(null)}
          organizationId={organizationId}
          organizationSettingsHref={organizationSettingsHref}
          preferences={preferences.data}
        />
      )}
    </section>
  );
}

/** Opens what the address asks for, once: afterwards the address no longer does. */
function useIntent(open: (panel: InvoiceDeliveryPanel) => void): void {
  const { pathname, searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  const panel = invoiceDeliveryIntentPanel(useSearchValues(billingSearch).intent);
  // As an effect event this sees the current path, parameters and router without being a
  // dependency, so the effect below does not run again when they change.
  const follow = useEffectEvent((wanted: InvoiceDeliveryPanel) => {
    open(wanted);
    // Works on a copy and removes only the intent, so other parameters survive:
    // "?section=a&intent=b" becomes "?section=a". If nothing is left, the question mark goes too.
    const rest = new URLSearchParams(searchParams);
    rest.delete("intent");
    // Replacing the history entry keeps the back button from returning to the address with the
    // intent and opening the drawer again.
    router.replace(rest.size > 0 ? `${pathname}?${rest}` : pathname, { scroll: false });
  });
  // Runs when the wanted panel changes. Once the intent has left the address there is no panel to
  // follow, and a later link with the same intent works again.
  useEffect(() => {
    if (panel) follow(panel);
  }, [panel]);
}
