import type { ReactNode } from "react";
import { cn } from "#ui/foundation";
import type { DashboardHeaderRole } from "../header/dashboard-tabs";
import { RoleDashboardHeader } from "../header/role-dashboard-header";
import { WorkspacePage } from "../scope/workspace-page";

/** A page as high as the window, in which the main area scrolls and the header stays. */
export const frameLook = [
  "min-h-dvh bg-trovela-creme lg:grid lg:h-dvh lg:overflow-y-hidden",
  "lg:grid-cols-[minmax(0,1fr)] lg:grid-rows-[var(--dashboard-header-height)_minmax(0,1fr)]",
];

type WorkspaceFrameProps = {
  activeRole: DashboardHeaderRole;
  /** The page has areas that scroll by themselves. */
  scrollsItself: boolean;
  className?: string | undefined;
  children: ReactNode;
};

/** The header and below it the page. */
export function WorkspaceFrame({ activeRole, scrollsItself, className, children }: WorkspaceFrameProps) {
  return (
    <div className={cn(frameLook)}>
      <RoleDashboardHeader activeRole={activeRole} />
      <main
        className={cn(
          "thin-scrollbar min-w-0 max-w-full lg:h-full lg:min-h-0",
          scrollsItself ? "lg:overflow-y-hidden" : "lg:overflow-y-auto",
          className,
        )}
      >
        <WorkspacePage>{children}</WorkspacePage>
      </main>
    </div>
  );
}
