/*
 * Shows whether an organization's link to Cloud4Log is set up and lets a member test it. The gate
 * decides by role whether the card appears and hands it a client. The card then reads the
 * connection through a query and runs the test as a separate change, and both report failures in
 * the same place.
 */
import { useQuery } from "@tanstack/react-query";
import { useState } from "react";
import { useChange } from "#app/runtime/changes";
import { canAccessFleetControlCenter, useActiveMemberRoles } from "#app/session";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { AdministrationSurface } from "#ui/tables";
import { type Cloud4LogClient, cloud4logQueries, createCloud4LogClient } from "../data/cloud4log-queries";
import { cloud4logEnvironment, cloud4logErrorKind } from "../rules/cloud4log";

type Workspace = { organizationId: string; userId: string };

/** The connection, for those who run the fleet. */
export function Cloud4LogConnectionCardGate(workspace: Workspace) {
  const { roles } = useActiveMemberRoles();
  // The function itself is passed, not its result, so the client is made once per mount and
  // outlives later renders. The key below starts a fresh card for another organization or user, so
  // the outcome of a check never carries over to them.
  const [client] = useState(createCloud4LogClient);
  if (!canAccessFleetControlCenter(roles)) return null;
  return (
    <Cloud4LogConnectionCard key={`${workspace.organizationId}/${workspace.userId}`} client={client} {...workspace} />
  );
}

/** Whether the fleet can take delivery notes over from Cloud4Log. Support sets the connection up. */
export function Cloud4LogConnectionCard({ client, organizationId, userId }: Workspace & { client: Cloud4LogClient }) {
  const t = useTranslations("cloud4log");
  const connection = useQuery(cloud4logQueries(client, organizationId, userId).connection());
  const check = useChange({
    send: () => client.verifyCloud4LogConnection({ organizationId }),
    ifUnanswered: "again",
  });
  // `data` is undefined until the first answer, which keeps the button disabled and the text below
  // the title empty.
  const { data } = connection;
  // Only one message fits: a failed read hides a failed check.
  const failure = connection.error ?? check.error;
  return (
    <AdministrationSurface className="flex flex-col gap-3 text-sm">
      <div className="flex flex-wrap items-start justify-between gap-4">
        <div className="min-w-60 flex-1">
          <h3 className="font-semibold text-lg">{t("title")}</h3>
          {data && (
            <p className="text-trovela-grey">
              {data.configured
                ? t("configured", { environment: t(cloud4logEnvironment(data.environment)), site: data.siteKey })
                : t("setup")}
            </p>
          )}
        </div>
        <Button
          variant="outline"
          size="chat"
          disabled={!data?.configured || check.isPending}
          onClick={() => check.mutate()}
        >
          {check.isPending && <Spinner className="size-4" />}
          {t("verify")}
        </Button>
      </div>
      {check.isSuccess && <p role="status">{t("verified")}</p>}
      {failure && (
        <p role="alert" className="text-destructive">
          {t(`errors.${cloud4logErrorKind(failure)}`)}
        </p>
      )}
    </AdministrationSurface>
  );
}
