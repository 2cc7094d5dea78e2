/*
 * Lays out the settings section that lists the connectors of the active organization. The hook
 * supplies the list, the running actions and the functions behind the buttons; this component
 * spreads them over one card per provider. Connecting reports its outcome inside the hook, whereas
 * disconnecting is wrapped here to show its toasts.
 */
import { useActiveOrganization } from "#app/runtime";
import { FleetTabHeader } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { useConnectAssistantConnector } from "../data/use-connect-assistant-connector";
import { type AssistantConnectorProvider, inProviderOrder } from "../rules/assistant-connector";
import { AssistantConnectorCard } from "./assistant-connector-card";

/** Connects the company's mail and calendar, so that the assistant can work with them. */
export function ConnectorsSection() {
  const t = useTranslations("settingsPage.connectors");
  const { data: organization, isPending } = useActiveOrganization();
  const connectors = useConnectAssistantConnector(organization?.id);
  const { data } = connectors;

  // Catches the rejection of the mutation, since the button's handler does not wait for this
  // promise.
  async function disconnect(provider: AssistantConnectorProvider) {
    try {
      await connectors.disconnect(provider);
      toast.success(t("toast.disconnected", { provider: t(`providers.${provider}.name`) }));
    } catch {
      toast.error(t("toast.disconnectFailed"));
    }
  }

  function content() {
    // Data is checked before loading and failure, so a list that was once loaded stays on screen
    // when a later reload fails.
    if (data) {
      return (
        <>
          {inProviderOrder(data).map((connector) => (
            <AssistantConnectorCard
              key={connector.provider}
              connector={connector}
              connecting={connectors.connecting === connector.provider}
              disconnecting={connectors.disconnecting === connector.provider}
              onConnect={() => connectors.connect(connector.provider)}
              onDisconnect={() => disconnect(connector.provider)}
            />
          ))}
          <p className="text-sm text-trovela-grey">
            {t("scopeNote")} {t("privacyNote")}
          </p>
        </>
      );
    }
    // Both flags are needed: until the organization is known, the connectors query is disabled and
    // does not count as loading. Without isPending the failure panel would appear during that
    // time.
    if (isPending || connectors.isLoading) {
      return (
        <>
          <Skeleton className="h-28 rounded-2xl" />
          <Skeleton className="h-28 rounded-2xl" />
        </>
      );
    }
    return <LoadFailure panel message={t("loadError")} onRetry={connectors.refetch} />;
  }

  return (
    <section className="flex w-full flex-col parts-4">
      <FleetTabHeader title={t("title")} description={t("description")} />
      {content()}
    </section>
  );
}
