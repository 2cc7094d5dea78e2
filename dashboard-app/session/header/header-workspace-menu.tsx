/*
 * Renders the popup list of workspaces together with three entries that are actions rather than
 * workspaces: retry, help and sign-out. All of them are items of one select, so each action has a
 * reserved value, and a single handler sorts the picked value into refetching, helping, signing
 * out or switching. A ref carries one fact from that handler to the one for opening and closing:
 * that the popup has to stay after a retry. The workspaces and the props of the button come from
 * the caller.
 */
import { Select } from "@base-ui/react/select";
import { Check, CircleHelp, LogOut, RotateCw } from "lucide-react";
import { type ComponentProps, useRef } from "react";
import { openSupportEmail, useDashboardLocation, useDashboardPlatform, useDashboardRouter } from "#app/runtime";
import { openSupportWidget, useSupportUnread } from "#app/runtime/support-widget";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { signOutDashboard } from "../sign-in/sign-out";
import type { useDashboardWorkspaces } from "../workspaces/use-dashboard-workspaces";
import { WorkspaceAvatar } from "../workspaces/workspace-avatar";
import { CountBadge } from "./count-badge";

/** No organization's id holds a colon. */
const SIGN_OUT = ":sign-out";
const HELP = ":help";
/**
 * The one value after which the popup stays open, since the list it stands in is about to be read
 * again.
 */
const RETRY = ":retry";

/** The help page of the open workspace. Whoever only drives has none and asks support himself. */
function helpPageOf(pathname: string): string | undefined {
  // Empty parts are dropped, so `/business/orders` gives `business` and `orders`. A bare `/`
  // leaves both undefined and ends at `/help`.
  const [workspace, section] = pathname.split("/").filter(Boolean);
  // Driving shows in the first part, as in `/driver/jobs`, or in the second, as in
  // `/fleet/driver/jobs`. This has to come before the next line, which would otherwise send the
  // second address to `/fleet/help`.
  if (workspace === "driver" || section === "driver") return undefined;
  return workspace === "business" || workspace === "fleet" ? `/${workspace}/help` : "/help";
}

/**
 * The narrow first column belongs to the check mark. Entries without one still start at
 * `col-start-2`, so that all texts line up.
 */
const option = [
  "grid cursor-pointer select-none grid-cols-[0.75rem_1fr] items-center gap-2 rounded-md py-2 ps-2 pe-3 text-sm",
  "outline-none data-highlighted:bg-trovela-creme pointer-coarse:py-3 pointer-coarse:text-[0.925rem]",
];

type HeaderWorkspaceMenuProps = {
  /**
   * The caller's own reading of the workspaces, so the menu and the button beside it work from the
   * same state.
   */
  list: ReturnType<typeof useDashboardWorkspaces>;
  activeId: string;
  trigger: ComponentProps<typeof Select.Trigger>;
};

/** The list of workspaces behind the button in the header, and the way out. */
export function HeaderWorkspaceMenu({ list, activeId, trigger }: HeaderWorkspaceMenuProps) {
  const t = useTranslations("common");
  const tSelect = useTranslations("AccountSelect.errors");
  const tHeader = useTranslations("dashboardHeader.tabs");
  const { locale, pathname } = useDashboardLocation();
  const { capabilities } = useDashboardPlatform();
  const supportUnread = useSupportUnread();
  const router = useDashboardRouter();
  const { reading, switchWorkspace, switchingId, workspaces } = list;
  // A ref and not state: `choose` writes it and `onOpenChange` reads it while the same pick is
  // handled, before a new render could pass a value on. It needs the new value to be reported
  // before the closing.
  const staysOpen = useRef(false);

  // Tries three ways in order: the help page, the support chat where the platform has it, and last
  // an email. From `/driver/jobs` there is no page, so it is the chat or the email.
  function openHelp() {
    const page = helpPageOf(pathname);
    if (page) router.push(page);
    else if (capabilities.supportChat) openSupportWidget();
    // The host says itself when there is no program for it.
    else openSupportEmail().catch(() => {});
  }

  // Takes the reserved values before anything else, because whatever is left over counts as a
  // workspace id and goes to `switchWorkspace`. A new action therefore needs its own case above
  // that last branch. `null` matches no case and does nothing.
  function choose(value: string | null) {
    staysOpen.current = value === RETRY;
    if (value === RETRY) return void reading.refetch();
    if (value === HELP) openHelp();
    else if (value === SIGN_OUT) signOutDashboard({ locale, router });
    else if (value) switchWorkspace(value);
  }

  // The value is held at `activeId`, so a picked action is never marked as the selected entry, and
  // the check mark moves only when the caller passes another id. While a switch is under way the
  // whole select is disabled, which keeps a second one from starting.
  return (
    <Select.Root
      value={activeId}
      onValueChange={choose}
      // What has been read then stands in the same list.
      onOpenChange={(isOpen, details) => {
        // A pick normally closes the popup. Only the closing that follows a retry is cancelled.
        if (!isOpen && staysOpen.current) details.cancel();
        // Cleared at every opening and closing, so one retry holds the popup once. Without this,
        // the next press of Escape would be cancelled too.
        staysOpen.current = false;
      }}
      disabled={switchingId !== null}
    >
      <Select.Trigger {...trigger} />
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
              {reading.hasFailed && (
                <Select.Item value={RETRY} className={cn(option)}>
                  <span className="col-start-2 flex items-center gap-2.5">
                    <RotateCw aria-hidden="true" className="mx-2 size-4 shrink-0" />
                    <span className="flex min-w-0 flex-col">
                      <Select.ItemText className="font-medium">{t("retry")}</Select.ItemText>
                      <span className="text-trovela-grey text-xs">{tSelect("statusLoadFailed")}</span>
                    </span>
                  </span>
                </Select.Item>
              )}
              <Select.Separator className="-mx-1.5 my-1.5 h-px bg-trovela-creme" />
              <Select.Item
                value={HELP}
                aria-label={supportUnread > 0 ? tHeader("helpUnread", { count: supportUnread }) : undefined}
                className={cn(option)}
              >
                <span className="col-start-2 flex items-center gap-2.5 font-medium">
                  <CircleHelp aria-hidden="true" className="mx-2 size-4" />
                  <Select.ItemText>{tHeader("help")}</Select.ItemText>
                  <CountBadge count={supportUnread} />
                </span>
              </Select.Item>
              <Select.Item value={SIGN_OUT} className={cn(option, "text-destructive")}>
                <span className="col-start-2 flex items-center gap-2.5 font-medium">
                  <LogOut aria-hidden="true" className="mx-2 size-4" />
                  <Select.ItemText>{t("actions.signOut")}</Select.ItemText>
                </span>
              </Select.Item>
            </Select.List>
          </Select.Popup>
        </Select.Positioner>
      </Select.Portal>
    </Select.Root>
  );
}
