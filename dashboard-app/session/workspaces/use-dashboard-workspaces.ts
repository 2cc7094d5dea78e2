/*
 * Brings together the session, the open organization and the list of organizations, and offers a
 * guarded switch between them. The open workspace is worked out first, because the list adds it
 * when the organizations lack it. A switch asks about unsaved changes, hides the page, changes the
 * organization, registers a referral and then replaces the route. The order matters: the new route
 * belongs to the organization that was just opened.
 */
import { useRef, useState } from "react";
import {
  useActiveOrganization,
  useDashboardLocation,
  useDashboardRouter,
  useListOrganizations,
  useSession,
} from "#app/runtime";
import type { Reading } from "#app/runtime/reading";
import { mayEndSession } from "#app/runtime/records";
import { useSomeTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { switchActiveOrganization } from "../scope/switch-active-organization";
import { workspaceEntryPath } from "../scope/workspace-entry";
import { hideLeftPage } from "../scope/workspace-page";
import { listWorkspaces, toWorkspace } from "./workspace";

const SWITCH_FAILED_TOAST = "account-select-workspace-switch-failed";

/** The user's workspaces, and the way from one to another. */
export function useDashboardWorkspaces() {
  const t = useSomeTranslations("", "account", "referralApply.failed", "AccountSelect.errors");
  const { locale } = useDashboardLocation();
  const router = useDashboardRouter();
  const user = useSession().data?.user;
  const { data: organization } = useActiveOrganization();
  const { data: organizations, error, isPending, refetch } = useListOrganizations();
  // It forgets why it failed when it tries again.
  const [hasFailed, setFailed] = useState(false);
  // Set while rendering, so React renders again at once. While a retry is pending the old value
  // stays, which keeps the failure on display until there is a result. The condition stops the
  // loop as soon as both agree.
  if (!isPending && hasFailed !== (error !== null)) setFailed(error !== null);
  const [switchingId, setSwitchingId] = useState<string | null>(null);
  // A second click can come before the first has been rendered.
  const isSwitching = useRef(false);

  const kindLabelOf = (type: Parameters<typeof workspaceEntryPath>[1]) => t(`account.${type}.title`);
  const activeWorkspace = toWorkspace(organization, user, kindLabelOf);
  const workspaces = listWorkspaces({
    organizations: organizations ?? [],
    active: activeWorkspace,
    user,
    kindLabelOf,
    locale,
  });

  async function switchWorkspace(id: string): Promise<void> {
    const target = workspaces.find((workspace) => workspace.id === id);
    // The ref is read after the question about unsaved changes. Two clicks may both wait there,
    // but no await lies between this check and the assignment below, so just the first goes on.
    if (!target || id === activeWorkspace?.id || !(await mayEndSession()) || isSwitching.current) return;
    isSwitching.current = true;
    setSwitchingId(id);
    const showPage = hideLeftPage();
    try {
      await switchActiveOrganization({ organizationId: id, expectedType: target.type });
      // Loaded at the first switch, so the page itself does not need this module to start.
      const { registerReferral } = await import("../referrals/register-referral");
      await registerReferral({ failureMessage: t("referralApply.failed") });
      await router.replace(workspaceEntryPath(locale, target.type));
    } catch (error) {
      console.error("Failed to switch workspace:", error);
      toast.error(t("AccountSelect.errors.switchFailed"), { id: SWITCH_FAILED_TOAST });
    } finally {
      // Runs after success and failure alike; otherwise a failed switch would leave the page
      // hidden and block later ones.
      showPage();
      isSwitching.current = false;
      setSwitchingId(null);
    }
  }

  /** The others, besides the one that is open. */
  const reading: Reading = { data: organizations ?? undefined, hasFailed: hasFailed && !organizations, refetch };
  return { activeWorkspace, reading, switchWorkspace, switchingId, workspaces };
}
