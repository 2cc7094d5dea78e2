/*
 * Lists an organization's members in a table and, where the viewer's roles allow, lets them be
 * edited, removed or admitted. The roles are turned into three permissions, which decide on the
 * actions column, the remove button and the access requests. A row's button opens one of two
 * dialogs with that member, and the dialog saves through the shared member change. The list itself
 * shows a failure, a placeholder or the table, depending on the team query.
 */
import { useMemo } from "react";
import { toMemberDisplay } from "#app/fleet/people";
import { AccessRequests } from "#app/fleet/people/components";
import {
  EditMemberDialog,
  memberRoleChoice,
  RemoveMemberDialog,
  type TeamMember,
  useFleetRoleLabel,
  useMemberChange,
  useTeamMembers,
} from "#app/fleet-admin/team";
import { useSession } from "#app/runtime";
import { formatPhoneNumber } from "#app/runtime/phones";
import { hasFailedToLoad } from "#app/runtime/queries";
import { FleetTabHeader, useOpened } from "#app/runtime/records";
import {
  canManageBusinessOperationsFromRoles,
  canManageFleetBillingFromRoles,
  canManageFleetCompanyDetailsFromRoles,
  useActiveMemberRoles,
} from "#app/session";
import { normalizeRoleList } from "#auth-config";
import { useTranslations } from "#ui/environment";
import { Badge, Button, Skeleton } from "#ui/foundation";
import { DataTable, type DataTableColumn, LoadFailure } from "#ui/tables";

type OrganizationMembersProps = {
  organizationId: string;
  /** The workspace ID, by which others find the organization. */
  slug: string;
  /**
   * Decides which roles may admit people, whether owners can edit themselves, and whether the hint
   * on joining is shown.
   */
  accountType: "business" | "fleet";
};

/**
 * A role field can hold several roles, so it is split into a list first; comparing the whole text
 * would miss an owner with a second role.
 */
const isOwner = ({ role }: TeamMember) => normalizeRoleList(role).includes("owner");

