/*
 * Renders links into the help centre. The general link builds its address from the locale and a
 * path and hands plain clicks to the platform; the two links after it bring a fixed path and a
 * translated text and leave the rest to it.
 */
import { ExternalLink } from "lucide-react";
import type { MouseEvent, ReactNode } from "react";
import { buildHelpCenterUrl, useDashboardPlatform } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";

type FleetHelpArticleLinkProps = { path: string; className?: string; children: ReactNode };

/** Leads to an article of the help centre, in the system's browser. */
export function FleetHelpArticleLink({ path, className, children }: FleetHelpArticleLinkProps) {
  const locale = useLocale();
  const { openExternal } = useDashboardPlatform();
  const href = buildHelpCenterUrl(locale, path);
  const open = (event: MouseEvent) => {
    // With a modifier key held, the handler leaves before preventDefault, so the browser still
    // does what it does itself, such as opening a new tab on Ctrl and click.
    if (event.metaKey || event.ctrlKey || event.shiftKey || event.altKey) return;
    event.preventDefault();
    openExternal(new URL(href));
  };
  return (
    <a
      href={href}
      target="_blank"
      rel="noopener noreferrer"
      onClick={open}
      className={cn("inline-flex items-center gap-1 text-sm text-trovela-blue hover:underline", className)}
    >
      {children}
      <ExternalLink aria-hidden="true" className="size-3.5" />
    </a>
  );
}

export function FleetRolesHelpLink({ className }: { className?: string }) {
  const t = useTranslations("fleetManagement.team");
  // The anchor follows the language of the address: "de" or "de-AT" gives rollen-vergleichen, "en"
  // gives compare-roles.
  const anchor = useLocale().toLowerCase().startsWith("de") ? "rollen-vergleichen" : "compare-roles";
  return (
    <FleetHelpArticleLink path={`/delivery-fleet/fleet-roles#content-${anchor}`} className={className}>
      {t("rolesAndPermissions")}
    </FleetHelpArticleLink>
  );
}

export function FleetInviteGuideLink({ className, children }: { className?: string; children?: ReactNode }) {
  const t = useTranslations("fleetManagement.team");
  return (
    <FleetHelpArticleLink path="/delivery-fleet/fleet-invite-team-members" className={className}>
      {children ?? t("inviteGuide.link")}
    </FleetHelpArticleLink>
  );
}
