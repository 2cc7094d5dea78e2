/*
 * Fetches the plan for ending an organization while the dialog is open, carries out what the plan
 * allows and moves the user on. The mode derived from the plan selects one of three requests in
 * `send`. `confirm` is the sole way to start them, and `send` relies on its checks. Each outcome
 * is reduced to `isGone` and `message`, from which `onSuccess` knows whether to leave the
 * workspace.
 */
import { useQuery } from "@tanstack/react-query";
import {
  ACCOUNT_SELECT_MANUAL_MODE,
  authClient,
  buildAccountSelectPath,
  invalidateDashboardAuthSession,
  useDashboardRouter,
  useRefreshOnboardingStatus,
} from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import {
  AccountDeletionApiError,
  organizationDeletionMode,
  requestOrganizationDelete,
  requestOrganizationDeletionPlan,
  requestOrganizationManualClosure,
  requestOrganizationRetainedClosure,
} from "#app/settings/deletion";
import { useLocale, useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { useBlockerText } from "./use-blocker-text";

type Organization = { id: string; name: string; slug: string };

/** Ends an organization in the way that the platform allows for it, and says how it went. */
export function useDeleteOrganization({ id, name, slug }: Organization, isOpen: boolean, onDone: () => void) {
  const t = useTranslations("settingsPage.organization");
  const locale = useLocale();
  const router = useDashboardRouter();
  const blockerText = useBlockerText();
  const refreshOnboardingStatus = useRefreshOnboardingStatus();
  const preview = useQuery({
    queryKey: ["organization-deletion-plan", id],
    queryFn: async ({ signal }) => {
      // A plan for another organization is thrown away as an error. It is asked for once more, and
      // if no earlier plan is held, `confirm` then stops for want of one.
      const plan = await requestOrganizationDeletionPlan(signal);
      // The question names no organization: another window may have opened another one.
      if (plan.organizationId !== id) throw new Error("The deletion plan is about another organization");
      return plan;
    },
    enabled: isOpen,
    // Orders come and owners leave.
    staleTime: 0,
    gcTime: 0,
    retry: 1,
    meta: { silent: true },
  });
  const plan = preview.data;
  const mode = organizationDeletionMode(plan);

  const end = useChange({
    send: async () => {
      const action = { confirmationSlug: slug, organizationId: id };
      // This only files a request. The organization lives on, so `isGone` is false and the user
      // stays where they are.
      if (mode === "request_manual_closure") {
        const { alreadyRequested, organizationName } = await requestOrganizationManualClosure(action);
        const organization = organizationName || name || slug;
        const key = alreadyRequested ? "delete.closureAlreadyRequested" : "delete.closureRequested";
        return { isGone: false, message: t(key, { organization }) };
      }
      if (mode === "close_retained") {
        const { organizationName } = await requestOrganizationRetainedClosure(action);
        return { isGone: true, message: t("delete.closedSuccess", { organization: organizationName || name || slug }) };
      }
      // Reached in every other mode, "blocked" and a missing plan included, which is why `confirm`
      // must stop those before it calls `mutate`.
      await requestOrganizationDelete(action);
      return { isGone: true, message: t("toast.deleteSuccess") };
    },
    // Takes absence from the member's list as proof that the organization is gone; an empty list
    // counts too. A list that could not be read gives undefined and so proves nothing.
    async ifUnanswered() {
      const { data: organizations } = await authClient.organization.list();
      const isGone = organizations?.every((organization) => organization.id !== id);
      return isGone ? { isGone, message: t("toast.deleteSuccess") } : undefined;
    },
    async onSuccess({ isGone, message }) {
      toast.success(message);
      onDone();
      if (!isGone) return;
      // The old session and onboarding status still know the organization, so both are renewed
      // before the move. `replace` keeps the back button from returning to its settings.
      invalidateDashboardAuthSession();
      // The choice of a workspace would still offer this one.
      await refreshOnboardingStatus();
      router.replace(buildAccountSelectPath({ locale, mode: ACCOUNT_SELECT_MANUAL_MODE }));
    },
    onError(error) {
      console.error("Failed to delete organization", error);
      // Only an API error with a code may speak for itself. Others, and refusals with a blank
      // message, get the general text.
      const refusal = error instanceof AccountDeletionApiError && error.code ? error : undefined;
      if (refusal?.code === "SESSION_STEP_UP_REQUIRED") toast.error(t("delete.stepUpRequired"));
      else toast.error(refusal?.message.trim() || t("toast.deleteError"));
    },
  });

  // The order decides which single message appears. A click during a request or while the plan is
  // being fetched is dropped silently, so a double click ends nothing twice and an outdated plan
  // is not acted on.
  function confirm(typed: string, isOwner: boolean): void {
    if (!isOwner) toast.error(t("delete.ownerRequired"));
    else if (typed.trim() !== slug) toast.error(t("toast.confirmMismatch"));
    else if (end.isPending || preview.isFetching) return;
    else if (!plan) toast.error(t("toast.deleteReviewError"));
    else if (mode === "blocked") toast.error(plan.blocker ? blockerText(plan.blocker) : t("toast.deleteBlocked"));
    else end.mutate();
  }

  return { preview, plan, mode, confirm, isDeleting: end.isPending };
}