/** Everybody who works in the organization, and as what. */
export function OrganizationMembers({ organizationId, slug, accountType }: OrganizationMembersProps) {
  const t = useTranslations("settingsPage.organization.members");
  const tJoin = useTranslations("AccountSelect.join");
  const tTeam = useTranslations("fleetManagement.team");
  const userId = useSession().data?.user.id;
  const { roles } = useActiveMemberRoles();
  const team = useTeamMembers(organizationId);
  const { saveRole, remove } = useMemberChange(organizationId);
  // The content decides whether the dialog is mounted, and isOpen whether it shows. The dialog's
  // key carries the opening, so a new opening mounts it anew, without input left over from the
  // member before.
  const editor = useOpened<TeamMember>();
  const question = useOpened<TeamMember>();
  const roleLabel = useFleetRoleLabel();
  // Opens the actions column; the right to remove only adds a button within it and has no effect
  // alone.
  const mayManage = canManageFleetCompanyDetailsFromRoles(roles);
  const mayRemove = canManageFleetBillingFromRoles(roles);
  // A fleet asks for the same right as for editing members, a business for the right to its
  // operations.
  const mayAdmit = accountType === "fleet" ? mayManage : canManageBusinessOperationsFromRoles(roles);
  // Taken out of their objects so that the columns depend on the two functions alone, and not on
  // everything that changes when a dialog opens.
  const [openEditor, openQuestion] = [editor.open, question.open];

  // New columns draw every cell anew, and the button with the focus is gone: they hang on nothing that changes meanwhile.
  const columns = useMemo<DataTableColumn<TeamMember>[]>(() => {
    // Each text comes from the same display form of the member, so the value of a column and what
    // its cell draws can't drift apart.
    const text = (member: TeamMember, field: "label" | "email" | "phone") => toMemberDisplay(member)[field];
    const shown: DataTableColumn<TeamMember>[] = [
      {
        id: "member",
        header: t("table.member"),
        // The bare label, which may be empty; the word for an unknown member is put in only when
        // the cell is drawn.
        accessorFn: (member) => text(member, "label"),
        // Both badges can stand side by side: an owner looking at the own row sees "you" and
        // "owner".
        cell: ({ row: { original } }) => (
          <span className="flex items-center gap-2">
            <span className="truncate font-medium">{text(original, "label") || t("unknown")}</span>
            {original.userId === userId && <Badge variant="outline">{t("badges.you")}</Badge>}
            {isOwner(original) && <Badge variant="outline">{t("badges.owner")}</Badge>}
          </span>
        ),
      },
      {
        id: "email",
        header: t("table.email"),
        accessorFn: (member) => text(member, "email"),
        cell: ({ row }) => text(row.original, "email") || "—",
        meta: { headerClassName: "@min-[40rem]:@max-4xl:hidden", className: "@min-[40rem]:@max-4xl:hidden" },
      },
      {
        id: "phone",
        header: t("table.phone"),
        // The column's value is the number as stored, while the cell shows it formatted.
        accessorFn: (member) => text(member, "phone"),
        cell: ({ row }) => formatPhoneNumber(text(row.original, "phone") ?? "") || "—",
        meta: {
          headerClassName: "@min-[40rem]:@max-5xl:hidden",
          className: "whitespace-nowrap tabular-nums @min-[40rem]:@max-5xl:hidden",
        },
      },
      {
        id: "role",
        header: t("table.role"),
        // Uses the translated label, so the column's value matches what the reader sees and not
        // the stored role.
        accessorFn: ({ role }) => roleLabel(role),
        // A role that comes to an empty list gets the text for an unknown role.
        cell: ({ row }) =>
          normalizeRoleList(row.original.role).length > 0 ? roleLabel(row.original.role) : t("roleUnknown"),
      },
    ];
    // Without the right to manage, the actions column is left out entirely and not just disabled.
    if (!mayManage) return shown;
    // Whether the edit button works on a row. Besides the rule on who may edit whom, at least one
    // role must be open to choose, or the dialog would have nothing to offer.
    const canEdit = (member: TeamMember) => {
      const isSelf = member.userId === userId;
      // Owners can be edited only by themselves, and only in a fleet; other members by anybody but
      // themselves. A manager's own row is therefore disabled, and so is an owner's row in a
      // business, even for that owner.
      const isAllowed = isOwner(member) ? accountType === "fleet" && isSelf : !isSelf;
      // The choice depends on the viewer's roles too, so two managers can find different rows
      // enabled.
      return isAllowed && memberRoleChoice(accountType, member.role, roles).roles.length > 0;
    };
    return [
      ...shown,
      {
        id: "actions",
        header: () => <span className="block text-end">{t("table.actions")}</span>,
        enableSorting: false,
        // Buttons that don't apply are disabled and not left out, so the rows keep the same
        // layout. Removing is barred for owners and for the viewer's own row, even where editing
        // is allowed.
        cell: ({ row: { original } }) => {
          // Goes into the buttons' spoken labels, since "edit" alone would sound the same in each
          // row.
          const name = text(original, "label") || t("unknown");
          return (
            <span className="flex justify-end gap-1">
              <Button
                variant="outline"
                size="chat"
                aria-label={`${t("actions.edit")}: ${name}`}
                disabled={!canEdit(original)}
                className="h-8 px-2.5 text-xs"
                onClick={() => openEditor(original)}
              >
                {t("actions.edit")}
              </Button>
              {mayRemove && (
                <Button
                  variant="ghost"
                  size="chat"
                  aria-label={`${t("actions.remove")}: ${name}`}
                  disabled={isOwner(original) || original.userId === userId}
                  onClick={() => openQuestion(original)}
                  className="h-8 px-2.5 text-red-text text-xs hover:text-red-text"
                >
                  {t("actions.remove")}
                </Button>
              )}
            </span>
          );
        },
      },
    ];
  }, [t, userId, roles, roleLabel, mayManage, mayRemove, accountType, openEditor, openQuestion]);

  return (
    <section className="flex flex-col parts-4">
      <FleetTabHeader title={t("title")} description={t("description")} />
      {mayAdmit && <AccessRequests organizationId={organizationId} onApproved={() => team.refetch()} />}
      {hasFailedToLoad(team) ? (
        <LoadFailure message={t("loadFailed")} onRetry={team.refetch} />
      ) : team.isPending ? (
        <Skeleton className="h-60 w-full rounded-xl" />
      ) : (
        <DataTable
          ariaLabel={t("title")}
          appearance="administration"
          size="compact"
          data={team.members}
          columns={columns}
          getRowId={({ id }) => id}
        />
      )}
      {team.limit && <p className="text-center text-sm text-trovela-grey">{tTeam("limited", { count: team.limit })}</p>}
      {accountType === "business" && mayAdmit && (
        <p className="text-sm text-trovela-grey">{t("howToJoin", { action: tJoin("action"), id: slug })}</p>
      )}
      {editor.content && (
        <EditMemberDialog
          key={`edit-${editor.opening}`}
          open={editor.isOpen}
          member={editor.content}
          viewerRoles={roles}
          organizationType={accountType}
          save={saveRole}
          onClose={editor.close}
        />
      )}
      {question.content && (
        <RemoveMemberDialog
          key={`remove-${question.opening}`}
          open={question.isOpen}
          member={question.content}
          organizationType={accountType}
          remove={remove}
          onClose={question.close}
        />
      )}
    </section>
  );
}
