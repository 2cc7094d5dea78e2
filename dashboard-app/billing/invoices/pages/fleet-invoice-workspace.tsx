/*
 * Decides which invoice view a drawer or the settings page shows. The settings are read in every
 * mode and the invoice is added in detail mode; until what the mode needs is there, a waiting or
 * failure message stands in. After that the mode, and for a single invoice its state, picks the
 * component.
 */
import { useNavigationHost } from "#app/runtime";
import { NotRead, readTogether } from "#app/runtime/reading";
import { FleetInvoiceState } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { useTranslations } from "#ui/environment";
import { DrawerPanelBody, DrawerPanelHeader } from "#ui/overlays";
import { FleetInvoicingSettings } from "../components/fleet-invoicing-settings";
import { FleetInvoiceDetail } from "../components/invoice-detail";
import { FleetInvoiceEditor } from "../components/invoice-editor";
import { useActiveOrganizationId, useFleetInvoice, useFleetInvoiceSettings } from "../data/use-fleet-invoices";
import { mapFleetInvoiceError } from "../rules/invoice-error";
import { InvoiceImport } from "./invoice-import";

type FleetInvoiceWorkspaceProps = { mode: "settings" | "import" | "detail" | "new" };

/** One invoice, a new one, an import, or how invoices are written: all need the fleet's settings first. */
export function FleetInvoiceWorkspace({ mode }: FleetInvoiceWorkspaceProps) {
  const t = useTranslations("fleetInvoices");
  const tCommon = useTranslations("common");
  const { params } = useNavigationHost();
  const organizationId = useActiveOrganizationId();
  // Hooks have to run in every mode, so the invoice query is called with an empty id outside
  // detail mode, and readTogether gets false in its place.
  const invoiceId = mode === "detail" ? (params?.id ?? "") : "";
  const settingsQuery = useFleetInvoiceSettings(organizationId);
  const invoiceQuery = useFleetInvoice(organizationId, invoiceId);
  const reading = readTogether({ settings: settingsQuery, invoice: mode === "detail" && invoiceQuery });
  const { settings, setup } = reading.data?.settings ?? {};
  const invoice = reading.data?.invoice;

  // A new invoice and an import go ahead without an invoice; only detail mode waits for one.
  if (!settings || (mode === "detail" && !invoice)) {
    const message = (
      <NotRead
        of={reading}
        failed={mapFleetInvoiceError(settingsQuery.error ?? invoiceQuery.error, t)}
        waiting={
          <p role="status" className="text-sm text-trovela-grey">
            {t("loading")}
          </p>
        }
      />
    );
    // The settings are shown without a drawer header, so their message goes without one too.
    if (mode === "settings") return message;
    return (
      <>
        <DrawerPanelHeader title={t("title")} closeLabel={tCommon("close")} />
        <DrawerPanelBody>{message}</DrawerPanelBody>
      </>
    );
  }

  const shared = { organizationId, settings, setup };
  if (mode === "settings") return <FleetInvoicingSettings key={organizationId} {...shared} />;
  if (mode === "import") return <InvoiceImport key={organizationId} {...shared} />;
  // A draft falls through to the editor. Once the invoice read here is no longer a draft, the same
  // address shows the detail view.
  if (invoice && invoice.state !== FleetInvoiceState.DRAFT) {
    return <FleetInvoiceDetail key={invoice.id} {...shared} invoice={invoice} />;
  }
  // A new invoice in o1 has the key "o1 ", draft i7 has "o1 i7". Moving between them mounts a
  // fresh editor, so entries from one do not linger in the other.
  return <FleetInvoiceEditor key={`${organizationId} ${invoiceId}`} {...shared} invoice={invoice ?? undefined} />;
}

export const FleetInvoiceDetailPage = () => <FleetInvoiceWorkspace mode="detail" />;
export const FleetInvoiceNewPage = () => <FleetInvoiceWorkspace mode="new" />;
export const FleetInvoiceImportPage = () => <FleetInvoiceWorkspace mode="import" />;
export const FleetInvoicingSettingsPage = () => <FleetInvoiceWorkspace mode="settings" />;
