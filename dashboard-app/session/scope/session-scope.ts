import type { QueryClient } from "@tanstack/react-query";
import { type DashboardPlatform, routeBootstrapKeys } from "#app/runtime";
import { leavePage } from "./workspace-page";

export type SessionScope = {
  platform: Pick<DashboardPlatform, "auth" | "telemetry">;
  queryClient: Pick<QueryClient, "clear" | "removeQueries">;
  /** Whether a page of a workspace is open. */
  showsWorkspace(): boolean;
  openActiveWorkspace(): Promise<void>;
  /** Lets every guard of the open page decide anew. */
  rerunRoutes(): Promise<void>;
  /** Resolves when no page is loading. */
  routesSettled(): Promise<void>;
};

let current: SessionScope | undefined;
let switchesByScreens = 0;
let keptPages = 0;

/** Keeps cache and open page in step with the session. Returns the function that ends it. */
export function followSessionScope(scope: SessionScope): () => void {
  const { auth } = scope.platform;
  current = scope;
  const stopRetiring = auth.onSessionRetiring(({ reason }) => {
    if (reason === "authenticated") scope.queryClient.removeQueries({ queryKey: routeBootstrapKeys.all });
    else scope.queryClient.clear();
  });
  const stopChanged = auth.onSessionChanged(({ reason, fromAnotherTab, navigationOwnedByCaller }) => {
    if (reason === "signed-out" && !navigationOwnedByCaller) {
      // A page that was loading passed its guards with the old session, and could not hear of its end.
      run(scope, "signed-out-refresh", () => scope.routesSettled().then(scope.rerunRoutes));
    }
    if (reason !== "organization-switched" || keptPages > 0) return;
    const showsWorkspace = scope.showsWorkspace();
    // The screen that switches leads on to the new workspace itself.
    if (showsWorkspace && switchesByScreens > 0) return;
    // Nobody waits for this: the guards ask who is signed in, and the next change of the session waits for this listener.
    if (showsWorkspace && fromAnotherTab) {
      const showPage = leavePage();
      run(scope, "workspace-switch-follow", () => scope.openActiveWorkspace().finally(showPage));
    } else run(scope, "workspace-switch-refresh", scope.rerunRoutes);
  });
  return () => {
    stopRetiring();
    stopChanged();
    if (current === scope) current = undefined;
  };
}

function run({ platform }: SessionScope, operation: string, work: () => Promise<void>): void {
  work().catch((error) => platform.telemetry.captureError(error, { operation }));
}

export async function awaitSessionScopeSettled(): Promise<void> {
  await current?.routesSettled();
}

/** Does a switch for a screen, which leads on when it succeeds. When it fails, the guards find out where one really is. */
export async function switchForScreen(work: () => Promise<void>): Promise<void> {
  switchesByScreens += 1;
  try {
    await work();
  } catch (error) {
    if (current) run(current, "workspace-switch-refresh", current.rerunRoutes);
    throw error;
  } finally {
    switchesByScreens -= 1;
  }
}

/** Does work that may change the organization while the open page stays as it is, with all that was typed into it. */
export async function keepPageDuring<Result>(work: () => Promise<Result>): Promise<Result> {
  keptPages += 1;
  try {
    return await work();
  } finally {
    keptPages -= 1;
  }
}
