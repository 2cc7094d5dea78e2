/*
 * Shows what a request can do about a missing connection, in one of three forms. Until the
 * connectors are read, NotRead covers waiting and failure; with an active connection the card
 * offers to retry; otherwise it offers providers to connect, or the one to renew. A single hook
 * supplies the list, starts the connection and receives the callback for when it is done.
 */
import { AssistantConnectorLogo, inProviderOrder, useConnectAssistantConnector } from "#app/agent/connectors";
import { NotRead } from "#app/runtime/reading";
import { useTranslations } from "#ui/environment";
import { Button, Skeleton, Spinner } from "#ui/foundation";
import { agentCard } from "../approvals/agent-approval-card";
import type { MissingConnection } from "../tools/activity";

type AgentConnectCardProps = {
  kind: MissingConnection;
  organizationId: string;
  /** The request can go on; missing where it has to be written anew. */
  onConnected: (() => void) | undefined;
  disabled: boolean;
};

/** A request needs a mailbox or a calendar that is not connected. */
export function AgentConnectCard({ kind, organizationId, onConnected, disabled }: AgentConnectCardProps) {
  const t = useTranslations("fleetDispatch.aiAgent.connectCard");
  const names = useTranslations("settingsPage.connectors.providers");
  const shared = useTranslations("settingsPage.connectors");
  // Wrapped because onConnected may be undefined; the callback then does nothing.
  const reading = useConnectAssistantConnector(organizationId, { onConnected: () => onConnected?.() });
  const { data, connect, connecting, awaitingBrowser } = reading;
  if (!data) {
    return (
      <section className={agentCard}>
        <NotRead of={reading} inline failed={shared("loadError")} waiting={<Skeleton className="h-16" />} />
      </section>
    );
  }
  const connectors = inProviderOrder(data);
  // One active connection of any provider is enough, and it is tested before kind, so a
  // "reconnect" card also turns into the retry form.
  const active = connectors.find(({ connection }) => connection?.status === "active");
  const expired = connectors.find(({ connection }) => connection?.status === "reauth_required");
  // Locks all buttons of the card together, so a second provider cannot be started while one is
  // connecting or the browser step is pending.
  const isBusy = disabled || Boolean(connecting) || awaitingBrowser;

  // Without onConnected there is nothing to resume, so the title still confirms the connection but
  // the retry button is disabled.
  if (active) {
    return (
      <section className={agentCard}>
        <h3 className="font-semibold text-base">
          {t("connectedTitle", { provider: names(`${active.provider}.name`) })}
        </h3>
        <p className="text-sm text-trovela-grey">{t("connectedDescription")}</p>
        <Button size="sm" variant="outline" className="w-full" disabled={isBusy || !onConnected} onClick={onConnected}>
          {t("retry")}
        </Button>
      </section>
    );
  }
  // The offer narrows to one provider only when kind is "reconnect" and a connection needs renewed
  // sign-in. If either is missing, the card falls back to the general title and choice.
  const renewed = kind === "reconnect" ? expired : undefined;
  // The provider to renew is offered without looking at available, while new ones must be
  // available. With two available providers, the first gets the filled button and the second the
  // outlined one; with none, only the texts remain.
  const offered = renewed ? [renewed] : connectors.filter(({ available }) => available);
  return (
    <section className={agentCard}>
      <h3 className="font-semibold text-base">
        {renewed ? t("reconnectTitle", { provider: names(`${renewed.provider}.name`) }) : t("title")}
      </h3>
      <p className="text-sm text-trovela-grey">{t(renewed ? "reconnectDescription" : "description")}</p>
      <p role="status" className="text-sm text-trovela-grey empty:hidden">
        {awaitingBrowser && t("browserHint")}
      </p>
      {offered.map(({ provider }, at) => (
        <Button
          key={provider}
          size="sm"
          variant={at === 0 ? "default" : "outline"}
          disabled={isBusy}
          onClick={() => void connect(provider)}
        >
          {connecting === provider ? <Spinner className="size-4" /> : <AssistantConnectorLogo provider={provider} />}
          {connecting === provider
            ? t("connecting")
            : renewed
              ? t("reconnect")
              : t("connect", { provider: names(`${provider}.name`) })}
        </Button>
      ))}
    </section>
  );
}
