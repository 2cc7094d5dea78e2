import { Activity, type ReactNode } from "react";
import { create } from "zustand";
import { getDashboardPlatform } from "#app/runtime";

const useLeftPage = create(() => ({ isHidden: false, switches: 0 }));

/**
 * Hides the open page, since the session belongs to another workspace: what it reads now is no longer its own. Returns the
 * function that ends this, for when the next page is there.
 */
export function leavePage(): () => void {
  useLeftPage.setState(({ switches }) => ({ isHidden: true, switches: switches + 1 }));
  return () => useLeftPage.setState({ isHidden: false });
}

/** Does so from the moment on when the workspace is switched. */
export function hideLeftPage(): () => void {
  let showPage = () => {};
  const stop = getDashboardPlatform().auth.onSessionRetiring(({ reason }) => {
    if (reason === "organization-switched") showPage = leavePage();
  });
  return () => {
    stop();
    showPage();
  };
}

/**
 * What a workspace shows below its header. A hidden page reads nothing. In the other workspace it begins anew, also at the same
 * address; if the switch fails, it has stayed as it was.
 */
export function WorkspacePage({ children }: { children: ReactNode }) {
  const { isHidden, switches } = useLeftPage();
  return (
    <Activity key={switches} mode={isHidden ? "hidden" : "visible"}>
      {children}
    </Activity>
  );
}
