/*
 * Shows how one provider's last sync went and starts a test run or a real one. Both buttons share
 * one mutation from the telemetry client: its pending flag locks them, and its data is the summary
 * drawn below the header. The time and error of the last sync come from the integration prop
 * instead, whose query is invalidated after a successful run.
 */
import { RefreshCw } from "lucide-react";
import { useDateFormats } from "#app/runtime";
import type { TelematicsSource } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { DetailStatTiles } from "#ui/overlays";
import { AdministrationSurface } from "#ui/tables";
import { toast } from "#ui/toast";
import { type TelemetryIntegration, useSyncTelemetry } from "../data/telemetry-client";

type SyncPanelProps = {
  organizationId: string | null;
  provider: TelematicsSource;
  /**
   * Not nullable, because the settings page mounts this panel only when an integration is stored.
   */
  integration: TelemetryIntegration;
};

/** Fetches what the provider has, and says what came of it. */
export function SyncPanel({ organizationId, provider, integration }: SyncPanelProps) {
  const t = useTranslations("fleetTelematics.sync");
  const tCommon = useTranslations("fleetTelematics");
  const dates = useDateFormats();
  const sync = useSyncTelemetry();
  const { lastSyncAt, lastSyncError } = integration;
  // No maxPages is given, so sync falls back to one page for each press. If the answer names a
  // next cursor, the panel says that there is more.
  const run = (dryRun: boolean) =>
    sync.mutate({ organizationId, provider, dryRun }, { onError: () => toast.error(tCommon("failed")) });
  // Missing until a run has been answered, which keeps the result block away. A dry run fills it
  // as well, hence the extra line that marks such a result as a test.
  const summary = sync.data;

  return (
    <AdministrationSurface className="flex flex-col gap-4">
      <header className="flex flex-wrap items-center justify-between gap-3">
        <div>
          <h3 className="font-semibold text-lg">{t("title")}</h3>
          <p className="text-sm text-trovela-grey">
            {lastSyncAt ? t("last", { date: dates.moment(lastSyncAt) }) : t("never")}
          </p>
          {lastSyncError && <p className="text-destructive text-sm">{lastSyncError}</p>}
        </div>
        <span className="flex gap-2">
          <Button variant="ghost" size="chat" onClick={() => run(true)} disabled={sync.isPending}>
            {t("dryRun")}
          </Button>
          <Button variant="outline" size="chat" onClick={() => run(false)} disabled={sync.isPending}>
            {sync.isPending ? <Spinner className="size-4" /> : <RefreshCw aria-hidden="true" />}
            {t("run")}
          </Button>
        </span>
      </header>
      {summary && (
        <div role="status" className="flex flex-col gap-3 text-sm">
          <DetailStatTiles
            tiles={[
              { label: t("seen"), value: summary.vehiclesSeen },
              { label: t("taken"), value: summary.snapshotsCreated },
              { label: t("unmapped"), value: summary.unmappedVehicleCount },
            ]}
          />
          {summary.dryRun && <p>{t("test")}</p>}
          {summary.nextCursor && <p>{t("more")}</p>}
          {summary.warnings.map((warning) => (
            <p key={warning} className="text-amber-text">
              {warning}
            </p>
          ))}
        </div>
      )}
    </AdministrationSurface>
  );
}
