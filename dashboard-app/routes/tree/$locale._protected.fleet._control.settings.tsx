import { createFileRoute } from "@tanstack/react-router";
import { FleetInvoicingSettingsPage } from "#app/billing/invoices/pages";
import { useTranslations } from "#ui/environment";
import { UnbuiltPage } from "../screens/unbuilt-page";
import { settingsSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/_protected/fleet/_control/settings")({ component: FleetSettings });

function FleetSettings() {
  const t = useTranslations("fleetInvoices.list");
  const { section } = useSearchValues(settingsSearch);
  if (section !== "invoices") return <UnbuiltPage />;
  return (
    <div className="mx-auto w-full max-w-230 p-6">
      <h1 className="mb-4 font-semibold text-2xl">{t("settings")}</h1>
      <FleetInvoicingSettingsPage />
    </div>
  );
}
