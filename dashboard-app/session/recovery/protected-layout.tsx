import type { ReactNode } from "react";
import { WorkspaceSessionObserver } from "./workspace-session-observer";

/** Around every page of a workspace. */
export function ProtectedLayout({ children }: { children: ReactNode }) {
  return (
    <>
      <WorkspaceSessionObserver />
      {children}
    </>
  );
}
