/*
 * Finds out whether the assistant may answer first, by asking the server for its policy and
 * caching the reply per account scope and source.
 */
import { useQuery } from "@tanstack/react-query";
import { chatQueryKeys } from "#app/support-chat/client";
import { SUPPORT_ORGANIZATION_ID } from "#sdk/addresses";
import { useSupportChatContext } from "../session";

/**
 * Five minutes, both for trusting an answer and for keeping it once unused.
 */
const KEPT_MS = 5 * 60_000;

type CapabilityInputs = { active: boolean; hostEnabled: boolean; scopeKey: string };

/** Whether the assistant answers first: the page and the platform must both want it. */
export function useSupportAiCapability({ active, hostEnabled, scopeKey }: CapabilityInputs): boolean {
  const { clients, config, session } = useSupportChatContext();
  const { data } = useQuery({
    queryKey: chatQueryKeys.supportAICapability(scopeKey, config.source),
    async queryFn({ signal }) {
      // No session counts as a plain no, not an error, so it is not retried.
      if (!(await session.ensureSupportChatSession()).ok) return false;
      const request = { organizationId: SUPPORT_ORGANIZATION_ID, source: config.source };
      const policy = await clients.conversation.getSupportConversationDraftPolicy(request, { signal });
      return policy.aiFirstResponderEnabled === true;
    },
    enabled: active && hostEnabled,
    staleTime: KEPT_MS,
    gcTime: KEPT_MS,
    retry: 1,
    refetchOnReconnect: true,
    refetchOnWindowFocus: true,
    meta: { silent: true },
  });
  // Checks hostEnabled again because a cached yes can outlive it. While loading or after an error,
  // data is undefined and the result is false.
  return hostEnabled && data === true;
}
