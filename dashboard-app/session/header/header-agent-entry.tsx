/*
 * Renders the header's entry to the agent, as a toggle button where a panel is provided and as a
 * link to the agent's page otherwise. The panel and the attention count arrive through contexts,
 * the right to use the agent through the organization's entitlements.
 */
import { Bot } from "lucide-react";
import { useContext } from "react";
import { DashboardLink, useOnboardingStatus, usePathname } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { Hint } from "#ui/overlays";
import { fleetModuleEnabled } from "../access/entitlements";
import { AgentPanelToggleContext } from "../fleet-panels/agent-session-host";
import { CountBadge } from "./count-badge";
import { headerButton } from "./header-button";
import { HeaderCountsContext } from "./header-counts";
import { isAgentPageEnabled } from "./use-dashboard-tabs";

/** Opens the agent beside the page; where there is only its own page, leads there; else it is not there. */
export function HeaderAgentEntry() {
  const t = useTranslations("fleetHeader.tabs");
  const isAgentPage = usePathname().startsWith("/fleet/ai");
  const panel = useContext(AgentPanelToggleContext);
  const { agentAttention = 0 } = useContext(HeaderCountsContext);
  const entitlements = useOnboardingStatus().data?.organizationEntitlements;
  // The module is required in either case; without a panel, the page must be enabled too. The
  // return stands below the hooks, because React needs them to run in the same order on each
  // render.
  if (!fleetModuleEnabled(entitlements, "ai_agent") || (!panel && !isAgentPageEnabled())) return null;

  const name = agentAttention > 0 ? t("aiAgentAttention", { count: agentAttention }) : t("trovelaAi");
  // On the agent's own page the button leads back out, so its label says that instead of the
  // count.
  const label = panel?.isPage ? t("aiAgentCollapse") : name;
  const content = (
    <>
      <Bot aria-hidden="true" className="size-4.5" />
      <span className="hidden font-medium text-sm xl:inline">{t("trovelaAi")}</span>
      <CountBadge count={agentAttention} />
    </>
  );
  const className = cn(headerButton, "xl:px-2.5");
  const entry = panel ? (
    <button type="button" aria-label={label} aria-pressed={panel.isOpen || panel.isPage} onClick={panel.toggle} />
  ) : (
    <DashboardLink href="/fleet/ai" aria-label={label} aria-current={isAgentPage ? "page" : undefined} />
  );
  // `entry` is written without children; the icon, name and badge are handed over here, shared by
  // both forms.
  return (
    <Hint label={label} render={entry} className={className}>
      {content}
    </Hint>
  );
}
