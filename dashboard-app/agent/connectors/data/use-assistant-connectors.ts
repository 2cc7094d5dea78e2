/*
 * Loads the connector list and runs the sign-in at a provider in a popup. An attempt can end in
 * two ways: the popup's last page posts a message, or a reloaded list shows a newer connection.
 * Both lead to complete, which forgets the attempt, stops the timer, reloads the list and reports
 * the result. A timer also watches for a closed popup, because closing it sends nothing by itself.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { QUERY_GC_TIMES, QUERY_STALE_TIMES } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { useLocale } from "#ui/environment";
import {
  type AssistantConnectorProvider,
  type AssistantConnectorResult,
  parseAssistantConnectorResult,
} from "../rules/assistant-connector";
import {
  assistantConnectorOrigin,
  authorizeAssistantConnector,
  disconnectAssistantConnector,
  listAssistantConnectors,
} from "./connectors-client";

const CLOSED_CHECK_MS = 500;

/**
 * Remembers the connection time from before the sign-in; undefined when the provider had no
 * connection.
 */
type Attempt = { provider: AssistantConnectorProvider; connectedAt: string | undefined };

export type AssistantConnectorsOptions = { enabled?: boolean; refetchOnWindowFocus?: boolean };

/**
 * The mail and calendar accounts of an organization. `connect` opens a window in which the user signs in at the provider;
 * how that ended comes to `onResult`.
 */
export function useAssistantConnectors(
  organizationId: string | null | undefined,
  onResult: (result: AssistantConnectorResult) => void,
  { enabled = true, refetchOnWindowFocus = false }: AssistantConnectorsOptions = {},
) {
  const locale = useLocale();
  const queryClient = useQueryClient();
  // Without an organization the key ends in "none", and the query stays disabled.
  const queryKey = ["assistant-connectors", organizationId ?? "none"];
  const query = useQuery({
    queryKey,
    queryFn: ({ signal }) => listAssistantConnectors(signal),
    enabled: enabled && Boolean(organizationId),
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    gcTime: QUERY_GC_TIMES.DYNAMIC,
    refetchOnMount: "always",
    refetchOnWindowFocus: enabled || refetchOnWindowFocus ? "always" : false,
    meta: { silent: true },
  });
  const reload = () => queryClient.invalidateQueries({ queryKey });
  const connectionOf = (provider: AssistantConnectorProvider) =>
    query.data?.find((connector) => connector.provider === provider)?.connection;

  const attempt = useRef<Attempt>(undefined);
  const closedCheck = useRef<ReturnType<typeof setInterval>>(undefined);
  const [connecting, setConnecting] = useState<AssistantConnectorProvider>();

  // Ends the waiting state but leaves the attempt in place; callers clear it where the attempt is
  // truly over.
  function stopWaiting() {
    clearInterval(closedCheck.current);
    setConnecting(undefined);
  }
  // As an effect event it sees the newest onResult and query key, although the listener below is
  // registered once.
  const complete = useEffectEvent((result: AssistantConnectorResult) => {
    // Cleared before the reload, so that the fresh list does not report the same sign-in again.
    attempt.current = undefined;
    stopWaiting();
    reload();
    onResult(result);
  });

  useEffect(() => {
    const listen = ({ origin, data }: MessageEvent) => {
      // Any window can post messages here, so the origin is compared before the data is parsed.
      // Data of another shape gives undefined and is ignored.
      const result = origin === assistantConnectorOrigin() ? parseAssistantConnectorResult(data) : undefined;
      if (result) complete(result);
    };
    window.addEventListener("message", listen);
    return () => {
      window.removeEventListener("message", listen);
      clearInterval(closedCheck.current);
    };
  }, []);

  // The last page of the sign-in may say nothing; then the list tells that there is a new connection.
  const { data } = query;
  useEffect(() => {
    const { provider, connectedAt } = attempt.current ?? {};
    const connection = data?.find((connector) => connector.provider === provider)?.connection;
    // A changed time proves a new sign-in, even for a provider that was already connected. With a
    // first connection the time goes from undefined to a string; on a renewal the old string must
    // be replaced before this passes.
    if (!provider || connection?.status !== "active" || connection.connectedAt === connectedAt) return;
    complete({ type: "trovela:assistant-connector", provider, success: true, code: null });
  }, [data]);

  /** False when the browser opened no window. */
  async function connect(provider: AssistantConnectorProvider): Promise<boolean> {
    // Browsers open windows only at the press itself, so the address follows later.
    const popup = window.open("", "trovela-connector", "width=520,height=720");
    if (!popup) return false;
    const own: Attempt = { provider, connectedAt: connectionOf(provider)?.connectedAt };
    attempt.current = own;
    // Stops the timer of an earlier attempt, which would otherwise keep running with its handle
    // lost.
    clearInterval(closedCheck.current);
    setConnecting(provider);
    // The attempt survives a closed popup on purpose: the window may have closed after a
    // successful sign-in, and the reload then lets the effect above find the new connection.
    closedCheck.current = setInterval(() => {
      if (!popup.closed) return;
      stopWaiting();
      reload();
    }, CLOSED_CHECK_MS);
    try {
      // True means that the sign-in page was opened, not that the account is connected; that comes
      // later through onResult.
      popup.location.href = await authorizeAssistantConnector(provider, locale);
      popup.focus();
      return true;
    } catch (error) {
      // A later attempt has the same window.
      if (attempt.current === own) {
        attempt.current = undefined;
        popup.close();
        stopWaiting();
      }
      throw error;
    }
  }

  const disconnection = useChange({
    send: disconnectAssistantConnector,
    async ifUnanswered(provider) {
      // Asks the list afresh instead of trusting the cache. A missing connection counts as
      // disconnected; one that is still there gives undefined.
      const connector = (await listAssistantConnectors()).find((other) => other.provider === provider);
      return connector?.connection ? undefined : { disconnected: true };
    },
    onSettled: reload,
  });

  // The query is spread first, so the members named below take precedence over its own.
  return {
    ...query,
    connect,
    connecting,
    disconnect: disconnection.mutateAsync,
    disconnecting: disconnection.isPending ? disconnection.variables : undefined,
  };
}
