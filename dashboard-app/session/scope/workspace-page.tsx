import { Activity, type ReactNode } from "react";
import { create } from "zustand";
import { getDashboardPlatform } from "#app/runtime";

const useLeftPage = create(() => ({ isHidden: false, switches: 0 }));

/**
 * Hides the open page from the moment on when the session belongs to another workspace: what it reads then is no longer its own.
 * Returns the function that ends this, for when the next page is there.
 */
export function hideLeftPage(): () => void {
  const stop = getDashboardPlatform().auth.onSessionRetiring(({ reason }) => {
    if (reason !== "organization-switched") return;
    useLeftPage.setState(({ switches }) => ({ isHidden: true, switches: switches + 1 }));
  });
  return () => {
    stop();
    useLeftPage.setState({ isHidden: false });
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
