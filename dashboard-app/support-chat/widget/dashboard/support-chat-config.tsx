/*
 * Builds the one configuration object through which the support widget reaches the dashboard:
 * sign-in, gateway address, error reports, help articles and workspace chats. Many entries are
 * functions or getters, so runtime values are read when the widget asks for them and not when the
 * object is built. The notice component handed in is closed over and passed on to the workspace
 * chats that get rendered.
 */
import { BookOpen } from "lucide-react";
import {
  authClient,
  classifyGatewayHandshakeFailure,
  getApiBaseUrl,
  getDashboardPlatform,
  getDashboardRuntimeConfig,
  useSession,
} from "#app/runtime";
import type { EmailNotice } from "#app/support-chat/thread";
import { createHelpContentClient } from "../help";
import { createSupportAuthClient, toSupportSessionState } from "../launcher";
import type { SupportChatProviderConfig } from "../session";
import { SupportCaseContextCard } from "./support-case-context-card";
import { useWorkspaceChatsForWidget } from "./use-workspace-chats-for-widget";
import { WorkspaceChatConversation } from "./workspace-chat-conversation";

/**
 * Makes a new client for each call, so the web origin is taken from the runtime config at that
 * moment.
 */
const help = () => createHelpContentClient(getDashboardRuntimeConfig().webOrigin);

/** The chat with support as the dashboard sets it up. */
export const dashboardSupportChatConfig = (EmailNotice: EmailNotice): SupportChatProviderConfig => ({
  authAdapter: createSupportAuthClient({
    getSession: () => authClient.getSession(),
    $fetch: (path, options) => authClient.$fetch(path, options),
  }),
  // This entry calls a hook, so the widget must call it during render and under the rules for
  // hooks.
  useSessionState: () => toSupportSessionState(useSession()),
  getApiUrl: getApiBaseUrl,
  getGatewayWebSocketUrl: () => getDashboardRuntimeConfig().gatewayUrl,
  gatewaySessionScope: "dashboard-support",
  source: "dashboard-widget",
  renderCaseContext: (context) => <SupportCaseContextCard {...context} />,
  reportRealtimeError(error) {
    const { kind, code } = classifyGatewayHandshakeFailure(error);
    getDashboardPlatform().telemetry.captureError(error, {
      operation: "support-chat-realtime",
      gatewayFailureKind: kind,
      gatewayCloseCode: code === undefined ? "unknown" : String(code),
    });
  },
  supportsPresignedFileTransfers: () => getDashboardPlatform().capabilities.presignedFileTransfers,
  // A getter, so the flag is read again on each access. Spreading the config into a new object
  // would freeze it at the value of that moment.
  get aiFirstResponder() {
    return getDashboardRuntimeConfig().supportAiEnabled;
  },
  logoUrl: "/logo/trovela-logo-white.svg",
  homeIllustrationUrl: "/images/support/trovela-mover.png",
  enableHome: true,
  teamAvatars: [],
  homeLinks: (t) => [
    {
      id: "help-center",
      label: t("homeLinkHelpCenter"),
      description: t("homeLinkHelpCenterDescription"),
      targetView: "help",
      icon: BookOpen,
    },
  ],
  help: {
    fetchSearchIndex: (locale) => help().fetchSearchIndex(locale),
    fetchArticle: (locale, slug) => help().fetchArticle(locale, slug),
    articleUrl: (entry, locale) => help().articleUrl(entry, locale),
  },
  workspaceChats: {
    useConversations: useWorkspaceChatsForWidget,
    renderConversation: (props) => <WorkspaceChatConversation EmailNotice={EmailNotice} {...props} />,
  },
});
