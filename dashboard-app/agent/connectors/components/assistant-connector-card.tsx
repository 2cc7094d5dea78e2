/*
 * Shows a provider as a card with its logo, the state of its connection, badges for its
 * capabilities and one action. The card derives whether the sign-in must be renewed and hands that
 * to ConnectorAction, which picks the note or button. Connecting and disconnecting themselves are
 * left to the callbacks of the parent, which also says when either is running.
 */
import { useTranslations } from "#ui/environment";
import { Badge, Button } from "#ui/foundation";
import { type AssistantConnector, connectorCapabilityKeys } from "../rules/assistant-connector";
import { AssistantConnectorLogo } from "./assistant-connector-logo";

type AssistantConnectorCardProps = {
  /**
   * The two flags concern this card's provider alone; the parent compares the provider before it
   * sets them.
   */
  connector: AssistantConnector;
  connecting: boolean;
  disconnecting: boolean;
  onConnect: () => void;
  onDisconnect: () => void;
};

/** One provider: whose account is connected, and what the assistant may do there. */
export function AssistantConnectorCard({ connector, ...action }: AssistantConnectorCardProps) {
  const t = useTranslations("settingsPage.connectors");
  const { provider, connection } = connector;
  const needsRenewal = connection?.status === "reauth_required";
  const capabilities = connectorCapabilityKeys(connector);
  // Uses || and not ??, so an empty email also falls back to the name. With neither, the text gets
  // an empty account.
  const account = connection?.accountEmail || connection?.accountName || "";
  // Worked out even without a connection, but shown only when there is one; otherwise the
  // provider's description stands in its place.
  const state = needsRenewal ? t("renewalNeeded") : t("connectedAs", { account });
  return (
    <article
      data-testid={`connector-${provider}`}
      className="flex flex-wrap items-start gap-x-4 gap-y-3 rounded-2xl bg-white p-5 shadow-xs"
    >
      <span className="flex size-10 shrink-0 items-center justify-center rounded-lg bg-trovela-creme/50">
        <AssistantConnectorLogo provider={provider} />
      </span>
      <div className="flex min-w-48 flex-1 flex-col gap-3">
        <div>
          <h3 className="font-semibold">{t(`providers.${provider}.name`)}</h3>
          <p className={needsRenewal ? "text-amber-text text-sm" : "break-words text-sm text-trovela-grey"}>
            {connection ? state : t(`providers.${provider}.description`)}
          </p>
        </div>
        {capabilities.length > 0 && (
          <ul aria-label={t("capabilitiesLabel")} className="flex flex-wrap gap-1.5">
            {capabilities.map((key) => (
              <li key={key}>
                <Badge variant="secondary">{t(`capabilities.${key}`)}</Badge>
              </li>
            ))}
          </ul>
        )}
      </div>
      <ConnectorAction connector={connector} needsRenewal={needsRenewal} {...action} />
    </article>
  );
}

/**
 * Chooses in a fixed order: a note when the provider is not available, disconnect for a working
 * connection, and connect for the rest.
 */
function ConnectorAction({
  connector: { available, connection },
  needsRenewal,
  connecting,
  disconnecting,
  onConnect,
  onDisconnect,
}: AssistantConnectorCardProps & { needsRenewal: boolean }) {
  const t = useTranslations("settingsPage.connectors");
  // Comes first, so a provider that is not available offers no button, even if it has a
  // connection.
  if (!available) return <p className="py-2 text-sm text-trovela-grey">{t("comingSoon")}</p>;
  if (connection && !needsRenewal) {
    return (
      <Button variant="ghost" size="chat" disabled={disconnecting} onClick={onDisconnect}>
        {t(disconnecting ? "disconnecting" : "disconnect")}
      </Button>
    );
  }
  // Reached without a connection or with one that needs renewal. A running attempt decides the
  // label first, so a renewal reads "connecting" and not "reconnect" while it runs.
  return (
    <Button size="chat" disabled={connecting} onClick={onConnect}>
      {t(connecting ? "connecting" : needsRenewal ? "reconnect" : "connect")}
    </Button>
  );
}
