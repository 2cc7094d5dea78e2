import { CancelledError, focusManager, type QueryClient } from "@tanstack/react-query";
import {
  createDashboardQueryClient,
  type DashboardPlatform,
  isCutWithSession,
  localeOfPath,
  ONBOARDING_STATUS_QUERY_KEY,
} from "#app/runtime";
import { noteSending } from "#ui/overlays";
import { toast } from "#ui/toast";
import { bilingual } from "../screens/bilingual";
import { applyAuthFailureNavigation, hasLostMembership, resolveAuthFailureAction } from "./auth-failure";

const REQUEST_FAILED = {
  en: "Something could not be loaded or saved. Please try again.",
  de: "Etwas konnte nicht geladen oder gespeichert werden. Bitte versuchen Sie es noch einmal.",
};

type ClientContext = { platform: DashboardPlatform; replaceLocation(href: string): unknown };

/** The page's copy of what the server knows. A failure that no screen shows leads on, or gives one notice. */
export function createApplicationQueryClient(context: ClientContext): QueryClient {
  // By itself the library only notices a window that was hidden, not one that lay beside another.
  focusManager.setEventListener((onFocus) => context.platform.lifecycle.onForeground(() => onFocus()));
  const queryClient: QueryClient = createDashboardQueryClient(async (error, { silent }) => {
    if (error instanceof CancelledError || error.name === "AbortError" || isCutWithSession(error)) return;
    const locale = localeOfPath(window.location.pathname);
    let action = resolveAuthFailureAction(error, locale);
    if (action.kind === "notify" && action.mayHaveLeft && (await hasLostMembership())) {
      // The workspace that he has left is not to be opened again.
      queryClient.removeQueries({ queryKey: ONBOARDING_STATUS_QUERY_KEY });
      action = { kind: "select-organization" };
    }
    if (applyAuthFailureNavigation(action, context) || silent) return;
    if (action.kind === "notify") toast.error(action.message, { id: action.toastId });
    else toast.error(bilingual(REQUEST_FAILED, locale), { id: "request-failed" });
  }, noteSending);
  return queryClient;
}
