/*
 * Renders the fleet's members as a table with name, contacts, role and, if the viewer may do so,
 * buttons to edit or remove. The table gives its data and row settings to the cells through a
 * context, while the column definitions stay the same between renders. The cells work out from the
 * viewer's and the member's roles which buttons are enabled. Clicks end in the caller's callbacks;
 * nothing is saved here.
 */
import { createContext, useContext, useMemo } from "react";
import { toMemberDisplay } from "#app/fleet/people";
import { formatPhoneNumber } from "#app/runtime/phones";
import { canGrantFleetRole, normalizeRoleList, primaryFleetRole } from "#auth-config";
import { useTranslations } from "#ui/environment";
import { Badge, Button } from "#ui/foundation";
import { DataTable, type DataTableColumn } from "#ui/tables";
import type { MemberSetupEntry } from "../data/member-setup-client";
import type { TeamMember } from "../data/use-team-members";
import { MemberSetupBadge } from "./member-setup-badge";
import { useFleetRoleLabel } from "./use-fleet-role-label";

type MembersTableProps = {
  members: TeamMember[];
  isLoading: boolean;
  /**
   * Compared with each member to mark the viewer's own row and to decide what he may edit.
   */
  viewer: { userId: string | undefined; roles: readonly string[] };
  /**
   * Looked up by the member's id, not by his userId. Members without an entry get no badge.
   */
  setups: ReadonlyMap<string, MemberSetupEntry>;
  /** Whether the viewer may change roles, and whether he may take members out. */
  mayEdit: boolean;
  mayRemove: boolean;
  /**
   * This and isRemoving hold for the whole table: while one change runs, the matching button is
   * disabled in every row.
   */
  isSavingRole: boolean;
  isRemoving: boolean;
  onOpen: (member: TeamMember) => void;
  onOpenSetup: (entry: MemberSetupEntry) => void;
  onEdit: (member: TeamMember) => void;
  onRemove: (member: TeamMember) => void;
};

/**
 * What the cells need beyond their own member. A new prop of the table lands here by itself,
 * unless it is omitted like the two that only the table uses.
 */
type RowTools = Omit<MembersTableProps, "members" | "isLoading">;
const RowContext = createContext<RowTools | null>(null);

/**
 * Gives the cells a value that can't be null. The context starts as null, so a cell rendered
 * outside the table fails at once with a clear message.
 */
function useRowTools(): RowTools {
  const tools = useContext(RowContext);
  if (!tools) throw new Error("A member's row stands in its table");
  return tools;
}

/**
 * Stands outside the component so that the table gets the same function on each render.
 */
const idOf = ({ id }: TeamMember) => id;

/** Everybody who belongs to the fleet, and as what. */
export function MembersTable({ members, isLoading, ...tools }: MembersTableProps) {
  const t = useTranslations("fleetManagement.team");
  const { mayEdit, mayRemove } = tools;
  // Depends on the texts and the two permissions alone. Everything that changes more often, such
  // as setups or isRemoving, is read by the cells from the context, so the columns needn't be
  // rebuilt for it. Whatever else is used directly in here must be added to the dependencies.
  const columns = useMemo<DataTableColumn<TeamMember>[]>(() => {
    // Builds the two contact columns, which differ only in field and classes. The id serves as
    // column id, translation key and field name at once, so it has to fit all three.
    const text = (id: "email" | "phone", className: string): DataTableColumn<TeamMember> => ({
      id,
      header: t(`table.${id}`),
      meta: { headerClassName: className, className },
      cell: ({ row }) => {
        const value = toMemberDisplay(row.original)[id];
        // Formats a phone number only if there is one. A missing or empty value of either kind
        // becomes a dash.
        return (id === "phone" && value ? formatPhoneNumber(value) : value) || "—";
      },
    });
    const shown: DataTableColumn<TeamMember>[] = [
      { id: "member", header: t("table.member"), cell: ({ row }) => <NameCell member={row.original} /> },
      text("email", "@max-4xl:hidden"),
      text("phone", "@max-4xl:hidden whitespace-nowrap tabular-nums"),
      { id: "role", header: t("table.role"), cell: ({ row }) => <RoleCell member={row.original} /> },
    ];
    // One permission is enough for the column; the cell then leaves out the button that isn't
    // allowed.
    if (mayEdit || mayRemove) {
      shown.push({
        id: "actions",
        // Hidden from view but read out by screen readers, so the column isn't nameless for them.
        header: () => <span className="sr-only">{t("table.actions")}</span>,
        cell: ({ row }) => <ActionsCell member={row.original} />,
      });
    }
    return shown;
  }, [t, mayEdit, mayRemove]);

  return (
    <RowContext value={tools}>
      <DataTable
        ariaLabel={t("title")}
        appearance="administration"
        size="compact"
        data={members}
        columns={columns}
        getRowId={idOf}
        isLoading={isLoading}
        rowClassName="h-12"
        onRowActivate={({ original }) => tools.onOpen(original)}
      />
    </RowContext>
  );
}

function NameCell({ member }: { member: TeamMember }) {
  const t = useTranslations("fleetManagement.team");
  const { setups, viewer, onOpenSetup } = useRowTools();
  const setup = setups.get(member.id);
  return (
    <span className="flex flex-wrap items-center gap-x-2">
      <span className="max-w-full truncate font-medium">{toMemberDisplay(member).label || t("unknown")}</span>
      <MemberSetupBadge entry={setup} onClick={() => setup && onOpenSetup(setup)} />
      {member.userId === viewer.userId && <Badge variant="secondary">{t("badges.you")}</Badge>}
      {isOwner(member) && <Badge variant="outline">{t("badges.owner")}</Badge>}
    </span>
  );
}

function RoleCell({ member }: { member: TeamMember }) {
  return useFleetRoleLabel()(member.role);
}

/**
 * Looks through the whole list of roles, so an owner who also has other roles is still found.
 */
const isOwner = ({ role }: TeamMember) => normalizeRoleList(role).includes("owner");

function ActionsCell({ member }: { member: TeamMember }) {
  const t = useTranslations("fleetManagement.team");
  const { viewer, mayEdit, mayRemove, isSavingRole, isRemoving, onEdit, onRemove } = useRowTools();
  const isSelf = member.userId === viewer.userId;
  // The member's leading role, or null if none is found. With null he counts as below the viewer;
  // otherwise the viewer must be able to grant that very role.
  const position = primaryFleetRole(member.role);
  // Whoever changed somebody above him could only lower him.
  const isBelow = position === null || canGrantFleetRole(viewer.roles, position);
  // In his own row only an owner may edit. In other rows an owner is locked for everybody: a
  // viewer with the role "owner" can edit himself but not a second owner. All others depend on
  // isBelow.
  const canEdit = isSelf ? viewer.roles.includes("owner") : !isOwner(member) && isBelow;
  const label = toMemberDisplay(member).label || t("unknown");
  return (
    <span className="flex justify-end gap-1">
      {mayEdit && (
        <Button
          variant="outline"
          size="chat"
          aria-label={`${t("actions.edit")}: ${label}`}
          disabled={!canEdit || isSavingRole}
          onClick={() => onEdit(member)}
        >
          {t("actions.edit")}
        </Button>
      )}
      {mayRemove && (
        <Button
          variant="ghost"
          size="chat"
          aria-label={`${t("actions.remove")}: ${label}`}
          disabled={isSelf || isOwner(member) || isRemoving}
          onClick={() => onRemove(member)}
          className="text-red-text hover:text-red-text"
        >
          {t("actions.remove")}
        </Button>
      )}
    </span>
  );
}
