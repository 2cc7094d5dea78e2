/*
 * Ties a component to the connection for one shared order's chat. The connection is kept as long
 * as its inputs stay the same, opened while the panel is active and left when that ends, and its
 * snapshot drives the render. Polling is a second effect, which runs once the state is ready and
 * while the page is visible.
 */
import { useEffect, useMemo, useSyncExternalStore } from "react";
import { useDocumentVisibility } from "#app/runtime";
import { useSupportChatContext } from "../session";
import { createSharedOrderConnection } from "./shared-order-connection";

type SharedOrderChatInputs = { shareToken: string; active: boolean; otherVisitorLabel: string; youLabel: string };

/** The chat about a shared order while its panel is open. */
export function useSharedOrderChat({ shareToken, active, otherVisitorLabel, youLabel }: SharedOrderChatInputs) {
  const { clients, session, config } = useSupportChatContext();
  const { user } = config.useSessionState();
  const isPageVisible = useDocumentVisibility();
  // Changes from ":false" without a user to "u1:false" after a sign-in, so the effect below leaves
  // the chat and opens it again.
  const identity = `${user?.id ?? ""}:${user?.isAnonymous ?? false}`;
  const connection = useMemo(
    () =>
      createSharedOrderConnection({
        messaging: clients.messaging,
        session,
        shareToken,
        otherVisitorLabel,
        youLabel,
      }),
    [clients, session, shareToken, otherVisitorLabel, youLabel],
  );
  const state = useSyncExternalStore(connection.subscribe, connection.getSnapshot);
  // biome-ignore lint/correctness/useExhaustiveDependencies: somebody else signs in, and has a chat of his own.
  useEffect(() => {
    if (!active) return;
    connection.open();
    return connection.leave;
  }, [active, connection, identity]);
  const isReady = state.status === "ready";
  useEffect(() => {
    if (active && isPageVisible && isReady) return connection.poll();
  }, [active, isPageVisible, isReady, connection]);
  return { ...state, send: connection.send, retry: connection.open };
}
