/*
 * Renders nothing and reports to its parent how many chats wait. The checks build on one another:
 * organization type, then module entitlement, then role, and the summary is enabled only when all
 * three hold.
 */
import { useEffect } from "react";
import { useOnboardingStatus, useSession } from "#app/runtime";
import { canAccessFleetControlCenter, fleetModuleEnabled, useActiveMemberRoles } from "#app/session";
import { useAgentThreadSummary } from "../threads/use-agent-thread-summary";

/** Tells how many chats with the agent wait for the user. */
export function AgentWatch({ onAttentionChange }: { onAttentionChange: (count: number) => void }) {
  const status = useOnboardingStatus().data;
  const organizationId = status?.activeOrganizationId;
  // Until the status has loaded this is false, which keeps the role lookup and the summary
  // switched off.
  const isFleet = status?.organizations.some(({ id, type }) => id === organizationId && type === "fleet") ?? false;
  const hasAgent = isFleet && fleetModuleEnabled(status?.organizationEntitlements, "ai_agent");
  const { roles } = useActiveMemberRoles(hasAgent);
  const { attentionCount } = useAgentThreadSummary({
    organizationId,
    userId: useSession().data?.user.id,
    enabled: hasAgent && canAccessFleetControlCenter(roles),
    reconcileOnLifecycle: true,
  });
  // Runs again when the callback's identity changes, so a stable function avoids repeated reports
  // of the same count.
  useEffect(() => onAttentionChange(attentionCount), [attentionCount, onAttentionChange]);
  return null;
}
