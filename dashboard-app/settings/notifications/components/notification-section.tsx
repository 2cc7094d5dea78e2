/*
 * Stacks the notification settings, from those of the workspace down to the user's own channels.
 * The preferences table is read here and not in its component, because its state also decides
 * whether the section shows a missing user, a load failure or the table. The cards in between get
 * no data from here.
 */
import { MarketplaceDemandNotifications } from "#app/fleet-admin/operating-areas";
import { ModuleUpsellCard } from "#app/plans-payments/upsell";
import { hasFailedToLoad } from "#app/runtime/queries";
import { FleetTabHeader } from "#app/runtime/records";
import { ShipmentNotificationCard } from "#app/support-chat/notification-profile";
import { useShipmentNotificationVisibility } from "#app/support-chat/shipment-notifications";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import { useNotificationPreferencesTable } from "../data/use-notification-preferences-table";
import { BrowserPushCard } from "./browser-push-card";
import { DispatchOrderUpdates } from "./dispatch-order-updates";
import { PreferencesTable } from "./preferences-table";

type NotificationSectionProps = {
  className?: string;
  /** What the workspace settles for its shipments stands above the user's own choices. */
  showWorkspaceSettings?: boolean;
};

/** Who is told what, and how. */
export function NotificationSection({ className, showWorkspaceSettings = true }: NotificationSectionProps) {
  const t = useTranslations("notification");
  const tShipments = useTranslations("shipmentNotifications");
  const visibility = useShipmentNotificationVisibility();
  const table = useNotificationPreferencesTable();
  const heading = <FleetTabHeader title={t("title")} />;
  // Without a user there are no preferences to read or change, so the alert replaces all cards and
  // not just the table.
  if (!table.hasUser) {
    return (
      <section className={cn("flex flex-col parts-6", className)}>
        {heading}
        <p role="alert">{t("noUser")}</p>
      </section>
    );
  }
  // A locked module shows the upsell card in place of the shipment settings. A failed load
  // replaces the table alone, and its retry calls the table's own refetch.
  return (
    <section className={cn("flex flex-col parts-6", className)}>
      {heading}
      {showWorkspaceSettings && visibility.visible && (
        <>
          {visibility.locked ? (
            <ModuleUpsellCard module="customer_tracking" />
          ) : (
            <ShipmentNotificationCard visibility={visibility} />
          )}
          <h3 className="pt-2 font-semibold text-lg">{tShipments("personalHeading")}</h3>
        </>
      )}
      <BrowserPushCard />
      <MarketplaceDemandNotifications />
      <DispatchOrderUpdates />
      {hasFailedToLoad(table) ? (
        <LoadFailure panel message={t("loadFail")} onRetry={table.refetch} />
      ) : (
        <PreferencesTable table={table} />
      )}
    </section>
  );
}
