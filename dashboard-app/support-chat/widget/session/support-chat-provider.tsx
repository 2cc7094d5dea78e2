/*
 * Sets up what the support widget shares through context: the page's config, a session that
 * supplies tokens, the API clients and the options for the live gateway. They are built together
 * from one config, so clients and gateway draw tokens from the same session. A watcher inside the
 * provider compares the signed-in identity between renders and, when it changes, drops the cached
 * token and the support queries.
 */
import { useQueryClient } from "@tanstack/react-query";
import type { LucideIcon } from "lucide-react";
import { type ComponentType, createContext, type ReactNode, useContext, useEffect, useMemo, useRef } from "react";
import type { GatewayOptions } from "#app/runtime";
import { chatQueryKeys } from "#app/support-chat/client";
import { decodeTokenClaims, readTokenIdentity } from "#sdk/oauth";
import type { useTranslations } from "#ui/environment";
import type { HelpSource, NewsSource } from "../help/help-source";
import { createSupportClients, type SupportClients } from "./support-operations";
import { createSupportChatProvider, type SupportAuthAdapter, type SupportSession } from "./support-session";
import type { WorkspaceChats } from "./workspace-chats";

export type SupportSessionState = {
  isPending: boolean;
  user: { id: string; name: string; email: string; isAnonymous?: boolean } | undefined;
  activeOrganizationId: string | undefined;
};

export type SupportCaseContext = { orderId: string; issueId: string };

export type SupportChatTranslator = ReturnType<typeof useTranslations<"supportChat">>;

export type SupportHomeLink = {
  id: string;
  label: string;
  description: string;
  targetView: "help" | "news" | "messages";
  icon: LucideIcon;
};

/** What a page brings to the chat with support. It is built once: a new record is a new session. */
export type SupportChatProviderConfig = {
  authAdapter: SupportAuthAdapter;
  /**
   * Called as a React hook during render by several components, so it must keep to the rules of
   * hooks and stay the same function while the config lives.
   */
  useSessionState: () => SupportSessionState;
  getApiUrl: () => string;
  /**
   * Replaces the standard clients, for which getApiUrl is then not read. It receives the session's
   * token getter and should use it for its calls.
   */
  createClients?: (getAccessToken: SupportSession["getAccessToken"]) => SupportClients;
  getGatewayWebSocketUrl: () => string | undefined;
  /** Keeps the connection apart from the page's own. */
  gatewaySessionScope: string;
  getGatewayOptions?: () => GatewayOptions;
  /** Names the surface to support. */
  source: string;
  renderCaseContext?: (context: SupportCaseContext) => ReactNode;
  reportRealtimeError?: (error: unknown) => void;
  supportsPresignedFileTransfers?: () => boolean;
  /** The assistant may answer first. */
  aiFirstResponder: boolean;
  logoUrl?: string;
  homeIllustrationUrl?: string;
  brandAvatarUrl?: string;
  enableHome: boolean;
  teamAvatars: readonly string[];
  homeLinks?: (t: SupportChatTranslator) => readonly SupportHomeLink[];
  help?: HelpSource;
  news?: NewsSource;
  workspaceChats?: WorkspaceChats;
};

type SupportChatContextValue = {
  config: SupportChatProviderConfig;
  session: SupportSession;
  clients: SupportClients;
  getGatewayOptions: () => GatewayOptions;
};

const SupportChatContext = createContext<SupportChatContextValue | null>(null);

export function useSupportChatContext(): SupportChatContextValue {
  const value = useContext(SupportChatContext);
  // Fails at once with a clear message, where a null context would surface later as an obscure
  // property error.
  if (!value) throw new Error("Support chat components must be rendered inside <SupportChatProvider>");
  return value;
}

type SupportChatProviderProps = { config: SupportChatProviderConfig; children: ReactNode };

/** Around everything that talks to support: one session, its connection and its settings. */
export function SupportChatProvider({ config, children }: SupportChatProviderProps) {
  // Depends on the config object's identity. A page that builds its config inline on each render
  // would get a new session and new clients every time, so it has to keep one object.
  const value = useMemo((): SupportChatContextValue => {
    const session = createSupportChatProvider(config.authAdapter);
    const { getAccessToken } = session;
    return {
      config,
      session,
      clients: config.createClients?.(getAccessToken) ?? createSupportClients(config.getApiUrl(), session),
      getGatewayOptions: config.getGatewayOptions ?? (() => defaultGatewayOptions(config, getAccessToken)),
    };
  }, [config]);
  // The watcher stands before the children, so when both have effects in one commit, its cleanup
  // of the caches runs ahead of theirs.
  return (
    <SupportChatContext value={value}>
      <IdentityWatcher />
      {children}
    </SupportChatContext>
  );
}

function defaultGatewayOptions(
  { getGatewayWebSocketUrl, gatewaySessionScope }: SupportChatProviderConfig,
  getAccessToken: SupportSession["getAccessToken"],
): GatewayOptions {
  // Read when the options are asked for, not while rendering, so a page without a gateway address
  // can still show the widget. The caller has to handle the throw.
  const url = getGatewayWebSocketUrl();
  if (!url) throw new Error("The support chat needs the address of the gateway or the API");
  // Turns a missing token into an error, so that no connection is attempted with an empty one.
  const getToken = async () => {
    const token = await getAccessToken();
    if (token) return token;
    throw new Error("No auth token is available for the support chat's gateway");
  };
  return {
    url,
    heartbeatIntervalMs: 20_000,
    heartbeatTimeoutMs: 10_000,
    getToken,
    // Derived from the current token, so another user or organization gets another key. Empty
    // parts are skipped: scope "widget", organization "o1", no support organization and subject
    // "u7" give "widget:o1:u7".
    async getSessionKey() {
      const identity = readTokenIdentity(decodeTokenClaims(await getToken()));
      if (!identity) throw new Error("The auth token names no session for the support chat's gateway");
      const { organizationId, supportContextOrganizationId, subject } = identity;
      return [gatewaySessionScope, organizationId, supportContextOrganizationId, subject].filter(Boolean).join(":");
    },
  };
}

/** Whoever comes next must not see what the last user asked. */
const IdentityWatcher: ComponentType = () => {
  const { config, session } = useSupportChatContext();
  const queryClient = useQueryClient();
  const { user, activeOrganizationId } = config.useSessionState();
  // The last part tells a guest from a signed-in user, so a guest account that keeps its id on
  // signing in still counts as a change. Guest u5 without an organization reads "u5::anon", and
  // nobody at all "::auth".
  const identity = `${user?.id ?? ""}:${activeOrganizationId ?? ""}:${user?.isAnonymous ? "anon" : "auth"}`;
  const known = useRef<string>(undefined);
  useEffect(() => {
    // The new identity is stored before the early return. On the first run there is nothing to
    // compare with, so it is just remembered and the caches stay.
    const before = known.current;
    known.current = identity;
    if (before === undefined || before === identity) return;
    // The token goes first, so that a query started after the removal cannot be sent in the
    // previous user's name.
    session.invalidateTokenCache();
    const roots = [
      chatQueryKeys.supportWidget(""),
      chatQueryKeys.supportThread(""),
      chatQueryKeys.supportConversations(""),
      chatQueryKeys.supportAICapability("", ""),
    ];
    // removeQueries matches by prefix, so the first two parts of a key reach the entries of all
    // scopes beneath it. Removing them, where invalidating would keep the old data on show until
    // the refetch, leaves nothing of the last user to display.
    for (const root of roots) queryClient.removeQueries({ queryKey: root.slice(0, 2) });
  }, [identity, session, queryClient]);
  return null;
};
