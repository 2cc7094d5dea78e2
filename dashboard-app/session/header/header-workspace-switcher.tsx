import { Select } from "@base-ui/react/select";
import { Check, ChevronsUpDown, LogOut } from "lucide-react";
import { useDashboardLocation, useDashboardRouter } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { signOutDashboard } from "../sign-in/sign-out";
import { useDashboardWorkspaces } from "../workspaces/use-dashboard-workspaces";
import { WorkspaceAvatar } from "../workspaces/workspace-avatar";

/** No organization's id holds a colon. */
const SIGN_OUT = ":sign-out";

const option = [
  "grid cursor-pointer select-none grid-cols-[0.75rem_1fr] items-center gap-2 rounded-md py-2 ps-2 pe-3 text-sm",
  "outline-none data-highlighted:bg-trovela-creme pointer-coarse:py-3 pointer-coarse:text-[0.925rem]",
];

/** Shows the open workspace, leads to the others, and out. */
export function HeaderWorkspaceSwitcher({ className }: { className?: string }) {
  const t = useTranslations();
  const { locale } = useDashboardLocation();
  const router = useDashboardRouter();
  const { activeWorkspace, switchWorkspace, switchingId, workspaces } = useDashboardWorkspaces();
  if (!activeWorkspace) return null;

  function choose(value: string | null) {
    if (value === SIGN_OUT) signOutDashboard({ locale, router });
    else if (value) switchWorkspace(value);
  }

  return (
    <Select.Root value={activeWorkspace.id} onValueChange={choose} disabled={switchingId !== null}>
      <Select.Trigger
        aria-label={`${activeWorkspace.name}, ${t("accountType.switchAction")}`}
        className={cn(
          "flex h-9 shrink-0 cursor-pointer items-center gap-2 rounded-full outline-none transition-colors",
          "focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-offset-2 data-disabled:opacity-60",
          "sm:min-w-44 sm:max-w-72 sm:rounded-lg sm:border sm:border-trovela-creme-dark sm:ps-1.5 sm:pe-2.5",
          "sm:hover:border-trovela-navy sm:data-popup-open:border-trovela-navy",
          className,
        )}
      >
        <WorkspaceAvatar workspace={activeWorkspace} className="size-9 sm:size-6" iconSize={14} />
        <span className="hidden min-w-0 flex-1 truncate text-start font-medium text-sm sm:block">
          {activeWorkspace.name}
        </span>
        <ChevronsUpDown aria-hidden="true" className="hidden size-3.5 shrink-0 text-trovela-grey sm:block" />
      </Select.Trigger>
      <Select.Portal>
        <Select.Positioner sideOffset={6} className="z-(--layer-popup) outline-none">
          <Select.Popup
            className={cn(
              "min-w-(--anchor-width) max-w-80 origin-(--transform-origin) rounded-lg bg-white text-trovela-navy",
              "shadow-float outline-none transition-[scale,opacity] duration-(--motion-popup) ease-out",
              "data-ending-style:scale-90 data-ending-style:opacity-0",
              "data-starting-style:scale-90 data-starting-style:opacity-0",
              "data-[side=none]:min-w-[calc(var(--anchor-width)+1rem)] data-[side=none]:scale-100",
              "data-[side=none]:opacity-100 data-[side=none]:transition-none",
            )}
          >
            <Select.List className="thin-scrollbar max-h-[min(320px,var(--available-height))] overflow-y-auto p-1.5">
              {workspaces.map((workspace) => (
                <Select.Item key={workspace.id} value={workspace.id} label={workspace.name} className={cn(option)}>
                  <Select.ItemIndicator className="col-start-1">
                    <Check aria-hidden="true" className="size-3" />
                  </Select.ItemIndicator>
                  <span className="col-start-2 flex min-w-0 items-center gap-2.5">
                    <WorkspaceAvatar workspace={workspace} className="size-8" iconSize={18} />
                    <span className="flex min-w-0 flex-col">
                      <Select.ItemText className="truncate font-medium">{workspace.name}</Select.ItemText>
                      <span className="truncate text-trovela-grey text-xs">{workspace.kindLabel}</span>
                    </span>
                  </span>
                </Select.Item>
              ))}
              <Select.Separator className="-mx-1.5 my-1.5 h-px bg-trovela-creme" />
              <Select.Item value={SIGN_OUT} className={cn(option, "text-destructive")}>
                <span className="col-start-2 flex items-center gap-2.5 font-medium">
                  <LogOut aria-hidden="true" className="mx-2 size-4" />
                  <Select.ItemText>{t("common.actions.signOut")}</Select.ItemText>
                </span>
              </Select.Item>
            </Select.List>
          </Select.Popup>
        </Select.Positioner>
      </Select.Portal>
    </Select.Root>
  );
}
