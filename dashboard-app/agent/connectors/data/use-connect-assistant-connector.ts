/*
 * Adds to the connector hook the choice of where to sign in and the toasts that tell how it went.
 * On the web, connect opens the popup and the result arrives through announce. On other surfaces
 * it opens the settings page in the system's browser, from which no message returns, so the hook
 * waits and compares each new list with the providers known before. Both paths end in announce.
 */
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { getOptionalDashboardPlatform, platformDashboardUrl, useDashboardRouter } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import {
  type AssistantConnectorProvider,
  type AssistantConnectorResult,
  activeConnectorProviders,
} from "../rules/assistant-connector";
import { useAssistantConnectors } from "./use-assistant-connectors";

const SETTINGS_PATH = "/fleet/settings?section=connectors";

/** Where users sign in at a provider: in a window of the page, or in the system's browser. */
export function assistantConnectorHost(): "popup" | "browser" | undefined {
  const surface = getOptionalDashboardPlatform()?.surface;
  // Undefined without a platform; connect and manage then take the same path as on the web.
  return surface && (surface === "web" ? "popup" : "browser");
}

type ConnectOptions = { enabled?: boolean; onConnected?: (provider: AssistantConnectorProvider) => void };

/** The accounts of an organization, and connecting them, which says by itself how it went. */
export function useConnectAssistantConnector(
  organizationId: string | null | undefined,
  { enabled = true, onConnected }: ConnectOptions = {},
) {
  const t = useTranslations("settingsPage.connectors");
  const locale = useLocale();
  const router = useDashboardRouter();
  const host = assistantConnectorHost();
  // While set, it enables the query even if the caller disabled it and has it reload on window
  // focus, which is when the user comes back from the browser.
  const [awaitingBrowser, setAwaitingBrowser] = useState(false);

  function announce({ success, provider, code }: Pick<AssistantConnectorResult, "success" | "provider" | "code">) {
    if (!success) {
      toast.error(t(code === "access_denied" ? "toast.accessDenied" : "toast.failed"));
      return;
    }
    toast.success(t("toast.connected", { provider: provider ? t(`providers.${provider}.name`) : "" }));
    if (provider) onConnected?.(provider);
  }

  const connectors = useAssistantConnectors(organizationId, announce, {
    enabled: enabled || awaitingBrowser,
    refetchOnWindowFocus: awaitingBrowser,
  });

  const { data } = connectors;
  const known = useRef<AssistantConnectorProvider[]>(undefined);
  // An effect event, so it reads the current awaitingBrowser while the effect runs only for new
  // data.
  const compare = useEffectEvent((active: AssistantConnectorProvider[]) => {
    const before = known.current;
    // Updated for each list, waiting or not, so the next comparison starts from the latest state.
    known.current = active;
    // With ["google"] before and ["microsoft", "google"] now, this finds "microsoft". A provider
    // that needed renewal was not in the former list, so its return counts too. Without a former
    // list nothing is announced and the current one becomes the baseline.
    const provider = awaitingBrowser && before && active.find((name) => !before.includes(name));
    if (!provider) return;
    setAwaitingBrowser(false);
    announce({ success: true, provider, code: null });
  });
  useEffect(() => {
    if (data) compare(activeConnectorProviders(data));
  }, [data]);

  async function openSettingsInBrowser() {
    const platform = getOptionalDashboardPlatform();
    if (!platform) return;
    // Takes the baseline before the browser opens, so accounts connected earlier are not
    // announced.
    known.current = data && activeConnectorProviders(data);
    setAwaitingBrowser(true);
    try {
      await platform.openExternal(new URL(platformDashboardUrl(`/${locale}${SETTINGS_PATH}`)));
    } catch {
      setAwaitingBrowser(false);
      toast.error(t("toast.failed"));
    }
  }

  async function connect(provider: AssistantConnectorProvider) {
    if (host === "browser") return openSettingsInBrowser();
    try {
      // False means a blocked popup and a rejection means a failed request. Success stays silent
      // here, since announce speaks once the sign-in has ended.
      if (!(await connectors.connect(provider))) toast.error(t("toast.popupBlocked"));
    } catch {
      toast.error(t("toast.failed"));
    }
  }

  return {
    ...connectors,
    connect,
    manage: () => (host === "browser" ? openSettingsInBrowser() : router.push(SETTINGS_PATH)),
    awaitingBrowser,
    host,
  };
}
