/*
 * Draws the team page of the open fleet: the member list with its search, notices about unfinished
 * setups and open invitations, access requests, and what opens over the list. The outer component
 * takes the organization from the session and uses it as the key of the inner one, so search text
 * and open dialogs are dropped when the fleet changes. The inner component loads through hooks,
 * derives rights from the viewer's roles and hands callbacks to its children. `overlay` holds the
 * one member being edited, removed or looked at, while `dialog` separately holds which invitation
 * dialog is open.
 */
import { useQueryClient } from "@tanstack/react-query";
import { SearchX, UserPlus } from "lucide-react";
import { useState } from "react";
import { fleetDriversQueryKey } from "#app/fleet/drivers";
import { toMemberDisplay } from "#app/fleet/people";
import { AccessRequests, PersonDetailDrawer } from "#app/fleet/people/components";
import { FleetInviteGuideLink, FleetRolesHelpLink } from "#app/fleet-admin/workspace";
import { useSession } from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import { FleetTabHeader } from "#app/runtime/records";
import {
  canAccessFleetControlCenter,
  canManageFleetBillingFromRoles,
  canManageFleetCompanyDetailsFromRoles,
  useActiveMemberRoles,
} from "#app/session";
import { useColleagueChat } from "#app/support-chat/colleague-chat";
import { normalizeRoleList } from "#auth-config";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { ADMINISTRATION_SURFACE_CLASS, EmptyState, LoadFailure, SearchField } from "#ui/tables";
import { EditMemberDialog } from "../components/edit-member-dialog";
import { MemberSetupNotice } from "../components/member-setup-notice";
import { MemberSetupReminder } from "../components/member-setup-reminder";
import { MembersTable } from "../components/members-table";
import { PendingInvitationsDialog } from "../components/pending-invitations-dialog";
import { RemoveMemberDialog } from "../components/remove-member-dialog";
import { TeamInviteDialog } from "../components/team-invite-dialog";
import { useFleetMemberSetupList } from "../data/use-member-setup";
import { usePendingInvitations, useRefreshInvitations } from "../data/use-pending-invitations";
import { type TeamMember, useMemberChange, useMemberSearch, useTeamMembers } from "../data/use-team-members";

/**
 * One array outside the component, so the table gets the same reference on each render while there
 * is no data yet.
 */
const NOBODY: TeamMember[] = [];

/** What lies over the list. It keeps its member while it closes. */
type Overlay = { kind: "edit" | "remove" | "person"; member: TeamMember; open: boolean; turn: number };

/** Everybody in the fleet: who may do what, who is invited, who has not finished his account. */
export function FleetTeamMembers() {
  const session = useSession().data;
  const organizationId = session?.session.activeOrganizationId ?? "";
  // Nothing of one fleet's people is left on the screen of another.
  return <TeamMembers key={organizationId} organizationId={organizationId} userId={session?.user.id} />;
}

