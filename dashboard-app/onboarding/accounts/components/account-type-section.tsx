/*
 * Lists the workspaces of the user, marks the active one and offers a switch on the others. Below
 * the list, a dialog offers the types of which the user has no workspace yet. Workspaces and
 * switching come from one hook, the organizations for the dialog from the onboarding status, and
 * the handlers for adding from a third source.
 */
import { useOnboardingStatus } from "#app/runtime";
import { NotRead } from "#app/runtime/reading";
import { FleetTabHeader } from "#app/runtime/records";
import { useDashboardWorkspaces, WORKSPACE_TYPE_ORDER, WorkspaceAvatar } from "#app/session";
import { useTranslations } from "#ui/environment";
import { Badge, Button } from "#ui/foundation";
import { useAddWorkspace } from "../data/use-add-workspace";
import { accountOrganizations } from "../rules/account-auto-selection";
import { AddWorkspaceDialog } from "./add-workspace-dialog";

/** The user's workspaces among the settings: switch to another, or add one. */
export function AccountTypeSection() {
  const t = useTranslations("accountType");
  const tSelect = useTranslations("AccountSelect.errors");
  // `switchingId` is null when no switch is running. While it holds an id, the switch buttons of
  // all rows are disabled, but only the row with that id changes its text.
  const { activeWorkspace, reading, switchWorkspace, switchingId, workspaces } = useDashboardWorkspaces();
  const { data: status } = useOnboardingStatus();
  const addWorkspace = useAddWorkspace();
  // One workspace is enough to take its type off the list, and the order of the remaining types is
  // kept. Before the workspaces have been read this would name types that the user may well have,
  // so the dialog gets an empty list until then and shows nothing.
  const missing = WORKSPACE_TYPE_ORDER.filter((type) => !workspaces.some((workspace) => workspace.type === type));

  return (
    <section className="flex flex-col parts-4">
      <FleetTabHeader title={t("pageTitle")} />
      <ul className="rounded-2xl bg-white px-6 shadow-xs [&>*+*]:border-trovela-creme [&>*+*]:border-t">
        {workspaces.map((workspace) => (
          <li key={workspace.id} className="flex min-h-16 items-center gap-3 py-3">
            <WorkspaceAvatar workspace={workspace} className="size-10" iconSize={24} />
            <span className="flex min-w-0 flex-1 flex-col">
              <span className="truncate font-medium">{workspace.name}</span>
              <span className="text-sm text-trovela-grey">{workspace.kindLabel}</span>
            </span>
            {workspace.id === activeWorkspace?.id ? (
              <Badge variant="success">{t("activeBadge")}</Badge>
            ) : (
              <Button
                variant="outline"
                size="chat"
                disabled={switchingId !== null}
                onClick={() => switchWorkspace(workspace.id)}
              >
                {switchingId === workspace.id ? t("switching") : t("switch")}
              </Button>
            )}
          </li>
        ))}
      </ul>
      {!reading.data && <NotRead of={reading} panel failed={tSelect("statusLoadFailed")} waiting={null} />}
      <AddWorkspaceDialog
        types={reading.data ? missing : []}
        organizations={status ? accountOrganizations(status) : []}
        className="self-start"
        {...addWorkspace}
      />
    </section>
  );
}
