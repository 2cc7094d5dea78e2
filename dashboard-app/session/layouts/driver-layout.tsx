import type { ReactNode } from "react";
import { usePathname } from "#app/runtime";
import { cn } from "#ui/foundation";
import { RoleDashboardHeader } from "../header/role-dashboard-header";
import { WorkspacePage } from "../scope/workspace-page";
import { isDriverFullBleedPath, isFleetDriverFullBleedPath } from "./driver-pages";
import { frameLook, WorkspaceFrame } from "./workspace-frame";

/** What the frame leaves free at the sides. Pages with margins of their own count it in. */
const SIDES = "px-(--frame-side) [--frame-side:0.5rem] sm:[--frame-side:1rem]";

/** The workspace of a driver who works for himself. */
export function DriverLayout({ children }: { children: ReactNode }) {
  const isFullBleed = isDriverFullBleedPath(usePathname());
  return (
    <WorkspaceFrame activeRole="driver" scrollsItself={isFullBleed} className={isFullBleed ? undefined : SIDES}>
      {children}
    </WorkspaceFrame>
  );
}

type FleetDriverFrameProps = { children: ReactNode; pathname?: string };

/** The fleet as its drivers see it. */
export function FleetDriverFrame({ children, pathname }: FleetDriverFrameProps) {
  const current = usePathname();
  const isFullBleed = isFleetDriverFullBleedPath(pathname ?? current);
  return (
    <div className={cn(frameLook, "lg:grid-rows-[auto_minmax(0,1fr)]")}>
      <RoleDashboardHeader activeRole="fleet-driver" />
      <main
        className={cn(
          "thin-scrollbar min-w-0 lg:min-h-0",
          SIDES,
          isFullBleed ? "lg:overflow-y-hidden lg:[--frame-side:0px]" : "lg:overflow-y-auto",
        )}
      >
        <WorkspacePage>{children}</WorkspacePage>
      </main>
    </div>
  );
}
