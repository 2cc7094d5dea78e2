/*
 * Shows one provider's account, token and status as a form and saves them together. State holds
 * just the fields that were touched, laid over the values of the saved integration, so that
 * untouched fields follow the integration when it changes. The token has a state of its own that
 * starts empty, since the stored one is known here just by `apiTokenLast4`.
 */
import { type FormEvent, useState } from "react";
import { hasChanges, useUnsavedChanges } from "#app/runtime/records";
import { type TelematicsSource, TelemetryIntegrationStatus } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";
import { SelectField } from "#ui/fields";
import { Badge, Button, Input, Spinner } from "#ui/foundation";
import { AdministrationSurface } from "#ui/tables";
import { toast } from "#ui/toast";
import {
  type ConnectionValues,
  connectionValues,
  type TelemetryIntegration,
  useSaveTelemetryIntegration,
} from "../data/telemetry-client";

const { ACTIVE, PAUSED, ERROR } = TelemetryIntegrationStatus;

type ConnectionFormProps = {
  organizationId: string | null;
  provider: TelematicsSource;
  /**
   * Null while the fleet has no integration with this provider; `connectionValues` then supplies
   * the values to start from.
   */
  integration: TelemetryIntegration | null;
};

/** The fleet's account at the provider. The stored token is never shown again. */
export function ConnectionForm({ organizationId, provider, integration }: ConnectionFormProps) {
  const t = useTranslations("fleetTelematics");
  const [apiToken, setToken] = useState("");
  const [changes, setChanges] = useState<Partial<ConnectionValues>>({});
  // The order of the spreads lets a touched field win. With a saved account "A1" and `changes` of
  // `{ status: PAUSED }`, the form shows "A1" and paused, and a later "A2" from the server would
  // appear too.
  const { externalAccountId, status } = { ...connectionValues(integration), ...changes };
  const save = useSaveTelemetryIntegration();
  // Compares the shown values with the saved ones instead of asking whether `changes` has entries,
  // so a field that was set back doesn't count as unsaved. A typed token counts by itself.
  useUnsavedChanges(
    apiToken !== "" || hasChanges(connectionValues(integration), { externalAccountId, status }),
    save.isPending,
  );
  const last4 = integration?.apiTokenLast4;
  const state = { [ACTIVE]: "active", [PAUSED]: "paused", [ERROR]: "error" } as const;
  // Status 0 has no entry in `state`, so it shows as "unspecified", as does a missing integration.
  // The badge follows the saved status and not the choice in the form.
  const shown = integration && integration.status !== 0 ? state[integration.status] : "unspecified";

  function submit(event: FormEvent) {
    event.preventDefault();
    save.mutate(
      { organizationId, provider, apiToken, changes },
      {
        // The drafts are cleared on success alone, so a failed save leaves the typed token and the
        // changes ready for another try.
        onSuccess: () => {
          setToken("");
          setChanges({});
          toast.success(t("connection.saved"));
        },
        onError: () => toast.error(t("failed")),
      },
    );
  }

  return (
    <AdministrationSurface>
      <form onSubmit={submit} className="flex flex-col gap-4">
        <header className="flex items-center gap-3">
          <h3 className="font-semibold text-lg">{t("connection.title")}</h3>
          <Badge variant={shown === "active" ? "success" : shown === "error" ? "destructive" : "outline"}>
            {t(`status.${shown}`)}
          </Badge>
        </header>
        <fieldset disabled={save.isPending} className="grid min-w-0 items-start gap-4 @2xl:grid-cols-3">
          <Input
            size="sm"
            label={t("connection.account")}
            value={externalAccountId}
            autoComplete="off"
            onChange={({ target }) => setChanges({ ...changes, externalAccountId: target.value })}
          />
          <Input
            size="sm"
            type="password"
            label={t("connection.token")}
            value={apiToken}
            autoComplete="off"
            helperText={last4 ? t("connection.tokenStored", { last4 }) : undefined}
            onChange={({ target }) => setToken(target.value)}
          />
          <SelectField
            id="telematics-status"
            size="sm"
            label={t("connection.status")}
            value={String(status)}
            options={[
              { value: String(ACTIVE), label: t("status.active") },
              { value: String(PAUSED), label: t("status.paused") },
            ]}
            onValueChange={(value) => setChanges({ ...changes, status: value === String(PAUSED) ? PAUSED : ACTIVE })}
          />
        </fieldset>
        <Button type="submit" size="sm" disabled={save.isPending} className="self-start px-4">
          {save.isPending && <Spinner className="size-4" />}
          {t("connection.save")}
        </Button>
      </form>
    </AdministrationSurface>
  );
}
