/*
 * Lets the user pick a telematics provider and shows what the active organization has stored for
 * it. Organization and provider form one target, which feeds the query and goes on to each child.
 * The connection form appears once the query has answered, even with null, so that a first
 * connection can be made. The sync and mapping panels wait for a stored integration.
 */
import { useState } from "react";
import { useSession } from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import { FleetTabHeader } from "#app/runtime/records";
import { TelematicsSource } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";
import { SelectField } from "#ui/fields";
import { cn, Skeleton } from "#ui/foundation";
import { useLeave } from "#ui/overlays";
import { ADMINISTRATION_SURFACE_CLASS, LoadFailure } from "#ui/tables";
import { ConnectionForm } from "../components/connection-form";
import { MappingsPanel } from "../components/mappings-panel";
import { SyncPanel } from "../components/sync-panel";
import { useTelemetryIntegration } from "../data/telemetry-client";
import { TELEMATICS_PROVIDERS } from "../rules/providers";

/** Connects the fleet with its telematics provider. */
export function FleetTelematicsSettings() {
  const t = useTranslations("fleetTelematics");
  // Null while there is no session or active organization; the query then stays disabled.
  const organizationId = useSession().data?.session.activeOrganizationId ?? null;
  const leave = useLeave();
  // A new provider changes the query's input and the keys of all three children. They mount
  // afresh, so neither typed values nor a sync summary carry over from the provider before.
  const [provider, setProvider] = useState(TelematicsSource.GEOTAB);
  const target = { organizationId, provider };
  const integration = useTelemetryIntegration(target);
  const hasFailed = hasFailedToLoad(integration);
  // OTHER comes last with a translated label. The select works with strings, so a value of 7 goes
  // in as "7" and Number turns it back.
  const providers = [...TELEMATICS_PROVIDERS, [TelematicsSource.OTHER, t("other")] as const];

  return (
    <div className={cn(ADMINISTRATION_SURFACE_CLASS, "parts-4")}>
      <FleetTabHeader
        title={t("title")}
        description={t("description")}
        actions={
          <SelectField
            id="telematics-provider"
            size="sm"
            label={<span className="sr-only">{t("provider")}</span>}
            value={String(provider)}
            options={providers.map(([value, label]) => ({ value: String(value), label }))}
            onValueChange={(value) => leave(() => setProvider(Number(value) as TelematicsSource))}
            className="w-56 gap-0"
          />
        }
      />
      {integration.isPending && !hasFailed && <Skeleton className="h-48" />}
      {hasFailed && <LoadFailure message={t("loadFailed")} onRetry={integration.refetch} />}
      {integration.data !== undefined && (
        <>
          <ConnectionForm key={provider} {...target} integration={integration.data} />
          {integration.data && (
            <>
              <SyncPanel key={`sync ${provider}`} {...target} integration={integration.data} />
              <MappingsPanel key={`mappings ${provider}`} {...target} />
            </>
          )}
        </>
      )}
    </div>
  );
}
