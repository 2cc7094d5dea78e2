import { ChevronsUpDown } from "lucide-react";
import { useRef, useState } from "react";
import { useTranslations } from "#ui/environment";
import { cn, useLateCode } from "#ui/foundation";
import { useDashboardWorkspaces } from "../workspaces/use-dashboard-workspaces";
import { WorkspaceAvatar } from "../workspaces/workspace-avatar";

const loadMenu = () => import("./header-workspace-menu");

/** Shows the open workspace, leads to the others, and out. */
export function HeaderWorkspaceSwitcher({ className }: { className?: string }) {
  const t = useTranslations("accountType");
  const list = useDashboardWorkspaces();
  const late = useLateCode(loadMenu);
  const [isAskedFor, setAskedFor] = useState(false);
  const isFocused = useRef(false);
  const { activeWorkspace } = list;
  if (!activeWorkspace) return null;

  const look = cn(
    // A grid may become narrower than the name in it, where long tabs need the room.
    "grid h-9 shrink! cursor-pointer grid-cols-[auto_minmax(0,auto)_auto] items-center gap-2 rounded-full outline-none",
    "transition-colors",
    "focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-offset-2 data-disabled:opacity-60",
    "sm:min-w-44 sm:max-w-72 sm:rounded-lg sm:border sm:border-trovela-creme-dark sm:ps-1.5 sm:pe-2.5",
    "sm:hover:border-trovela-navy sm:data-popup-open:border-trovela-navy",
    className,
  );
  const label = `${activeWorkspace.name}, ${t("switchAction")}`;
  const content = (
    <>
      <WorkspaceAvatar workspace={activeWorkspace} className="size-9 sm:size-6" iconSize={14} />
      <span className="hidden min-w-0 flex-1 truncate text-start font-medium text-sm sm:block">
        {activeWorkspace.name}
      </span>
      <ChevronsUpDown aria-hidden="true" className="hidden size-3.5 shrink-0 text-trovela-grey sm:block" />
    </>
  );
  if (late) {
    return (
      <late.HeaderWorkspaceMenu
        list={list}
        activeId={activeWorkspace.id}
        isAskedFor={isAskedFor}
        trigger={{ "aria-label": label, className: look, autoFocus: isFocused.current }}
      >
        {content}
      </late.HeaderWorkspaceMenu>
    );
  }
  return (
    <button
      type="button"
      role="combobox"
      aria-haspopup="listbox"
      aria-expanded={false}
      aria-label={label}
      className={look}
      onClick={() => setAskedFor(true)}
      onFocus={() => {
        isFocused.current = true;
      }}
      onBlur={() => {
        isFocused.current = false;
      }}
    >
      {content}
    </button>
  );
}
