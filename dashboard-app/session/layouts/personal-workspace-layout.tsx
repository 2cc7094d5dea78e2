/*
 * Puts the personal pages into the common frame and mounts the reset of stored orders beside them.
 */
import type { ReactNode } from "react";
import { usePathname } from "#app/runtime";
import { PersistedStoreReset } from "./persisted-store-reset";
import { WorkspaceFrame } from "./workspace-frame";

export function PersonalWorkspaceLayout({ children }: { children: ReactNode }) {
  // Matched anywhere in the path, so "/inbox/7" scrolls by itself as well.
  const pathname = usePathname();
  return (
    <>
      <PersistedStoreReset />
      <WorkspaceFrame
        activeRole="personal"
        scrollsItself={["/settings", "/inbox", "/promotions"].some((path) => pathname.includes(path))}
      >
        {children}
      </WorkspaceFrame>
    </>
  );
}
