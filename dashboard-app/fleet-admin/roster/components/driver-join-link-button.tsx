/*
 * Draws a toolbar button and the dialog it opens, which holds the panel for the join link and,
 * below it, the requests to join. Both parts are loaded on demand from one module. An approved
 * request refreshes the roster, so the new driver can appear in the list behind the dialog.
 */
import { Link2 } from "lucide-react";
import { useState } from "react";
import type { FleetJoinLinkPanelProps } from "#app/fleet/people/components";
import { createLazyClientComponent } from "#app/runtime";
import { canGrantFleetRole } from "#auth-config";
import { useLocale, useTranslations } from "#ui/environment";
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from "#ui/overlays";
import { ToolbarButton } from "#ui/tables";
import { useRefreshRoster } from "../data/use-refresh-roster";

/**
 * Both lazy components go through this one import. The module system evaluates a module once, so
 * the second call gets the same module.
 */
const loadPeople = () => import("#app/fleet/people/components");
const FleetJoinLinkPanel = createLazyClientComponent<FleetJoinLinkPanelProps>(() =>
  loadPeople().then((people) => people.FleetJoinLinkPanel),
);
const FleetJoinRequests = createLazyClientComponent<{ organizationId: string; onApproved: () => void }>(() =>
  loadPeople().then((people) => people.FleetJoinRequests),
);

type DriverJoinLinkButtonProps = {
  organizationId: string | null | undefined;
  fleetName: string | null | undefined;
  roles: readonly string[];
};

/** Hands out the fleet's join link, and lets in who came through it. */
export function DriverJoinLinkButton({ organizationId, fleetName, roles }: DriverJoinLinkButtonProps) {
  const t = useTranslations("fleetJoinLink");
  // The panel is given "en" or "de" and nothing else: "en-GB" becomes "en", while any locale that
  // does not start with "en" becomes "de".
  const locale = useLocale();
  const refreshRoster = useRefreshRoster(organizationId);
  const [isOpen, setOpen] = useState(false);
  // Has to follow the hooks above, which must run on each render even when nothing is drawn.
  if (!organizationId || !canGrantFleetRole(roles, "driver")) return null;
  return (
    <>
      <ToolbarButton icon={Link2} label={t("button")} onClick={() => setOpen(true)} />
      <Dialog open={isOpen} onOpenChange={setOpen}>
        <DialogContent className="max-w-lg">
          <DialogHeader>
            <DialogTitle>{t("dialogTitle")}</DialogTitle>
            <DialogDescription>{t("dialogDescription")}</DialogDescription>
          </DialogHeader>
          <FleetJoinLinkPanel
            organizationId={organizationId}
            fleetName={fleetName ?? ""}
            locale={locale.startsWith("en") ? "en" : "de"}
            showSms={false}
            allowReset
          />
          <FleetJoinRequests organizationId={organizationId} onApproved={refreshRoster} />
        </DialogContent>
      </Dialog>
    </>
  );
}
