import { type ReactNode, useMemo, useState } from "react";
import { createLazyClientComponent } from "#app/runtime";
import { HeaderCountsContext } from "#app/session";

const InboxWatch = createLazyClientComponent(async () => (await import("#app/support-chat/inbox-watch")).InboxWatch, {
  isBehind: true,
});

const AgentWatch = createLazyClientComponent(async () => (await import("#app/agent/attention")).AgentWatch, {
  isBehind: true,
});

/** Says in the header how much waits in the inbox and with the agent. What watches it loads when the first page stands. */
export function InboxCounts({ children }: { children: ReactNode }) {
  const [inboxUnread, setInboxUnread] = useState(0);
  const [agentAttention, setAgentAttention] = useState(0);
  const counts = useMemo(() => ({ inboxUnread, agentAttention }), [inboxUnread, agentAttention]);
  return (
    <HeaderCountsContext value={counts}>
      <InboxWatch onUnreadChange={setInboxUnread} />
      <AgentWatch onAttentionChange={setAgentAttention} />
      {children}
    </HeaderCountsContext>
  );
}
