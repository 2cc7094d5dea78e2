import { Activity, type ReactNode } from "react";
import { create } from "zustand";
import { getDashboardPlatform } from "#app/runtime";

const useLeftPage = create(() => ({ isHidden: false }));

/**
 * Hides the open page from the moment on when the session belongs to another workspace: what it reads then is no longer its own.
 * Returns the function that ends this, for when the next page is there.
 */
export function hideLeftPage(): () => void {
  const stop = getDashboardPlatform().auth.onSessionRetiring(({ reason }) => {
    if (reason === "organization-switched") useLeftPage.setState({ isHidden: true });
  });
  return () => {
    stop();
    useLeftPage.setState({ isHidden: false });
  };
}

/** What a workspace shows below its header. A hidden page reads nothing, and comes back as it was if the switch fails. */
export function WorkspacePage({ children }: { children: ReactNode }) {
  const { isHidden } = useLeftPage();
  return <Activity mode={isHidden ? "hidden" : "visible"}>{children}</Activity>;
}
