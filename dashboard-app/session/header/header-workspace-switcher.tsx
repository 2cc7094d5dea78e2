/*
 * Draws the button that names the open workspace and ties it to the menu with the others. The
 * workspaces are read once here, and the same result serves both. The menu's code comes through a
 * separate import, and the trigger props that `LateTrigger` hands over go on to the menu.
 */
import { ChevronsUpDown } from "lucide-react";
import { useSomeTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { LateTrigger } from "#ui/overlays";
import { useDashboardWorkspaces } from "../workspaces/use-dashboard-workspaces";
import { WorkspaceAvatar } from "../workspaces/workspace-avatar";

/**
 * Wrapped in a function, so the import starts when this is called and not when the header loads.
 */
const loadMenu = () => import("./header-workspace-menu");

/** Shows the open workspace, leads to the others, and out. */
export function HeaderWorkspaceSwitcher({ className }: { className?: string }) {
  const t = useSomeTranslations("accountType", "switchAction");
  const list = useDashboardWorkspaces();
  const { activeWorkspace } = list;
  // Without an open workspace there is no name or id to show. The hooks stay above this line, as
  // they must run in every render.
  if (!activeWorkspace) return null;

  // The label repeats the name because the visible one is hidden below `sm`, where the avatar
  // stands alone.
  const button = {
    "aria-label": `${activeWorkspace.name}, ${t("switchAction")}`,
    className: cn(
      "flex h-9 shrink-0 cursor-pointer items-center gap-2 rounded-full outline-none transition-colors",
      "focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-offset-2 data-disabled:opacity-60",
      "sm:min-w-44 sm:max-w-72 lg:max-w-48 xl:max-w-72 sm:rounded-lg sm:border sm:border-trovela-creme-dark sm:ps-1.5 sm:pe-2.5",
      "sm:hover:border-trovela-navy sm:data-popup-open:border-trovela-navy",
      className,
    ),
    children: (
      <>
        <WorkspaceAvatar workspace={activeWorkspace} className="size-9 sm:size-6" iconSize={14} />
        <span className="hidden min-w-0 flex-1 truncate text-start font-medium text-sm sm:block">
          {activeWorkspace.name}
        </span>
        <ChevronsUpDown aria-hidden="true" className="hidden size-3.5 shrink-0 text-trovela-grey sm:block" />
      </>
    ),
  };
  return (
    <LateTrigger load={loadMenu} popup="listbox" button={button}>
      {({ HeaderWorkspaceMenu }, trigger) => (
        <HeaderWorkspaceMenu list={list} activeId={activeWorkspace.id} trigger={trigger} />
      )}
    </LateTrigger>
  );
}
