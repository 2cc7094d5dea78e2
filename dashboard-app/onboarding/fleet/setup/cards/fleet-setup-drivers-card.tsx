/*
 * Draws the setup step that brings people into a fleet and reports what happens through callbacks,
 * without deciding itself which step comes next. The join link and the list of join requests are
 * shown in every case, while the platform hint and the dispatcher invitation depend on flags. Both
 * ways of inviting report through the same onInvited callback, and the two buttons below the card
 * tell finishing apart from putting off.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { Users } from "lucide-react";
import { useState } from "react";
import { FleetJoinLinkPanel, FleetJoinRequests } from "#app/fleet/people/components";
import { organizationInvitationsQueryKey, TeamInviteDialog, useFleetDispatcherSeatCount } from "#app/fleet-admin/team";
import { FleetInviteGuideLink } from "#app/fleet-admin/workspace";
import { SetupSection } from "#app/onboarding/fleet/parts";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";

export type FleetSetupDriversCardProps = {
  organizationId: string;
  fleetName: string;
  locale: "de" | "en";
  /** The fleet takes orders of the platform. */
  platform: boolean;
  /** Offers to invite dispatchers as well. */
  dispatchers: boolean;
  /**
   * Called for the join link as well as for a dispatcher invitation, so it may come several times
   * before the step ends, or not at all.
   */
  onInvited: () => void;
  /**
   * Continuing doesn't require an invitation: the button is always enabled, and the caller learns
   * of invitations only through onInvited.
   */
  onDone: () => void;
  onSkip: () => void;
};

/** Brings people into a new fleet: the join link for drivers, and invitations for dispatchers. */
export function FleetSetupDriversCard(props: FleetSetupDriversCardProps) {
  const { organizationId, fleetName, locale, platform, dispatchers, onInvited, onDone, onSkip } = props;
  const t = useTranslations("onboarding.dashboard.fleet.setup");
  // The guide link takes its text from the team pages' translations, the rest of the card from
  // those of the setup.
  const tTeam = useTranslations("fleetManagement.team");
  return (
    <>
      <SetupSection
        title={t("steps.drivers")}
        description={t("drivers.description")}
        action={<FleetInviteGuideLink>{tTeam("inviteGuide.hintLink")}</FleetInviteGuideLink>}
      >
        <FleetJoinLinkPanel
          organizationId={organizationId}
          fleetName={fleetName}
          locale={locale}
          onInvited={onInvited}
        />
        <FleetJoinRequests organizationId={organizationId} />
        {platform && <p className="text-sm text-trovela-grey">{t("drivers.platformHint")}</p>}
        {dispatchers && <DispatcherInvitation organizationId={organizationId} onInvited={onInvited} />}
      </SetupSection>
      <div className="flex flex-wrap gap-2">
        <Button className="px-6" onClick={onDone}>
          {t("continue")}
        </Button>
        <Button variant="ghost" onClick={onSkip}>
          {t("later")}
        </Button>
      </div>
    </>
  );
}

/**
 * Invites dispatchers in a dialog with a fixed role, so the person inviting can't pick another one
 * here. The open state lives in this component and is lost when the card goes away.
 */
function DispatcherInvitation({
  organizationId,
  onInvited,
}: Pick<FleetSetupDriversCardProps, "organizationId" | "onInvited">) {
  const t = useTranslations("onboarding.dashboard.fleet.setup.drivers.dispatchers");
  const queryClient = useQueryClient();
  const [isOpen, setOpen] = useState(false);
  // While the count is loading, has failed without earlier data, or is 0, the row shows the
  // general description. From 1 on it shows how many there are.
  const { data: count } = useQuery({
    ...useFleetDispatcherSeatCount(queryClient, organizationId),
    meta: { silent: true },
  });
  return (
    <div className="flex items-center gap-4 rounded-xl border border-trovela-creme p-4">
      <Users aria-hidden="true" className="size-5 shrink-0 text-trovela-grey" />
      <div className="min-w-0 flex-1 text-sm">
        <p className="font-medium">{t("title")}</p>
        <p className="text-trovela-grey">{count ? t("invited", { count }) : t("description")}</p>
      </div>
      <Button variant="outline" size="chat" onClick={() => setOpen(true)}>
        {t("action")}
      </Button>
      <TeamInviteDialog
        open={isOpen}
        onOpenChange={setOpen}
        organizationId={organizationId}
        fixedRole="fleet_dispatcher"
        allowPhone
        title={t("title")}
        onInvited={async () => {
          // The fleet's invitations are invalidated first, and the wait covers the refetch of
          // those on screen, so the caller hears of the invitation only after that.
          await queryClient.invalidateQueries({ queryKey: organizationInvitationsQueryKey(organizationId) });
          onInvited();
        }}
      />
    </div>
  );
}