function TeamMembers({ organizationId, userId }: { organizationId: string; userId: string | undefined }) {
  const t = useTranslations("fleetManagement.team");
  const tSearch = useTranslations("dashboardInbox.newChat");
  const queryClient = useQueryClient();
  const { roles } = useActiveMemberRoles();
  // This right governs the setup list, the access requests and editing. Inviting and removing are
  // checked apart, through the control center right and the billing right, so somebody may hold
  // one without the others.
  const mayEdit = canManageFleetCompanyDetailsFromRoles(roles);
  const [search, setSearch] = useState("");
  const team = useTeamMembers(organizationId);
  // The table draws `found`, while `team` supplies the total and the limit. The search field is
  // drawn only when `team.limit` is set; a team without a limit offers no way to type a search.
  const found = useMemberSearch(organizationId, team, search);
  const setup = useFleetMemberSetupList(organizationId, mayEdit);
  const { invitations } = usePendingInvitations(organizationId, "team");
  const refreshInvitations = useRefreshInvitations(organizationId);
  // Both changes are shared: the table reads whether they are pending, and the dialogs receive the
  // same objects. Their last outcome therefore outlives a single dialog.
  const { saveRole, remove } = useMemberChange(organizationId);
  const [overlay, setOverlay] = useState<Overlay | null>(null);
  const [dialog, setDialog] = useState<"invite" | "invitations" | null>(null);

  // Takes the kind first and returns the handler for the table, so `show("edit")` can be passed
  // straight on as `onEdit`.
  const show = (kind: Overlay["kind"]) => (member: TeamMember) => {
    // Clears the outcome of the previous change before another member opens; otherwise an error
    // from one person's dialog would still be there in the next one.
    saveRole.reset();
    remove.reset();
    // `turn` grows with each opening and is the key of the edit dialog. The first opening has turn
    // 1, closing keeps 1, and opening the same member again gives 2, so the dialog is mounted
    // afresh instead of keeping an earlier choice.
    setOverlay((before) => ({ kind, member, open: true, turn: (before?.turn ?? 0) + 1 }));
  };
  // Only `open` changes, so kind and member stay for the dialog that is on its way out. With
  // nothing opened yet, null stays null.
  const close = () => setOverlay((before) => before && { ...before, open: false });
  // Set only for the person drawer, and still set while that drawer closes. For editing and
  // removing it is undefined, so the drawer gets no person then.
  const person = overlay?.kind === "person" ? toMemberDisplay(overlay.member) : undefined;
  // A hook has to run on each render, so it is called without a person too and is told through its
  // second argument whether something is open.
  const message = useColleagueChat(person && { ...person, name: person.label }, overlay?.open);

  // The order of the branches matters: a failure comes first, then an empty result, and missing
  // data is left to the table as loading. Retry goes to the search if that failed, otherwise to
  // the team. The total is shown only without a limit, because a limited list need not contain
  // everybody. A member whose roles include `driver` opens as a driver, even if he holds another
  // role as well.
  return (
    <div className={ADMINISTRATION_SURFACE_CLASS}>
      <FleetTabHeader
        title={t("title")}
        description={
          <span className="flex flex-wrap items-center gap-x-4 gap-y-1">
            {team.data && !team.limit && <span>{t("count", { count: team.members.length })}</span>}
            <FleetRolesHelpLink />
            <FleetInviteGuideLink />
          </span>
        }
        actions={
          canAccessFleetControlCenter(roles) && (
            <Button size="chat" className="h-10" onClick={() => setDialog("invite")}>
              <UserPlus aria-hidden="true" />
              {t("invite")}
            </Button>
          )
        }
      />
      <MemberSetupNotice
        count={setup.members.length}
        invitationCount={invitations.length}
        onOpenInvitations={() => setDialog("invitations")}
        onOpenReminders={setup.openOverview}
        error={setup.query.error}
        onRetry={() => setup.query.refetch()}
      />
      {mayEdit && <AccessRequests organizationId={organizationId} onApproved={() => team.refetch()} />}
      {team.limit && (
        <SearchField
          className="max-w-80"
          label={tSearch("memberSearchPlaceholder")}
          value={search}
          onChange={setSearch}
        />
      )}
      {hasFailedToLoad(team) || found.hasFailed ? (
        <LoadFailure message={t("loadFailed")} onRetry={found.hasFailed ? found.refetch : team.refetch} />
      ) : found.data?.length === 0 ? (
        <EmptyState icon={SearchX} title={tSearch("noMembers")} description="" />
      ) : (
        <MembersTable
          members={found.data ?? NOBODY}
          isLoading={!found.data}
          viewer={{ userId, roles }}
          setups={setup.byMemberId}
          mayEdit={mayEdit}
          mayRemove={canManageFleetBillingFromRoles(roles)}
          isSavingRole={saveRole.isPending}
          isRemoving={remove.isPending}
          onOpen={show("person")}
          onOpenSetup={setup.openMember}
          onEdit={show("edit")}
          onRemove={show("remove")}
        />
      )}
      {team.limit && !search.trim() && (
        <p className="text-center text-sm text-trovela-grey">{t("limited", { count: team.limit })}</p>
      )}

      <TeamInviteDialog
        open={dialog === "invite"}
        onOpenChange={(open) => setDialog(open ? "invite" : null)}
        organizationId={organizationId}
        allowPhone
        onInvited={() =>
          Promise.all([
            refreshInvitations(),
            queryClient.invalidateQueries({ queryKey: fleetDriversQueryKey(organizationId) }),
          ])
        }
      />
      <PendingInvitationsDialog
        open={dialog === "invitations"}
        onOpenChange={(open) => setDialog(open ? "invitations" : null)}
        organizationId={organizationId}
        scope="team"
      />
      <MemberSetupReminder {...setup.drawerProps} />
      {overlay?.kind === "edit" && (
        <EditMemberDialog
          key={overlay.turn}
          open={overlay.open}
          member={overlay.member}
          viewerRoles={roles}
          save={saveRole}
          onClose={close}
        />
      )}
      {overlay?.kind === "remove" && (
        <RemoveMemberDialog open={overlay.open} member={overlay.member} remove={remove} onClose={close} />
      )}
      <PersonDetailDrawer
        open={overlay?.kind === "person" && overlay.open}
        onOpenChange={(open) => !open && close()}
        subjectKind={person && normalizeRoleList(person.role).includes("driver") ? "driver" : "fleet_staff"}
        personId={person?.userId}
        driver={person && { ...person, name: person.label }}
        onMessage={message}
      />
    </div>
  );
}
